/*
 * Shows a fixed message popup without an opening action and closes it on either button.
 */
#include "ranking/shortcuts/NewUserPopup.h"

#include "ui/ButtonTable.h"
#include "ui/Making.h"

NewUserPopup* NewUserPopup::createPopup() {
    return makePopup<NewUserPopup>({.file = "spr/basic_popup.z4spr",
                                    .multiScene = "popup_newuser",
                                    .open = ePopupActionType::None,
                                    .touchPriority = kAccountTouchPriority});
}

void NewUserPopup::onCommand(mirel2d::Ref*, const char* command) {
    // The bar joins two commands in one entry, so both buttons share the same action.
    pressButton(this, command, {{"<btn>confirm|<btn>close", [&] { closePopup(); }}});
}
