/*
 * Builds, combines and inverts transforms whose element at column c and row r is m[c * 4 + r]. The
 * rotations share one helper that is told which axis turns towards which, and the orthographic
 * projection is a product of a scaling and a translation. Points are columns, so the translation
 * sits in elements 12 to 14.
 */
#include "mirel2d/base/Mat4.h"

#include <utility>

namespace mirel2d {
namespace {

/// Turns axis `from` towards axis `to`.
Mat4 rotation(int from, int to, float radians) {
    Mat4 result;
    // For `rotationZ` by a quarter turn m[1] is 1 and m[4] is -1, which takes the point (1, 0) to
    // (0, 1).
    result.m[from * 4 + from] = result.m[to * 4 + to] = std::cos(radians);
    result.m[from * 4 + to] = std::sin(radians);
    result.m[to * 4 + from] = -std::sin(radians);
    return result;
}

} // namespace

Mat4 Mat4::translation(float x, float y, float z) {
    return {{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, x, y, z, 1}};
}

Mat4 Mat4::scaling(float x, float y, float z) {
    return {{x, 0, 0, 0, 0, y, 0, 0, 0, 0, z, 0, 0, 0, 0, 1}};
}

Mat4 Mat4::rotationX(float radians) {
    return rotation(1, 2, radians);
}

Mat4 Mat4::rotationY(float radians) {
    // From z towards x, not x towards z: only this order is counter-clockwise around y.
    return rotation(2, 0, radians);
}

Mat4 Mat4::rotationZ(float radians) {
    return rotation(0, 1, radians);
}

Mat4 Mat4::orthographic(float left, float right, float bottom, float top, float near, float far) {
    // The box is first centred on the origin, then scaled to -1..1. With left 0 and right 800, x =
    // 800 moves to 400 and ends at 1. The negative z scale takes z = -near to -1 and z = -far to
    // 1.
    return scaling(2 / (right - left), 2 / (top - bottom), -2 / (far - near)) *
           translation(-(left + right) / 2, -(bottom + top) / 2, (near + far) / 2);
}

Mat4 Mat4::operator*(const Mat4& first) const {
    Mat4 result;
    const float* a = data();
    const float* b = first.data();
    float* out = result.m.data();
    for (int column = 0; column < 16; column += 4)
        for (int row = 0; row < 4; ++row)
            out[column + row] = a[row] * b[column] + a[4 + row] * b[column + 1] + a[8 + row] * b[column + 2] +
                                a[12 + row] * b[column + 3];
    return result;
}

Mat4 Mat4::inverse() const {
    // Gauss-Jordan elimination on the columns, with the identity carried along behind each.
    double lines[4][8] = {};
    for (int i = 0; i < 4; ++i) {
        std::copy_n(data() + i * 4, 4, lines[i]);
        lines[i][4 + i] = 1;
    }
    for (int i = 0; i < 4; ++i) {
        // Brings the largest remaining value to the pivot's place. A quarter turn has almost 0 on
        // its diagonal, and dividing by that would ruin the result.
        for (int other = i + 1; other < 4; ++other)
            if (std::abs(lines[other][i]) > std::abs(lines[i][i]))
                std::swap(lines[i], lines[other]);
        const double pivot = lines[i][i];
        // Even the largest candidate is 0, so the columns are dependent and no inverse exists.
        if (pivot == 0)
            return {};
        for (double& value : lines[i])
            value /= pivot;
        for (int other = 0; other < 4; ++other) {
            // Copied before the loop, which overwrites lines[other][i] on its way. The pivot's own
            // line gets 0 and stays as it is.
            const double factor = other == i ? 0 : lines[other][i];
            for (int k = 0; k < 8; ++k)
                lines[other][k] -= factor * lines[i][k];
        }
    }
    Mat4 result;
    for (int i = 0; i < 16; ++i)
        result.m[i] = static_cast<float>(lines[i / 4][4 + i % 4]);
    return result;
}

// All four corners count, since a rotation can bring any of them to an edge. A quarter turn takes
// the rectangle from (0, 0) to (2, 1) to one from (-1, 0) to (0, 2).
Rect Mat4::transform(const Rect& rect) const {
    const Vec2 a = transform(rect.origin);
    const Vec2 b = transform(Vec2{rect.maxX(), rect.minY()});
    const Vec2 c = transform(Vec2{rect.minX(), rect.maxY()});
    const Vec2 d = transform(Vec2{rect.maxX(), rect.maxY()});
    const auto [left, right] = std::minmax({a.x, b.x, c.x, d.x});
    const auto [bottom, top] = std::minmax({a.y, b.y, c.y, d.y});
    return Rect::fromEdges(left, bottom, right, top);
}

} // namespace mirel2d
