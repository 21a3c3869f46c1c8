/*
 * Shows a popup that either leads to the benefits in the shop or just closes.
 */
#include "ranking/shortcuts/ViewBenefitsPopup.h"

#include "facade/GameSystemMgr.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

ViewBenefitsPopup* ViewBenefitsPopup::createPopup() {
    return makePopup<ViewBenefitsPopup>(
        {.file = "spr/basic_popup.z4spr", .multiScene = "Betting3", .open = ePopupActionType::None, .asks = true});
}

void ViewBenefitsPopup::onCommand(mirel2d::Ref*, const char* command) {
    const auto showBenefits = [&] {
        // The popup is closed before the shop display is requested, and nothing of the popup is
        // used afterwards.
        closePopup();
        GameSystem()->ShowBenefitsInShop();
    };
    pressButton(this, command,
                {{"<btn>ViewBenefits", showBenefits}, {"<btn>confirm|<btn>close", [&] { closePopup(); }}});
}
