/*
 * Shows one of two betting notices, chosen by kind. InitUI fills in a text and a button state for
 * kCountUsedUp only; the other notice appears just as its scene is drawn. The buttons either close
 * the popup or ask to leave the room for the shop and then close it.
 */
#include "betting/BetNotciePopup.h"

#include "betting/BetViews.h"
#include "facade/GameSystemMgr.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

BetNotciePopup* BetNotciePopup::createPopup(int kind, int count) {
    // The test is for kCountUsedUp alone, so a kind outside the enum also gets the second scene,
    // and InitUI leaves it untouched in the same way.
    return makePopup<BetNotciePopup>({.file = "spr/basic_popup.z4spr",
                                      .multiScene = kind == kCountUsedUp ? "Betting1" : "Betting2",
                                      .open = ePopupActionType::None,
                                      .asks = true},
                                     &BetNotciePopup::InitUI, kind, count);
}

void BetNotciePopup::InitUI(int kind, int count) {
    if (kind != kCountUsedUp)
        return;
    GameSystemMgr::SetFontString(this, "<text>info", tableText("IDSM_BETTING_POPUP_INFO_1", count));
    // The way to the shop leads out of the room, which a player of the game cannot take.
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>ViewBenefits", !GameSystem()->IsPlaying());
}

void BetNotciePopup::onCommand(mirel2d::Ref*, const char* command) {
    const auto leaveForShop = [&] {
        GameSystem()->RequestOutRoomMoveShop();
        closePopup();
    };
    pressButton(this, command,
                {{"<btn>close|<btn>confirm", [&] { closePopup(); }}, {"<btn>ViewBenefits", leaveForShop}});
}
