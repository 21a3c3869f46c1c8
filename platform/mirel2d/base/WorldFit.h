#pragma once

#include "mirel2d/base/Geometry.h"

namespace mirel2d {

/// How the world is laid on a screen of another shape. The world is always centred.
enum class DisplayMode {
    Stretch = 0,   ///< fills the screen, distorted
    Crop = 1,      ///< fills the screen; two edges of the world are cut off
    ShowAll = 2,   ///< the whole world, and what lies beside it on two sides
    FitHeight = 3, ///< the world's height fills the screen
    FitWidth = 4,  ///< the world's width fills the screen
};

/// Where the world lies on the screen. Device points are pixels from the top left corner,
/// world points have y upwards.
struct WorldFit {
    Size frame;    ///< the screen, in pixels
    Rect viewport; ///< the pixels drawn to; the rest is black bars
    Rect logical;  ///< the part of the world that the viewport shows

    /// `maxRatio` is the greatest width / height that is drawn to; 0 sets no limit.
    static WorldFit compute(Size frame, Size world, DisplayMode mode, float maxRatio);

    /// Pixels for each world unit, along x and y.
    Vec2 scale() const;
    Vec2 toWorld(Vec2 devicePoint) const;
    Vec2 toDevice(Vec2 worldPoint) const;
};

} // namespace mirel2d
