/*
 * Decides at creation which of four messages the player gets, and shows only the buttons that fit
 * it. InitUI() tries the cases in order and the first match wins: nothing to protect, limit
 * reached, item in hand, item to be bought. The last two ask a question, and m_iProtectMode
 * remembers which one, so that OnYes() knows whether to send the request or open the shop.
 */
#include "ranking/monthly/BetWinProtectPopup.h"

#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "platform_common/money/RankRewards.h"
#include "platform_common/records/RankingRecords.h"
#include "ranking/InfoPopup.h"
#include "records/shop/ShopScene.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"

BetWinProtectPopup* BetWinProtectPopup::createPopup(const BettingWinnerRank& own) {
    return makePopup<BetWinProtectPopup>({.file = InfoPopup::kFile,
                                          .multiScene = "basic_popup",
                                          .open = ePopupActionType::None,
                                          .touchPriority = kUpperTouchPriority,
                                          .asks = true},
                                         &BetWinProtectPopup::InitUI, own);
}

void BetWinProtectPopup::InitUI(const BettingWinnerRank& own) {
    // Counts of 5 and 5 end here with a plain message, while a second_count of 3 against a
    // win_count of 5 goes on to the next case.
    if (own.second_count >= own.win_count)
        return Say(tableText("IDSM_BETWIN_REWARD_PROTECT5"), false);
    // A null limit means that this case does not apply. With a limit of 2, a protect_count of 1
    // passes and 2 is refused.
    if (const int32_t* limit = protectionLimit(Spec()->options()); limit && *limit <= own.protect_count)
        return Say(tableText("IDSM_BETWIN_REWARD_PROTECT6", *limit), false);
    // The mode keeps its default, Protect, so Yes will spend the item. A record with a count of 0
    // is treated like none and falls through to the offer.
    if (const auto* items = GetPlayerMgr()->GetMobileItemDataByItemCode(kStreakProtectionItemCode);
        items && items->count > 0)
        return Say(tableText("IDSM_BETWIN_REWARD_PROTECT", +items->count), true);

    // The only case that changes the mode. It also relabels the two buttons, as Yes now leads to
    // the shop.
    m_iProtectMode = ProtectMode::Buy;
    Say(tableText("IDSM_BETWIN_REWARD_PROTECT2"), true);
    GameSystemMgr::SetFontString(this, "<_text>yes", tableText("IDSM_BETWIN_REWARD_PROTECT3"));
    GameSystemMgr::SetFontString(this, "<_text>no", tableText("IDSM_BETWIN_REWARD_PROTECT4"));
}

void BetWinProtectPopup::Say(Utf8View text, bool asks) {
    GameSystemMgr::SetFontString(this, "<text>text", text);
    // The art is the message box's, with all of its sets of buttons.
    for (const char* unused :
         {"<btn>reconnection", "<btn>reconnect2", "<btn>close", "<btn>confirm2", "<btn>cancel"})
        GameSystemMgr::ShowZ4MenuItem(this, unused, false);
    // Either Yes and No are shown or Confirm alone, never both sets.
    GameSystemMgr::ShowZ4MenuItem(this, "<btn>confirm", !asks);
    GameSystemMgr::ShowZ4MenuItem(this, "<btn>yes", asks);
    GameSystemMgr::ShowZ4MenuItem(this, "<btn>no", asks);
}

void BetWinProtectPopup::onCommand(mirel2d::Ref*, const char* command) {
    pressButton(this, command,
                {{"<btn>yes", [&] { OnYes(); }}, {"<btn>no|<btn>confirm|<btn>close", [&] { closePopup(); }}});
}

void BetWinProtectPopup::OnYes() {
    // Buying opens the shop and sends no request. Otherwise the request goes out and the popup
    // closes without waiting for the answer.
    if (m_iProtectMode == ProtectMode::Buy)
        return ShopScene::Open(SHOPITEM_ITEM);
    GetPacketProcessMan()->SP_REQ_BATTING_WINNER_PROTECT();
    closePopup();
}
