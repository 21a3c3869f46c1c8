/*
 * Fills the row of a played game from one record. ownResultOf works out from the winner's id
 * whether the player won, and ClearUI turns that into a signed amount and a mark, with the fee
 * taken off a win by stakeLessFee.
 */
#include "betting/records/BetMoneyItem.h"

#include "WString.h"
#include "betting/records/RecordViews.h"
#include "facade/GameSystemMgr.h"
#include "platform_common/GFUtil_SV.h"
#include "platform_common/money/ZurivPremium.h"
#include "state/PlayerMgr.h"
#include "text/DateText.h"
#include "text/MoneyText.h"
#include "ui/Making.h"

namespace {

/// Void for a game without a winner.
BetResult ownResultOf(const S_FINALBATTLE_INFO& game) {
    if (game.winner != 1 && game.winner != 2)
        return BetResult::Void;
    // The winner is 1 or 2 here, so one less is its index in playerId. The own id is compared
    // without its site prefix. Any other winner counts as a loss, so the record has to be of a
    // game that the player took part in.
    const std::u16string ownId(GetPlayerMgr()->GetUserInfo().id.utf16());
    const bool isOwn =
        WStringCompare(GFUtil_SV::RemoveSitePrefix(ownId), game.playerId[game.winner - 1].utf16()) == 0;
    return isOwn ? BetResult::Won : BetResult::Lost;
}

// At a fee of 5 percent, a stake of 1,250 loses 60 for its twelve full hundreds and 2 for the
// remaining 50 (250 / 100, rounded down), which leaves 1,188.
std::int64_t stakeLessFee(std::int64_t stake) {
    const USERINFO_C& player = GetPlayerMgr()->GetUserInfo();
    const int percent = ZurivPremium::benefitsOf(player).feePercent;
    // In two steps, so that no stake overflows.
    return stake - stake / 100 * percent - stake % 100 * percent / 100;
}

} // namespace

BetMoneyItem* BetMoneyItem::simpleUI(const char* file, const char* scene, const S_FINALBATTLE_INFO& record) {
    return makeRow<BetMoneyItem>({file, scene}, [&](BetMoneyItem& row) {
        row.m_record = record;
        row.ClearUI();
    });
}

void BetMoneyItem::ClearUI() {
    const Z4String stake = MoneyToString(m_record.stake);
    showRecordPlayers(this, m_record.playerNickname);
    showRecordCaptions(this, "IDSM_GIBOITEM_DESC_1", "IDSM_BETMONEY");
    showRecordText(this, "<text>date2", listDateText(m_record.time));
    showRecordText(this, "<text>betting_money3", formatText("%sG", stake));

    const BetResult result = ownResultOf(m_record);
    // A loss shows the full stake, as the fee touches winnings alone. A void game leaves the total
    // blank and hides both marks.
    showRecordText(this, "<text>total4",
                   result == BetResult::Won    ? formatText("+%sG", MoneyToString(stakeLessFee(m_record.stake)))
                   : result == BetResult::Lost ? formatText("-%sG", stake)
                                               : "");
    GameSystemMgr::ShowZ4Sprite(this, "<scene>win", result == BetResult::Won);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>lose", result == BetResult::Lost);
}
