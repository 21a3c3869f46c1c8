#pragma once

#include <bit>
#include <cmath>
#include <cstdint>

/// -1, 0 or 1, where two numbers of one sign count as equal when they are at most `maximum` representable steps
/// apart.
inline int CompareDoubleUlps(double a, double b, int maximum) {
    const bool equal = std::signbit(a) == std::signbit(b)
                           ? std::abs(std::bit_cast<std::int64_t>(a) - std::bit_cast<std::int64_t>(b)) <= maximum
                           : a == b;
    return equal ? 0 : a - b > 0 ? 1 : -1;
}
