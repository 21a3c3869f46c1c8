/*
 * Works out how opaque a scroll bar's line is from the time since its content last moved, keeps
 * places on its track, and draws the line as a stroke; only the fade keeps state between calls.
 */
#include "z4render/scroll/CCZ4ScrollThumb.h"

#include "mirel2d/base/Clock.h"
#include "mirel2d/render/GLProgramCache.h"
#include "z4/gl/Z4Stroke.h"
#include "z4render/drawing/CZ4GLMirelV3.h"

#include <algorithm>
#include <utility>

using namespace mirel2d;

namespace {

constexpr double kFadeSeconds = 1;

} // namespace

std::uint8_t CCZ4ScrollThumb::fadeAt(Vec2 contentPosition) {
    const double now = Clock::monotonicSeconds();
    // The exchange stores the new position as it compares. Half a second after the last move, left
    // is 0.5 and the result 127.
    if (std::exchange(m_lastPosition, contentPosition) != contentPosition)
        m_movedAt = now;
    const double left = m_movedAt ? 1 - (now - *m_movedAt) / kFadeSeconds : 0;
    return static_cast<std::uint8_t>(std::clamp(left, 0.0, 1.0) * 255);
}

float CCZ4ScrollThumb::keepOnTrack(float place, float trackLength, float thickness) {
    // A track of 4 with a thickness of 10 gives 5 and -1; minmax puts them in order, as std::clamp
    // needs.
    const auto [low, high] = std::minmax({thickness / 2, trackLength - thickness / 2});
    return std::clamp(place, low, high);
}

void CCZ4ScrollThumb::draw(const Mat4& transform, Vec2 from, Vec2 to, float thickness, Color4B color) {
    Z4Stroke stroke;
    stroke.SetBrushSize(thickness);
    stroke.SetColor(color);
    stroke.AddControlPoint(from);
    stroke.AddControlPoint(to);

    CZ4GLMirelV3 gl(GLProgramCache::instance().getGLProgram(GLProgramCache::kPositionUniformColor));
    gl.PushMatrix();
    gl.MultMatrixf(transform.m.data());
    stroke.Render();
    gl.PopMatrix();
}
