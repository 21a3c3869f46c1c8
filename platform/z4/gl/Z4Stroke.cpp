/*
 * Turns each segment of a brush stroke into a capsule of triangles with a soft rim and hands them
 * to the quad batch. The points stay in local units; the model-view matrix serves to size the rim
 * in pixels and goes along to the batch.
 */
#include "z4/gl/Z4Stroke.h"

#include "mirel2d/render/QuadBatch.h"
#include "mirel2d/render/Renderer.h"
#include "z4/gl/CZ4GL.h"
#include "z4/gl/Z4DrawCounters.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

using namespace mirel2d;

namespace {

constexpr int kCapSteps = 8;

/// A point of a segment's rim, as the end that it belongs to and the direction from there.
struct RimPoint {
    Vec2 end;
    Vec2 outwards;
};

// One closed loop: a half circle around the far end, then the opposite half around the near end.
// For a heading to the right, the first runs from down to up and the second from up back to down.
// Two equal points have heading 0 and give a round dot.
std::array<RimPoint, 2 * (kCapSteps + 1)> rimOf(Vec2 from, Vec2 to) {
    constexpr float kPi = std::numbers::pi_v<float>;
    const float heading = std::atan2(to.y - from.y, to.x - from.x);
    std::array<RimPoint, 2 * (kCapSteps + 1)> rim;
    for (int step = 0; step <= kCapSteps; ++step) {
        const float angle = heading - kPi / 2 + kPi * static_cast<float>(step) / kCapSteps;
        const Vec2 outwards{std::cos(angle), std::sin(angle)};
        rim[step] = {to, outwards};
        rim[step + kCapSteps + 1] = {from, -outwards};
    }
    return rim;
}

} // namespace

void Z4Stroke::Render() const {
    Mat4 transform;
    CZ4GL::getInstance()->GetModelView(transform.m.data());
    const float pixelsPerUnit = std::hypot(transform.m[0], transform.m[1]) * Renderer::instance().getPixelScale();
    // Written as a negation so that NaN is turned away too.
    if (m_brushSize <= 0 || !(pixelsPerUnit > 0))
        return;

    // The colour fades out over one pixel, half of it inside the true edge.
    const float solid = std::max(0.0f, m_brushSize / 2 - 0.5f / pixelsPerUnit);
    const float clear = m_brushSize / 2 + 0.5f / pixelsPerUnit;
    const auto inner = [&](const RimPoint& p) { return Vertex{p.end + p.outwards * solid, {}, m_color}; };
    const auto outer = [&](const RimPoint& p) {
        return Vertex{p.end + p.outwards * clear, {}, Color4B::from(m_color.rgb(), 0)};
    };

    std::vector<Vertex> triangles;
    // A single point makes no segment and draws nothing.
    for (size_t segment = 1; segment < m_points.size(); ++segment) {
        const auto rim = rimOf(m_points[segment - 1], m_points[segment]);
        const Vertex centre{(m_points[segment - 1] + m_points[segment]) / 2, {}, m_color};
        for (size_t i = 0; i < rim.size(); ++i) {
            const RimPoint &a = rim[i], &b = rim[(i + 1) % rim.size()];
            // One triangle fills the inside and two form the fading rim, so the 18 rim points give
            // 162 vertices for each segment.
            triangles.insert(triangles.end(), {centre, inner(a), inner(b), inner(a), outer(a), outer(b), inner(a),
                                               outer(b), inner(b)});
        }
    }
    QuadBatch::instance().addTriangles(nullptr, transform, triangles);
    // No call is counted, as the batch does the drawing.
    z4CountDrawn(0, static_cast<int>(triangles.size()));
}
