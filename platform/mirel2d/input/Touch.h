#pragma once

#include "mirel2d/base/Geometry.h"

namespace mirel2d {

enum class TouchPhase { Began, Moved, Ended, Cancelled };

/// One finger on the screen, in world points (y upwards). Copy it to keep it beyond a handler.
class Touch {
public:
    Touch() = default;
    Touch(int id, Vec2 location) : m_id(id), m_location(location) {}

    /// 0 is the first finger.
    int getID() const { return m_id; }
    Vec2 getLocation() const { return m_location; }

    void moveTo(Vec2 location) { m_location = location; }

private:
    int m_id = 0;
    Vec2 m_location;
};

} // namespace mirel2d
