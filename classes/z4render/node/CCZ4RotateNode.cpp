/*
 * Keeps a rotation about a pivot and a perspective view, and multiplies them into one matrix for
 * drawing. The setters store their value and rebuild the part that depends on it: angles and pivot
 * feed the rotation matrix, while field of view and eye feed the combined one, which takes in the
 * rotation matrix as it is at that moment. Rotation must therefore be set before the call that
 * rebuilds the view, and the setters that change both keep that order.
 */
#include "z4render/node/CCZ4RotateNode.h"

#include "mirel2d/render/Renderer.h"
#include "z4/gl/CZ4GL.h"
#include "z4/math/Mat3.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using namespace mirel2d;

namespace {

constexpr float kNearPlane = 0.5f;

Vec3 cross(Vec3 a, Vec3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

// Needs a vector of non-zero length. The eye qualifies, because its z is the reciprocal of the
// tangent and so is not 0.
Vec3 normalized(Vec3 v) {
    return v * (1 / std::hypot(v.x, v.y, v.z));
}

/// A right-handed view from `eye` towards the origin, with y up.
Mat4 lookAtOrigin(Vec3 eye) {
    const Vec3 back = normalized(eye);
    const Vec3 right = normalized(cross({0, 1, 0}, back));
    const Vec3 up = cross(back, right);
    const Mat4 axes{{right.x, up.x, back.x, 0, right.y, up.y, back.y, 0, right.z, up.z, back.z, 0, 0, 0, 0, 1}};
    return axes * Mat4::translation(-eye.x, -eye.y, -eye.z);
}

/// A right-handed frustum whose near plane is a square of that half side.
Mat4 squareFrustum(float halfSide, float near, float far) {
    // The half side passed in is tangent * near, so the near distance cancels out and the zoom is
    // 1 / tangent.
    const float zoom = near / halfSide;
    const float depth = far - near;
    return {{zoom, 0, 0, 0, 0, zoom, 0, 0, 0, 0, -(far + near) / depth, -1, 0, 0, -2 * far * near / depth, 0}};
}

} // namespace

void CCZ4RotateNode::setRotate(std::int16_t degreesX, std::int16_t degreesY, std::int16_t degreesZ, float fovy) {
    // Radians come first: setFovy builds the combined matrix from the rotation matrix that this
    // line renews.
    setRadian(Vec3{float(degreesX), float(degreesY), float(degreesZ)} * kZ4DegreesToRadians);
    setFovy(fovy);
}

void CCZ4RotateNode::setRadian(const Vec3& radians) {
    m_radians = radians;
    // Must be set before the build, which does nothing while the rotation is off.
    m_rotateEnabled = true;
    _buildMatRotate();
}

void CCZ4RotateNode::setFovy(float fovy) {
    // Dividing by 360 halves the angle as it converts it to radians: 90 degrees give tan(45°) = 1.
    m_fovyTangent = std::tan(fovy * std::numbers::pi_v<float> / 360);
    _buildMatViewProjection();
}

void CCZ4RotateNode::setEyePos(float x, float y) {
    m_eye = {x, y};
    _buildMatViewProjection();
}

void CCZ4RotateNode::setAXIS(float x, float y, bool moveEye) {
    m_pivot = {x, y};
    _buildMatRotate();
    if (moveEye)
        setEyePos(x, y);
}

// The matrix is multiplied in even without a push; the caller then has to restore the earlier one
// itself. `push` here and `pop` afterwards must agree, and the rotation must not be switched
// between the two.
void CCZ4RotateNode::_onBeforeDraw(bool push) const {
    if (!m_rotateEnabled)
        return;
    if (push)
        CZ4GL::getInstance()->PushMatrix();
    CZ4GL::getInstance()->MultMatrixf(m_combined.data());
}

void CCZ4RotateNode::_onAfterDraw(bool pop) const {
    if (m_rotateEnabled && pop)
        CZ4GL::getInstance()->PopMatrix();
}

void CCZ4RotateNode::_buildMatRotate() {
    if (!m_rotateEnabled)
        return;
    // Read from right to left: the pivot moves to the origin, the turns about x, y and z follow,
    // and the pivot moves back.
    m_rotationMatrix = Mat4::translation(m_pivot.x, m_pivot.y) * Mat4::rotationZ(m_radians.z) *
                       Mat4::rotationY(m_radians.y) * Mat4::rotationX(m_radians.x) *
                       Mat4::translation(-m_pivot.x, -m_pivot.y);
}

void CCZ4RotateNode::_buildMatViewProjection() {
    // Without a field of view the distance below would be a division by 0; the combined matrix
    // stays as it was.
    if (m_fovyTangent == 0)
        return;
    // From this distance the plane z = 0 keeps its size, so only what is turned out of it gets perspective.
    const Vec3 eye{m_eye.x, m_eye.y, 1 / m_fovyTangent};
    const Size viewport = Renderer::instance().getTarget().viewport.size;
    const float farPlane = std::max(viewport.width, viewport.height);
    m_combined =
        squareFrustum(m_fovyTangent * kNearPlane, kNearPlane, farPlane) * lookAtOrigin(eye) * m_rotationMatrix;
}
