/*
 * Keeps an item's press state and runs its callback on activation.
 */
#include "mirel2d/scene/MenuItem.h"

#include "mirel2d/base/Director.h"
#include "mirel2d/input/EventDispatcher.h"

namespace mirel2d {

MenuItem::MenuItem() {
    Node::setAnchorPoint({0.5f, 0.5f});
}

void MenuItem::setEnabled(bool enabled) {
    m_enabled = enabled;
    m_selected = m_selected && enabled;
}

void MenuItem::activate() {
    if (!m_enabled || !m_callback)
        return;
    Director::getInstance()->getEventDispatcher()->notePress();
    // Item and callback are copied because the callback may release or replace either while it
    // runs.
    const RefPtr<MenuItem> self(this);
    const Callback callback = m_callback;
    callback(this);
}

} // namespace mirel2d
