#pragma once

#include "mirel2d/scene/Layer.h"
#include "mirel2d/scene/MenuItem.h"

namespace mirel2d {

/// A layer at (0, 0) whose MenuItem children can be pressed. It follows one touch at a time:
/// the item under the finger is selected, and activated when the finger is lifted on it.
class Menu : public Layer {
public:
    static Menu* create() { return makeInitialized<Menu>(&Menu::init); }
    /// Switches touch on.
    bool init() override;

    /// A disabled menu takes no new touch.
    void setEnabled(bool enabled) { m_enabled = enabled; }
    bool isEnabled() const { return m_enabled; }
    bool isTrackingTouch() const { return m_tracking; }
    /// The topmost visible item under the touch, enabled or not; null when there is none.
    MenuItem* getItemForTouch(const Touch* touch);

    bool onTouchBegan(Touch* touch, Event* event) override;
    /// These three do nothing unless a touch is being tracked, so a list may cancel a press by hand.
    void onTouchMoved(Touch* touch, Event* event) override;
    void onTouchEnded(Touch* touch, Event* event) override;
    void onTouchCancelled(Touch* touch, Event* event) override;

    /// Both give up a press in progress.
    void setTouchEnabled(bool enabled) override;
    void onExit() override;

private:
    MenuItem* enabledItemForTouch(const Touch* touch);
    void select(MenuItem* item);
    void stopTracking();

    RefPtr<MenuItem> m_selectedItem;
    bool m_enabled = true;
    bool m_tracking = false;
};

} // namespace mirel2d
