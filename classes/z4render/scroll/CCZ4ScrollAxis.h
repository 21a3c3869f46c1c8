#pragma once

#include "mirel2d/base/Geometry.h"

#include <cstdint>

enum class eScrollLayerType : std::int32_t { Vertical = 0, Horizontal = 1 };

/// Picks the coordinate along which a list scrolls, so that a rule is written once for both types.
struct CCZ4ScrollAxis {
    eScrollLayerType type = eScrollLayerType::Vertical;

    bool isVertical() const { return type == eScrollLayerType::Vertical; }
    float of(mirel2d::Vec2 point) const { return isVertical() ? point.y : point.x; }
    float of(mirel2d::Size size) const { return isVertical() ? size.height : size.width; }
    float low(const mirel2d::Rect& rect) const { return of(rect.origin); }
    float high(const mirel2d::Rect& rect) const { return of(rect.origin) + of(rect.size); }

    /// The point or size with that coordinate replaced.
    template <class Pair>
    Pair with(Pair pair, float value) const {
        auto& [across, up] = pair;
        if (isVertical())
            up = value;
        else
            across = value;
        return pair;
    }
    mirel2d::Vec2 offset(float distance) const { return with(mirel2d::Vec2(), distance); }
    /// The way from a list's first item to its last: down, or to the right.
    mirel2d::Vec2 onwards(float distance) const { return offset(isVertical() ? -distance : distance); }
};
