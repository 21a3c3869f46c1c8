#pragma once

#include "mirel2d/base/Geometry.h"
#include "z4/anim/paint/Z4Path.h"
#include "z4/math/Z4ColorB.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace mirel2d {
class Image;
}

/// A colour or a gradient. Points are fractions of the shape's rectangle, y upwards.
struct Z4Fill {
    struct Stop {
        float at;
        Z4ColorB color;
    };

    std::vector<Stop> stops;  ///< None: nothing is filled. One: a plain colour.
    mirel2d::Vec2 from{0, 1}; ///< The centre of a round gradient.
    mirel2d::Vec2 to{0, 0};
    float radius = 0; ///< Above 0 the gradient is round.
};

struct Z4Shadow {
    Z4ColorB color;
    mirel2d::Vec2 offset;
    float blur = 0;
};

/// What a picture shows, in world units and so for any screen.
struct Z4Shape {
    enum class Kind { Box, Ellipse, Path, Text, Png };

    Kind kind = Kind::Box;
    mirel2d::Size size;
    Z4Fill fill;
    Z4Fill stroke;
    float strokeWidth = 0;
    std::optional<Z4ColorB> shine;
    std::optional<Z4Shadow> shadow;

    float radius = 0; ///< Boxes.

    Z4Path path;
    mirel2d::Size view; ///< The space of the path and its stroke width, y downwards.

    std::string text;
    std::string fontFile;
    float fontSize = 0;
    float textAnchor = 0.5f; ///< From 0, at the left edge, to 1, at the right.

    std::shared_ptr<const mirel2d::Image> png; ///< Premultiplied.
    int pngCorner = 0;                         ///< Pixels at each edge that never stretch.
};
