#pragma once

#include "mirel2d/base/Geometry.h"
#include "mirel2d/scene/Component.h"

#include <optional>

/// Moves a node out of the soft keyboard's way and back to where it stood. That place is kept on the node, so it
/// holds however many fields take turns at moving it. A node that leaves the scene is put back at once.
class CCZ4KeyboardShift : public mirel2d::Component {
public:
    static constexpr int kActionTag = 123456789;
    static constexpr float kSeconds = 0.2f;

    /// Where the node stands without a keyboard.
    static mirel2d::Vec2 homeOf(const mirel2d::Node& node);
    /// Does nothing on a device with a real keyboard, which covers nothing.
    static void moveAway(mirel2d::Node& node, const mirel2d::Vec2& target);
    /// Does nothing to a node that was not moved.
    static void moveBack(mirel2d::Node& node);

    /// The world's y of the upper edge of a keyboard that covers so many pixels of the screen.
    static float keyboardTop(float pixels);

    CCZ4KeyboardShift();
    void onExit() override;

private:
    static CCZ4KeyboardShift* of(const mirel2d::Node& node);

    /// Set from the start of the move away to the end of the move back.
    std::optional<mirel2d::Vec2> m_home;
};
