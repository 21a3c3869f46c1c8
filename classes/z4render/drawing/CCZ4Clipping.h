#pragma once

// Keeping drawing and touches inside a rectangle.

#include "mirel2d/base/Geometry.h"

#include <functional>

namespace mirel2d {
class CustomCommand;
class Node;
class Touch;
} // namespace mirel2d

/// Gives two commands the functions that clip what is drawn between them to a rectangle of the world, within
/// what the scissor lets through now; `end` brings back the scissor as it is now. Always true.
bool ccz4MakeScissorRenderCommand(mirel2d::CustomCommand& begin, mirel2d::CustomCommand& end,
                                  const std::function<mirel2d::Rect()>& worldRect);

/// Whether the touch lies where the nearest clipping layer above the node shows its content; true without
/// such a layer, false without a node or touch.
bool ccz4TouchOfClippingArea(const mirel2d::Node* node, const mirel2d::Touch* touch);
