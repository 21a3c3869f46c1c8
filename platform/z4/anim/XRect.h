#pragma once

#include "mirel2d/base/Geometry.h"

#include <cstdint>

/// A rectangle of an animation file by its edges. y grows upwards, so top >= bottom.
template <typename T>
struct XEdges {
    T left = 0;
    T top = 0;
    T right = 0;
    T bottom = 0;

    /// The engine's form: origin at the left and bottom edges.
    mirel2d::Rect ToRect() const {
        return {static_cast<float>(left), static_cast<float>(bottom), static_cast<float>(right - left),
                static_cast<float>(top - bottom)};
    }
};

using XRect = XEdges<std::int32_t>;
using XRectF = XEdges<float>;
