/*
 * Fills a menu with items and filters new touches before the base menu sees them. A touch must
 * pass all the tests in onTouchBegan; only then does the base class select an item.
 */
#include "z4render/menu/CCZ4Menu.h"

#include "z4render/drawing/CCZ4Clipping.h"

using namespace mirel2d;

CCZ4Menu* CCZ4Menu::menuWithItems(std::initializer_list<MenuItem*> items) {
    return makeInitialized<CCZ4Menu>(&CCZ4Menu::initWithItems, items);
}

bool CCZ4Menu::initWithItems(std::initializer_list<MenuItem*> items) {
    if (!init())
        return false;
    int zOrder = 0;
    for (MenuItem* item : items) {
        if (!item)
            break;
        addChild(item, zOrder++);
    }
    return true;
}

bool CCZ4Menu::onTouchBegan(Touch* touch, Event* event) {
    if (m_touchIgnore || !isVisibleInTree())
        return false;
    const MenuItem* item = getItemForTouch(touch);
    if (!item)
        return false;

    // Without a listener the menu counts as swallowing.
    const SwallowMode mode = getTouchListener() ? getTouchListener()->getSwallowMode() : SwallowMode::Swallow;
    if (!item->isEnabled()) {
        // In Share mode the event is marked although the disabled item does not claim the touch.
        if (mode == SwallowMode::Share && event)
            event->setMarked(true);
        return false;
    }
    if (!ccz4TouchOfClippingArea(this, touch))
        return false;
    return Menu::onTouchBegan(touch, event);
}
