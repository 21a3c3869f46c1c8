#pragma once

#include "mirel2d/base/Geometry.h"

#include <memory>
#include <vector>

class Z4Picture;

/// A still image. It occupies `offset` to `offset` + its size; shadows may reach beyond that.
struct Z4Sheet {
    /// One shape of the image and where it lies.
    struct Piece {
        std::shared_ptr<Z4Picture> picture;
        mirel2d::Rect rect;
    };

    float width = 0;
    float height = 0;
    mirel2d::Vec2 offset{0, 0};
    std::vector<Piece> pieces; ///< Back to front; none for a sheet that shows nothing.

    mirel2d::Rect GetRect() const { return {offset, {width, height}}; }
};
