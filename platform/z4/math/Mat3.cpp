/*
 * Builds and joins 2-D affine transforms. The bottom row is written as 0 0 1 and not read by the
 * code here, so a transform comes down to its turn and scale in m[0], m[1], m[3] and m[4] and its
 * offset in m[6] and m[7].
 */
#include "z4/math/Mat3.h"

#include <cmath>

using mirel2d::Vec2;

Mat3 Mat3::MakeTranslate(const Vec2& offset) {
    return {{1, 0, 0, 0, 1, 0, offset.x, offset.y, 1}};
}

Mat3 Mat3::MakeScale(const Vec2& scale) {
    return {{scale.x, 0, 0, 0, scale.y, 0, 0, 0, 1}};
}

Mat3 Mat3::MakeTransform(const Vec2& position, float radians, const Vec2& scale) {
    const float cosine = radians == 0 ? 1 : std::cos(radians);
    const float sine = radians == 0 ? 0 : std::sin(radians);
    return {{cosine * scale.x, sine * scale.x, 0, -sine * scale.y, cosine * scale.y, 0, position.x, position.y, 1}};
}

Mat3 Mat3::MakeTransformWithPivot(const Vec2& position, float radians, const Vec2& scale, const Vec2& pivot) {
    // The offset is chosen so that the pivot lands on position + pivot. With scale 2 and pivot
    // (10, 0) the pivot first moves to (20, 0), so m[6] becomes position.x - 10.
    Mat3 result = MakeTransform({0, 0}, radians, scale);
    const Vec2 movedPivot = result.Transform(pivot);
    result.m[6] = position.x + pivot.x - movedPivot.x;
    result.m[7] = position.y + pivot.y - movedPivot.y;
    return result;
}

Mat3 Mat3::operator*(const Mat3& then) const {
    const float* t = then.m;
    // The offset goes through `then` as a point: a move by 5 followed by a scale of 2 moves by 10.
    const Vec2 origin = then.Transform({m[6], m[7]});
    return {{t[0] * m[0] + t[3] * m[1], t[1] * m[0] + t[4] * m[1], 0, t[0] * m[3] + t[3] * m[4],
             t[1] * m[3] + t[4] * m[4], 0, origin.x, origin.y, 1}};
}

mirel2d::Rect Mat3::TransformBounds(const mirel2d::Rect& rect) const {
    // All four corners are needed, since after a turn any of them may be outermost.
    const auto corner = [&](float x, float y) { return mirel2d::Rect(Transform({x, y}), {}); };
    return corner(rect.minX(), rect.minY())
        .united(corner(rect.maxX(), rect.minY()))
        .united(corner(rect.minX(), rect.maxY()))
        .united(corner(rect.maxX(), rect.maxY()));
}

mirel2d::Mat4 Mat3::ToMat4() const {
    mirel2d::Mat4 result;
    result.m[0] = m[0];
    result.m[1] = m[1];
    result.m[4] = m[3];
    result.m[5] = m[4];
    result.m[12] = m[6];
    result.m[13] = m[7];
    return result;
}
