#pragma once

#include "mirel2d/scene/Menu.h"

#include <initializer_list>

/// The menu that holds the framework's buttons; a UI layer gives each button its own. It takes no touch outside the
/// clipping layer that it lies in.
class CCZ4Menu : public mirel2d::Menu {
public:
    static CCZ4Menu* create() { return menuWithItems({}); }
    static CCZ4Menu* node() { return create(); }
    static CCZ4Menu* menuWithItem(mirel2d::MenuItem* item) { return menuWithItems({item}); }
    static CCZ4Menu* menuWithItems(std::initializer_list<mirel2d::MenuItem*> items);
    /// The items get the z-orders 0, 1, 2 and so on; a null item ends the list.
    bool initWithItems(std::initializer_list<mirel2d::MenuItem*> items);

    /// While set, the menu takes no new touch.
    void setIsTouchIgnore(bool ignore) { m_touchIgnore = ignore; }
    bool getIsTouchIgnore() const { return m_touchIgnore; }
    /// Only stores the flag: the listener that the menu has now keeps its swallow mode.
    void setSwallowsTouches(bool swallows) override { m_swallowsTouches = swallows; }

    bool onTouchBegan(mirel2d::Touch* touch, mirel2d::Event* event) override;

private:
    bool m_touchIgnore = false;
};
