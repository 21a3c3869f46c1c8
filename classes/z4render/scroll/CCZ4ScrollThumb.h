#pragma once

#include "mirel2d/base/Color.h"
#include "mirel2d/base/Geometry.h"
#include "mirel2d/base/Mat4.h"

#include <cstdint>
#include <optional>

/// The line of a scroll bar, which shows while its content moves and fades in the second after.
class CCZ4ScrollThumb {
public:
    static constexpr float kDefaultThickness = 5;

    explicit CCZ4ScrollThumb(mirel2d::Vec2 contentPosition = {}) : m_lastPosition(contentPosition) {}

    /// To be asked in every frame: 255 when the content has just moved, 0 once the thumb has gone.
    std::uint8_t fadeAt(mirel2d::Vec2 contentPosition);

    /// A place along a track, kept so far from its ends that the thumb's round cap stays inside.
    static float keepOnTrack(float place, float trackLength, float thickness);
    /// For use inside a draw command.
    static void draw(const mirel2d::Mat4& transform, mirel2d::Vec2 from, mirel2d::Vec2 to, float thickness,
                     mirel2d::Color4B color);

private:
    mirel2d::Vec2 m_lastPosition;
    std::optional<double> m_movedAt;
};
