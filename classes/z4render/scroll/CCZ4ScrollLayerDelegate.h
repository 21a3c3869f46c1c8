#pragma once

#include "mirel2d/base/Geometry.h"

#include <cstdint>

namespace mirel2d {
class Node;
}

enum class enScrollLayerSlidingEndType : std::int32_t { NoFling = 0, TowardsStart = 1, TowardsEnd = 2 };

/// Hears what happens to a list. Any of these calls may change the list or destroy it.
class CCZ4ScrollLayerDelegate {
public:
    virtual ~CCZ4ScrollLayerDelegate() = default;

    /// The list has reached or left an end. In a horizontal list `top` is the right end and `bottom` the left.
    virtual void scrollLayerScrolling(bool top, bool bottom) = 0;
    /// For every item in every visibility pass, changed or not, and before the item itself is switched.
    virtual void scrollOnChangeVisible(mirel2d::Node* /*item*/, bool /*visible*/) {}
    virtual void scrollTouchEnded(enScrollLayerSlidingEndType /*type*/) {}
    /// For subclasses of the list that snap to places; the list itself does not ask.
    virtual bool getCustomClampPosition(mirel2d::Vec2& /*clamped*/, const mirel2d::Vec2& /*position*/) {
        return false;
    }
};
