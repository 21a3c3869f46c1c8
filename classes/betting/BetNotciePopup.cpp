#include "betting/BetNotciePopup.h"

#include "betting/BetViews.h"
#include "facade/GameSystemMgr.h"
#include "room/RoomBase.h"
#include "state/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

BetNotciePopup* BetNotciePopup::createPopup(int kind, int count) {
    return makePopup<BetNotciePopup>(
        {"spr/basic_popup.z4spr", kind == 0 ? "Betting1" : "Betting2"}, [&](BetNotciePopup& popup) {
            if (kind != 0)
                return;
            showText(&popup, "<text>info", tableText("IDSM_BETTING_POPUP_INFO_1", count));
            const RoomBase* room = GameSystem()->FindActiveRoom();
            GameSystemMgr::EnableZ4MenuItem(&popup, "<btn>ViewBenefits", !room || !room->CheckGamer());
        });
}

void BetNotciePopup::onCommand(mirel2d::Ref*, const char* command) {
    if (pressButton(this, command, {{"<btn>close|<btn>confirm", [] {}}, {"<btn>ViewBenefits", [] {
                                                                             GameSystem()->RequestOutRoomMoveShop();
                                                                         }}}))
        closePopup();
}
