#pragma once

// Pure colours, for what a test draws and then looks for in a picture.

#include "mirel2d/base/Color.h"

inline constexpr mirel2d::Color4B kBlack{0, 0, 0, 255};
inline constexpr mirel2d::Color4B kWhite{255, 255, 255, 255};
inline constexpr mirel2d::Color4B kRed{255, 0, 0, 255};
inline constexpr mirel2d::Color4B kGreen{0, 255, 0, 255};
inline constexpr mirel2d::Color4B kBlue{0, 0, 255, 255};
