#pragma once

#include "mirel2d/base/Color.h"

/// Red, green, blue and alpha, one byte each, not premultiplied.
using Z4ColorB = mirel2d::Color4B;

/// The colour that leaves art as it is when multiplied in.
inline const Z4ColorB kZ4White{255, 255, 255, 255};

/// The product of two colours, each component taken as a fraction of 255 and truncated.
inline Z4ColorB z4Modulate(const Z4ColorB& a, const Z4ColorB& b) {
    const auto times = [](int x, int y) { return static_cast<unsigned char>(x * y / 255); };
    return {times(a.r, b.r), times(a.g, b.g), times(a.b, b.b), times(a.a, b.a)};
}
