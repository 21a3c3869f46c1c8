#pragma once

// Arithmetic on rectangles, and their way from a node's space to the screen.

#include "mirel2d/base/Geometry.h"
#include "z4/anim/XRect.h"

namespace mirel2d {
class Node;
}

/// (x / width, y / height). Here and in the next two, a side of length 0 gives 0.
mirel2d::Vec2 ccz4AnchorPointOfRectByPosition(const mirel2d::Rect& rect, float x, float y);
/// The anchor point that a node of the rectangle's size needs to turn about that fraction of the rectangle.
mirel2d::Vec2 ccz4AnchorPointOfRectByAnchor(const mirel2d::Rect& rect, mirel2d::Vec2 anchor);
mirel2d::Vec2 ccz4AnchorPointOfRectCenter(const mirel2d::Rect& rect);

inline mirel2d::Rect ccz4ConvertRECTtoCCRect(const XRect& edges) {
    return edges.ToRect();
}
inline mirel2d::Vec2 ccz4CenterOfRect(const mirel2d::Rect& rect) {
    return rect.center();
}
inline mirel2d::Vec2 ccz4SumPoint(mirel2d::Vec2 a, mirel2d::Vec2 b) {
    return a + b;
}
inline mirel2d::Rect ccz4UnionRect(const mirel2d::Rect& a, const mirel2d::Rect& b) {
    return a.united(b);
}
/// The zero rectangle when they share no area.
mirel2d::Rect ccz4GetIntersectsRect(const mirel2d::Rect& a, const mirel2d::Rect& b);
mirel2d::Rect ccz4RectWithTwoPoint(mirel2d::Vec2 a, mirel2d::Vec2 b);

/// Converts the origin and the far corner; without a node the rectangle is in the world already.
mirel2d::Rect ccz4ConvertToWorldSpaceRect(const mirel2d::Node* node, const mirel2d::Rect& rect);
/// The same with no side of negative length, however the node is turned or mirrored.
mirel2d::Rect ccz4UprightWorldRect(const mirel2d::Node* node, const mirel2d::Rect& rect);
/// The same in pixels of the window, with the top left corner as the origin.
mirel2d::Rect ccz4ConvertToWorldRectToFrameRect(const mirel2d::Node* node, const mirel2d::Rect& rect);
