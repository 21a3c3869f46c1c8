#pragma once

#include "mirel2d/base/Geometry.h"
#include "rules/Stone.h"

#include <algorithm>
#include <cmath>

/// Where the lines of a board lie on its skin. Grid, stones and touches all go by this, so they cannot disagree.
struct BoardGeometry {
    /// The width and height of every skin.
    static constexpr float kSide = 480;

    int lines = kMaxBoardLines;

    constexpr bool isFullSize() const { return lines == kMaxBoardLines; }
    /// From line to line: 25 on 19 lines, 52 on 9, and always whole.
    constexpr float pitch() const {
        const int whole = isFullSize() ? 25 : 468 / lines;
        return static_cast<float>(whole);
    }
    /// The width of a stone as its art has it, and by how much that is scaled.
    constexpr float stoneSize() const { return isFullSize() ? 25 : 51; }
    constexpr float stoneScale() const { return isFullSize() ? 1 : pitch() / 52; }
    /// From the skin's edge to the first line. The half puts a thin line in the middle of a pixel.
    constexpr float margin() const { return (kSide - pitch() * static_cast<float>(lines - 1)) / 2 + 0.5f; }

    /// A crossing, measured from the lower left one.
    mirel2d::Vec2 placeOf(tagPOINTTTYPE point) const {
        return {pitch() * static_cast<float>(point.x), pitch() * static_cast<float>(lines - 1 - point.y)};
    }
    /// The reverse; the margin belongs to the edge lines.
    tagPOINTTTYPE nearestTo(mirel2d::Vec2 place) const {
        const auto line = [&](float along) {
            return std::clamp(static_cast<int>(std::lround(along / pitch())), 0, lines - 1);
        };
        return {line(place.x), lines - 1 - line(place.y)};
    }
    constexpr bool contains(tagPOINTTTYPE point) const { return isOnBoard(point.x, point.y, lines); }
};
