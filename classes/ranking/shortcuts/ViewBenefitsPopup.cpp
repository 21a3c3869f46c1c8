#include "ranking/shortcuts/ViewBenefitsPopup.h"

#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

ViewBenefitsPopup* ViewBenefitsPopup::createPopup(bool inGame) {
    return makePopup<ViewBenefitsPopup>(
        {.file = "spr/basic_popup.z4spr", .multiScene = "Betting3", .open = ePopupActionType::None},
        [inGame](ViewBenefitsPopup& popup) { popup.m_inGame = inGame; });
}

void ViewBenefitsPopup::onCommand(mirel2d::Ref*, const char* command) {
    pressButton(this, command,
                {
                    {"<btn>ViewBenefits", [&] { showBenefits(); }},
                    {"<btn>confirm|<btn>close", [&] { closePopup(); }},
                });
}

void ViewBenefitsPopup::showBenefits() {
    if (m_inGame) {
        MsgInterfaceMgr()->ShowNoticeLargePoup(tableText("IDSM_HUNGSEA_NOTICE"), 1);
        return;
    }
    closePopup();
    GameSystem()->ShowBenefitsInShop();
}
