#pragma once

#include "mirel2d/base/Geometry.h"
#include "mirel2d/base/Mat4.h"

#include <cstdint>

/// Turns what a node draws in three dimensions and shows it in perspective.
///
/// Drawing uses the combined matrix alone. It is rebuilt only by setRotate, setFovy, setEyePos and a setAXIS that
/// moves the eye, and only once a field of view is set: new radians reach the screen with the next of those calls.
class CCZ4RotateNode {
public:
    /// Angles and the field of view in degrees. Switches the rotation on.
    void setRotate(std::int16_t degreesX, std::int16_t degreesY, std::int16_t degreesZ, float fovy);
    /// Switches the rotation on.
    void setRadian(const mirel2d::Vec3& radians);
    void setRadian(float x, float y, float z) { setRadian({x, y, z}); }
    const mirel2d::Vec3& getRadian() const { return m_radians; }
    void setFovy(float fovy);
    void setEyePos(float x, float y);
    /// The centre of the rotation, in the node's space.
    void setAXIS(float x, float y, bool moveEye);
    void disableRotate() { m_rotateEnabled = false; }
    bool isRotateEnabled() const { return m_rotateEnabled; }

    /// `parent` with the combined matrix applied first, whether or not the rotation is on.
    mirel2d::Mat4 multipleParentTransform(const mirel2d::Mat4& parent) const { return parent * m_combined; }

    /// While the rotation is on, these apply the combined matrix to the GL handler and take it back.
    void _onBeforeDraw(bool push) const;
    void _onAfterDraw(bool pop) const;

private:
    void _buildMatRotate();
    void _buildMatViewProjection();

    mirel2d::Vec3 m_radians;
    float m_fovyTangent = 0; ///< Of half the field of view; 0 means no perspective.
    mirel2d::Vec2 m_pivot;
    mirel2d::Vec2 m_eye;
    bool m_rotateEnabled = false;
    mirel2d::Mat4 m_rotationMatrix;
    mirel2d::Mat4 m_combined;
};
