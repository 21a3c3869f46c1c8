#pragma once

#include "mirel2d/base/Geometry.h"

#include <array>
#include <optional>
#include <string_view>
#include <vector>

/// An outline of straight lines and cubic curves.
struct Z4Path {
    struct Step {
        enum Kind { kMove, kLine, kCurve, kClose };

        Kind kind = kClose;
        mirel2d::Vec2 to{};
        std::array<mirel2d::Vec2, 2> controls{}; ///< Curves only.
    };

    /// Reads SVG path data with the commands M, L, H, V, C, Q, A (circular arcs) and Z. Nothing when it is
    /// malformed.
    static std::optional<Z4Path> parse(std::string_view data);

    std::vector<Step> steps;
};
