#pragma once

#include "z4render/CCZ4Node.h"

/// A number whose digits are pictures. Not built yet: it has only what the layouts call.
class cImgNumber : public CCZ4Node {
public:
    /// The place from which the digits are aligned. Changing it moves nothing until the next text is set.
    const mirel2d::Vec2& getOriginPosition() const { return m_origin; }
    void setOriginPosition(const mirel2d::Vec2& origin) { m_origin = origin; }
    void AddOriginPositionX(float dx) { m_origin.x += dx; }

private:
    mirel2d::Vec2 m_origin;
};
