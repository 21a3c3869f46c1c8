#pragma once

#include "mirel2d/base/Geometry.h"

#include <functional>

namespace mirel2d {

class Node;

/// A turn of the mouse wheel. Like a touch, it is offered to the running scene from what is drawn last.
struct Wheel {
    /// The pointer, in world points.
    Vec2 location;
    /// How far to read on, in world points; negative towards the start.
    float distance = 0;

    /// `take` hears for as long as the node lives, and gives true to keep the turn from those below.
    static void listen(Node* node, std::function<bool(const Wheel&)> take);
    void dispatch();
};

} // namespace mirel2d
