#pragma once

#include "mirel2d/base/Geometry.h"
#include "mirel2d/base/Mat4.h"

/// The factor with which angles of animation files become radians.
inline constexpr float kZ4DegreesToRadians = 0.017453f;

/// A 2-D affine transform, stored column by column: x' = m[0] x + m[3] y + m[6], y' = m[1] x + m[4] y + m[7].
/// In a product the left factor is applied to a point first.
struct Mat3 {
    float m[9] = {1, 0, 0, 0, 1, 0, 0, 0, 1};

    static Mat3 MakeTranslate(const mirel2d::Vec2& offset);
    static Mat3 MakeScale(const mirel2d::Vec2& scale);
    /// Scales, turns counter-clockwise, then moves to `position`.
    static Mat3 MakeTransform(const mirel2d::Vec2& position, float radians, const mirel2d::Vec2& scale);
    /// As MakeTransform, but scales and turns about `pivot`.
    static Mat3 MakeTransformWithPivot(const mirel2d::Vec2& position, float radians, const mirel2d::Vec2& scale,
                                       const mirel2d::Vec2& pivot);

    Mat3 operator*(const Mat3& then) const;
    mirel2d::Vec2 Transform(const mirel2d::Vec2& p) const {
        return {m[0] * p.x + m[3] * p.y + m[6], m[1] * p.x + m[4] * p.y + m[7]};
    }
    /// The upright rectangle around a transformed one.
    mirel2d::Rect TransformBounds(const mirel2d::Rect& rect) const;
    /// The same transform in space, with z left alone.
    mirel2d::Mat4 ToMat4() const;
};
