/*
 * Builds the popup from its scene in the shared popup art; both of its buttons close it.
 */
#include "records/shop/ShopInfoPopup.h"

#include "ui/ButtonTable.h"
#include "ui/Making.h"

ShopInfoPopup* ShopInfoPopup::createPopup() {
    return makePopup<ShopInfoPopup>({"spr/basic_popup.z4spr", "store"});
}

void ShopInfoPopup::onCommand(mirel2d::Ref*, const char* command) {
    pressButton(this, command, {{"<btn>close|<btn>confirm", [&] { closePopup(); }}});
}
