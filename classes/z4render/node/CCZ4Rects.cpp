/*
 * Computes anchor points, overlaps and screen positions of rectangles without keeping any state.
 * The anchor helpers all end in one division by the rectangle's size, and the conversions to the
 * screen all start from the same conversion to the world and then put the corners in order.
 */
#include "z4render/node/CCZ4Rects.h"

#include "mirel2d/base/Director.h"
#include "mirel2d/scene/Node.h"

#include <algorithm>
#include <cmath>

using namespace mirel2d;

Vec2 ccz4AnchorPointOfRectByPosition(const Rect& rect, float x, float y) {
    return {rect.size.width != 0 ? x / rect.size.width : 0, rect.size.height != 0 ? y / rect.size.height : 0};
}

// The rectangle's own origin counts: for origin (10, 20), size 100 by 50 and anchor (0.5, 0.5) the
// point is (60, 45), which gives (0.6, 0.9).
Vec2 ccz4AnchorPointOfRectByAnchor(const Rect& rect, Vec2 anchor) {
    return ccz4AnchorPointOfRectByPosition(rect, rect.minX() + rect.size.width * anchor.x,
                                           rect.minY() + rect.size.height * anchor.y);
}

Vec2 ccz4AnchorPointOfRectCenter(const Rect& rect) {
    return ccz4AnchorPointOfRectByAnchor(rect, {0.5f, 0.5f});
}

Rect ccz4GetIntersectsRect(const Rect& a, const Rect& b) {
    const Rect shared = a.intersection(b);
    return shared.isEmpty() ? Rect() : shared;
}

Rect ccz4RectWithTwoPoint(Vec2 a, Vec2 b) {
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(a.x - b.x), std::abs(a.y - b.y)};
}

Rect ccz4ConvertToWorldSpaceRect(const Node* node, const Rect& rect) {
    if (!node)
        return rect;
    const Vec2 origin = node->convertToWorldSpace(rect.origin);
    const Vec2 corner = node->convertToWorldSpace({rect.maxX(), rect.maxY()});
    return Rect::fromEdges(origin.x, origin.y, corner.x, corner.y);
}

// A mirrored node can swap the edges: corners at x 300 and 100 become x 100 with width 200.
Rect ccz4UprightWorldRect(const Node* node, const Rect& rect) {
    const Rect world = ccz4ConvertToWorldSpaceRect(node, rect);
    return ccz4RectWithTwoPoint(world.origin, {world.maxX(), world.maxY()});
}

Rect ccz4ConvertToWorldRectToFrameRect(const Node* node, const Rect& rect) {
    const Rect world = ccz4ConvertToWorldSpaceRect(node, rect);
    const Director* director = Director::getInstance();
    // The device's y runs downwards, so the corners change places vertically and must be ordered
    // again.
    return ccz4RectWithTwoPoint(director->glToDeviceScreen(world.origin),
                                director->glToDeviceScreen({world.maxX(), world.maxY()}));
}
