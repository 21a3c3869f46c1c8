#pragma once

#include "mirel2d/base/Geometry.h"
#include "z4/math/Mat3.h"

#include <cstdint>
#include <vector>

/// Where and how a piece of art stands at one moment.
struct XPose {
    mirel2d::Vec2 position{0, 0};
    float alpha = 1;
    float rotation = 0; ///< Degrees, counter-clockwise.
    mirel2d::Vec2 scale{1, 1};
};

/// A pose to be reached at `time`, in milliseconds from the start of the track or layer.
struct XKeyFrame : XPose {
    static constexpr std::int8_t kEaseOut = 60; ///< This or more: fast at first, along a sine.
    static constexpr std::int8_t kEaseIn = -60; ///< This or less: slow at first.

    std::int32_t time = 0;
    std::int8_t easing = 0; ///< How the way to this key is travelled.
};

/// A base pose and the keys that lead away from it; the last key is held.
struct XMotion : XPose {
    mirel2d::Vec2 pivot{0, 0};
    std::vector<XKeyFrame> keys; ///< In time order; several may share a time.

    XPose PoseAt(std::uint64_t time) const;
    /// The transform of a pose, scaled and turned about the pivot.
    Mat3 MatrixOf(const XPose& pose) const;
};
