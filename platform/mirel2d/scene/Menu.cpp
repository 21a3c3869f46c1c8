/*
 * Follows one press through began, moved and ended, with the item under the finger held in
 * m_selectedItem. Selection changes go through select, and a press ends through stopTracking,
 * which clears both the flag and the item. Item hooks and callbacks may change the menu itself, so
 * state is updated before they run.
 */
#include "mirel2d/scene/Menu.h"

#include "mirel2d/base/KeepAlive.h"

#include <utility>

namespace mirel2d {

bool Menu::init() {
    setTouchEnabled(true);
    return Layer::init();
}

MenuItem* Menu::getItemForTouch(const Touch* touch) {
    if (!touch)
        return nullptr;
    sortAllChildren();
    // Later children are drawn over earlier ones, so the search runs backwards.
    for (auto child = getChildren().rbegin(); child != getChildren().rend(); ++child) {
        auto* item = dynamic_cast<MenuItem*>(child->get());
        if (item && item->isVisible() &&
            Rect({}, item->getContentSize()).contains(item->convertTouchToNodeSpace(touch)))
            return item;
    }
    return nullptr;
}

MenuItem* Menu::enabledItemForTouch(const Touch* touch) {
    MenuItem* item = getItemForTouch(touch);
    // A disabled item on top hides an enabled one beneath it: the search is not continued.
    return item && item->isEnabled() ? item : nullptr;
}

bool Menu::onTouchBegan(Touch* touch, Event*) {
    if (m_tracking || !m_enabled || !isVisibleInTree())
        return false;
    MenuItem* item = enabledItemForTouch(touch);
    if (!item)
        return false;
    m_tracking = true;
    select(item);
    return true;
}

void Menu::onTouchMoved(Touch* touch, Event*) {
    if (m_tracking)
        select(enabledItemForTouch(touch));
}

void Menu::onTouchEnded(Touch*, Event*) {
    const auto self = keepAlive(this);
    // Held before stopTracking clears it; unselected() thus runs before activate().
    const RefPtr<MenuItem> item = m_selectedItem;
    stopTracking();
    // While the finger was down the item may have been taken away or hidden.
    if (item && item->getParent() == this && item->isVisibleInTree())
        item->activate();
}

void Menu::onTouchCancelled(Touch*, Event*) {
    stopTracking();
}

void Menu::setTouchEnabled(bool enabled) {
    Layer::setTouchEnabled(enabled);
    if (!enabled)
        stopTracking();
}

void Menu::onExit() {
    stopTracking();
    Layer::onExit();
}

void Menu::select(MenuItem* item) {
    if (item == m_selectedItem)
        return;
    const auto self = keepAlive(this);
    const RefPtr<MenuItem> next(item);
    if (const RefPtr<MenuItem> previous = std::exchange(m_selectedItem, next))
        previous->unselected();
    // False when unselected() on the previous item has ended the press or chosen another item.
    if (next && next == m_selectedItem)
        next->selected();
}

void Menu::stopTracking() {
    m_tracking = false;
    select(nullptr);
}

} // namespace mirel2d
