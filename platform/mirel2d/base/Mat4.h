#pragma once

#include "mirel2d/base/Geometry.h"

#include <array>

namespace mirel2d {

/// A 4 x 4 transform, stored by columns as GL takes it. In `a * b`, b is applied first. New ones are the identity.
struct Mat4 {
    std::array<float, 16> m{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

    static Mat4 translation(float x, float y, float z = 0);
    static Mat4 scaling(float x, float y, float z = 1);
    /// Counter-clockwise, seen from the positive end of the axis.
    static Mat4 rotationX(float radians);
    static Mat4 rotationY(float radians);
    static Mat4 rotationZ(float radians);
    static Mat4 orthographic(float left, float right, float bottom, float top, float near, float far);

    Mat4 operator*(const Mat4& first) const;
    bool operator==(const Mat4&) const = default;

    /// The transform that undoes this one; the identity when there is none (a scale of 0).
    Mat4 inverse() const;

    /// Moves a point of the plane z = 0, without perspective.
    Vec2 transform(Vec2 p) const { return {m[0] * p.x + m[4] * p.y + m[12], m[1] * p.x + m[5] * p.y + m[13]}; }
    /// The upright rectangle around the moved corners.
    Rect transform(const Rect& rect) const;

    const float* data() const { return m.data(); }
};

} // namespace mirel2d
