/*
 * Asks whether to go to the shop and opens its item tab if the player agrees. Closing the popup by
 * the other button leads nowhere.
 */
#include "ranking/shortcuts/OpenShopPopup.h"

#include "facade/GameSystemMgr.h"
#include "records/shop/ShopScene.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

OpenShopPopup* OpenShopPopup::createPopup() {
    return makePopup<OpenShopPopup>(
        {.file = "spr/basic_popup.z4spr", .multiScene = "buy", .open = ePopupActionType::None, .asks = true},
        [](OpenShopPopup& popup) {
            GameSystemMgr::SetFontString(&popup, "<text>text_black", tableText("IDSM_BUY_ITEM_IN_SHOP"));
        });
}

void OpenShopPopup::onCommand(mirel2d::Ref*, const char* command) {
    const auto goToShop = [this] {
        // The shop is opened by the closing of the popup, so this has to be set before closePopup
        // is called.
        setOnClosePopupTarget([](Node*) { ShopScene::Open(SHOPITEM_ITEM); });
        closePopup();
    };
    pressButton(this, command, {{"<btn>item", goToShop}, {kCloseCommand, [&] { closePopup(); }}});
}
