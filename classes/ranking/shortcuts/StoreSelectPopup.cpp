/*
 * Lets the player pick one of four shop tabs from a balloon. The tab is stored with the shop
 * first, and a notification posted on closing then asks for the move there.
 */
#include "ranking/shortcuts/StoreSelectPopup.h"

#include "dispatch/Notifications.h"
#include "dispatch/Registrations.h"
#include "records/shop/ShopScene.h"
#include "ui/ButtonTable.h"

StoreSelectPopup* StoreSelectPopup::createPopup() {
    return makePopup<StoreSelectPopup>(art("balloon4"));
}

void StoreSelectPopup::onCommand(mirel2d::Ref*, const char* command) {
    const auto goTo = [this](SHOPITEM_TYPE tab) {
        // The notification carries no tab, so the choice has to be stored before it is posted.
        ShopScene::ChooseStartTab(tab);
        setOnClosePopupTarget([](Node*) { postNotification(Notification::kGoToShop); });
        closePopup();
    };
    pressButton(this, command,
                {{"<btn>1", [&] { goTo(SHOPITEM_PREMIUM); }, Click::Silent},
                 {"<btn>2", [&] { goTo(SHOPITEM_CASH); }, Click::Silent},
                 {"<btn>3", [&] { goTo(SHOPITEM_BOARD); }, Click::Silent},
                 {"<btn>4", [&] { goTo(SHOPITEM_ITEM); }, Click::Silent},
                 {kCloseCommand, [&] { closePopup(); }, Click::Silent}});
}
