#pragma once

#include "mirel2d/actions/Action.h"
#include "mirel2d/base/Geometry.h"

// Actions on the 3-D rotation of a CCZ4Node. On any other target they do nothing. New radians reach the screen
// when the node's combined matrix is next rebuilt, which of these only moving the eye does.

class CCZ4ActRotateTo : public mirel2d::ActionInterval {
public:
    static CCZ4ActRotateTo* actionWithDuration(float duration, const mirel2d::Vec3& radians);

    bool initWithDuration(float duration, const mirel2d::Vec3& radians);
    void startWithTarget(mirel2d::Node* target) override;
    void update(float progress) override;

private:
    mirel2d::Vec3 m_from;
    mirel2d::Vec3 m_to;
};

/// Adds the whole of `delta` in every frame of its duration.
class CCZ4ActRotateBy : public mirel2d::ActionInterval {
public:
    static CCZ4ActRotateBy* create(float duration, const mirel2d::Vec3& delta);
    static CCZ4ActRotateBy* actionWithDuration(float duration, const mirel2d::Vec3& delta) {
        return create(duration, delta);
    }

    bool initWithDuration(float duration, const mirel2d::Vec3& delta);
    void update(float progress) override;

private:
    mirel2d::Vec3 m_delta;
};

class CCZ4InstRotateSetRadian : public mirel2d::ActionInstant {
public:
    static CCZ4InstRotateSetRadian* create(const mirel2d::Vec3& radians);
    static CCZ4InstRotateSetRadian* actionWithRadian(const mirel2d::Vec3& radians) { return create(radians); }

    bool initWithRadian(const mirel2d::Vec3& radians);
    void startWithTarget(mirel2d::Node* target) override;

private:
    mirel2d::Vec3 m_radians;
};

class CCZ4InstRotateSetAxis : public mirel2d::ActionInstant {
public:
    static CCZ4InstRotateSetAxis* actionWithPosition(const mirel2d::Vec2& pivot, bool moveEye);

    bool initWithPosition(const mirel2d::Vec2& pivot, bool moveEye);
    void startWithTarget(mirel2d::Node* target) override;

private:
    mirel2d::Vec2 m_pivot;
    bool m_moveEye = false;
};
