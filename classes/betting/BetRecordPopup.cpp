/*
 * Lists bets, lotto entries or games for money in one scroll list. InitUI starts listening, clears
 * the stored records and requests those of its kind; the notification then makes RefreshUI build
 * the rows anew. RefreshUI does not know the kind and draws whatever the lists hold, which is why
 * clearing comes before the request.
 */
#include "betting/BetRecordPopup.h"

#include "betting/BetViews.h"
#include "facade/GameSystemMgr.h"
#include "platform_common/money/ZurivPremium.h"
#include "state/MoneyText.h"
#include "state/PlayerMgr.h"
#include "state/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/FillList.h"
#include "ui/Making.h"
#include "ui/ShownName.h"

namespace {

constexpr const char* kBetRecordArt = "spr/popup_bettinglist.z4spr";
constexpr int kBetRecordPageSize = 30;

struct BetRecordLine {
    std::string players;
    Z4String stake;
    Z4String outcome;
};

// The amount appears only in the text of a won bet. Other results take a text by the number of the
// BetResult value, so changing those values changes the texts.
BetRecordLine betRecordLine(const auto& record, const Z4String& stake, BetResult result, int64_t amount) {
    const Z4String outcome = result == BetResult::Won ? tableText("bet_record_won", NumToStringByCommaWithG(amount))
                                                      : numberedText("bet_record_result", static_cast<int>(result));
    return {shownName(record.playerNickname[0]) + " vs " + shownName(record.playerNickname[1]), stake, outcome};
}

BetRecordLine moneyGameLine(const S_FINALBATTLE_INFO& game) {
    const USERINFO_C& me = GetPlayerMgr()->GetUserInfo();
    const int fee = ZurivPremium::GetPremiumInfoPtr(me.premiumCode, me.premiumType)->feePercent;
    BetResult result = BetResult::Void;
    // The winner counts from 1 and playerId from 0, so winner 2 is read from playerId[1]. A value
    // other than 1 or 2 leaves the result at Void.
    if (game.winner == 1 || game.winner == 2)
        result = shownName(game.playerId[game.winner - 1]) == shownName(me.id) ? BetResult::Won : BetResult::Lost;
    // The fee is taken from the whole hundreds and the rest apart, which avoids the large product
    // of stake and fee. A stake of 1250 at 5 percent loses 12 * 5 = 60 and 50 * 5 / 100 = 2, which
    // leaves 1188.
    return betRecordLine(game, NumToStringByCommaWithG(game.stake), result,
                         game.stake - game.stake / 100 * fee - game.stake % 100 * fee / 100);
}

} // namespace

BetRecordPopup* BetRecordPopup::createPopup(Kind kind) {
    return makePopup<BetRecordPopup>({kBetRecordArt, "betting"}, &BetRecordPopup::InitUI, kind);
}

void BetRecordPopup::InitUI(Kind kind) {
    showText(this, "<text>title", numberedText("bet_records", static_cast<int>(kind)));
    // Listening starts before the requests go out, so that no answer can come unnoticed.
    m_listening.notification("REFRESH_BETTING_UI", &BetRecordPopup::RefreshUI);
    GameSystem()->ClearBetRecords();
    if (kind == Kind::Bets) {
        GameSystem()->RequestBetRecord(1, kBetRecordPageSize, kAllBetLists);
    } else if (kind == Kind::Lotto) {
        GameSystem()->RequestBetLottoRecord(1, kBetRecordPageSize, kAllBetLists);
    } else {
        GameSystem()->RequestBeMoneyRecord();
        GameSystem()->RequestBeMoneyRecord9();
    }
}

void BetRecordPopup::RefreshUI(mirel2d::Ref*) {
    std::vector<BetRecordLine> lines;
    // The rows keep the order in which they are collected: list by list, bets before lotto
    // entries, then the games for money. Nothing sorts them afterwards.
    for (const BetListKind list : {kBetListPro, kBetListNineDan, kBetListEightDan}) {
        for (const auto& bet : GameSystem()->GetFinalBetList(list).records)
            lines.push_back(
                betRecordLine(bet,
                              tableText("bet_record_stake", NumToStringByComma(bet.stake),
                                        tableText(bet.colour == STONE_BLACK ? "IDSM_BLACK" : "IDSM_WHITE")),
                              bet.result, bet.payout));
        for (const auto& entry : GameSystem()->GetLottoList(list).records)
            lines.push_back(betRecordLine(entry, tableText("bet_record_entry", static_cast<int>(entry.firstNumber)),
                                          entry.result, entry.payout));
    }
    for (const int boardLines : {19, 9}) {
        for (const auto& game : GameSystem()->GetFinalBattleBetList(boardLines))
            lines.push_back(moneyGameLine(game));
    }
    // Set only on a refresh, which InitUI does not call itself, so the sign keeps its drawn state
    // until the first notification.
    GameSystemMgr::ShowZ4Font(this, "<text>no_betting", lines.empty());
    fillList(this, "<scroll>scroll", lines, [](const BetRecordLine& line) {
        return makeRow<CCZ4UILayerEx>({kBetRecordArt, "list_end1"}, [&](CCZ4UILayerEx& row) {
            setFittedText(&row, "<text>player", line.players, "..");
            showText(&row, "<text>stake", line.stake);
            showText(&row, "<text>total", line.outcome);
        });
    });
}

void BetRecordPopup::onCommand(mirel2d::Ref*, const char* command) {
    pressButton(this, command, {{"<btn>close", [&] { closePopup(); }}});
}
