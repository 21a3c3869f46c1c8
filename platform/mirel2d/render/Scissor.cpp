/*
 * Converts world rectangles to whole pixels of the renderer's current target and keeps the one
 * scissor state, which is passed on to GL when there is a context. `narrowedTo` only computes a
 * state; nothing changes until `setState` receives it.
 */
#include "mirel2d/render/Scissor.h"

#include "mirel2d/render/GLState.h"
#include "mirel2d/render/QuadBatch.h"
#include "mirel2d/render/Renderer.h"

#include <algorithm>
#include <cmath>

namespace mirel2d::scissor {
namespace {

/// Far beyond any screen, and well within what an int holds.
constexpr float kMaxPixel = 1 << 20;

State s_state;

GLint wholePixels(float value) {
    // NaN is caught first because `clamp` would let it through to a conversion without a defined
    // result.
    return std::isnan(value) ? 0 : static_cast<GLint>(std::lround(std::clamp(value, -kMaxPixel, kMaxPixel)));
}

} // namespace

Rect screenRect() {
    return Renderer::instance().getTarget().viewport;
}

Rect fromDesignRect(const Rect& worldRect) {
    const RenderTarget& target = Renderer::instance().getTarget();
    const Rect& view = target.viewport;
    const Rect& world = target.world;
    if (world.size.width <= 0 || world.size.height <= 0)
        return {};
    // Each edge is rounded by itself, so rectangles that touch in the world touch on the screen.
    const auto toX = [&](float x) {
        // With 1280 pixels for 640 units, an edge at 10.3 lands on 20.6 and rounds to 21 for both
        // rectangles that share it.
        return std::round(view.origin.x + (x - world.origin.x) * view.size.width / world.size.width);
    };
    const auto toY = [&](float y) {
        return std::round(view.origin.y + (y - world.origin.y) * view.size.height / world.size.height);
    };
    const float x0 = toX(worldRect.minX()), x1 = toX(worldRect.maxX());
    const float y0 = toY(worldRect.minY()), y1 = toY(worldRect.maxY());
    // The size is the distance between rounded edges; `min` and `abs` keep it positive if the
    // edges come out swapped.
    return {std::min(x0, x1), std::min(y0, y1), std::abs(x1 - x0), std::abs(y1 - y0)};
}

State state() {
    return s_state;
}

void setState(const State& state) {
    // Waiting quads were added under the old scissor and must be drawn before it changes.
    QuadBatch::instance().flush();
    s_state = state;
    if (gl::contextId() == 0)
        return;
    if (!state.enabled) {
        glDisable(GL_SCISSOR_TEST);
        return;
    }
    glEnable(GL_SCISSOR_TEST);
    // Sizes are held at zero or more, since GL rejects a negative one.
    glScissor(wholePixels(state.rect.origin.x), wholePixels(state.rect.origin.y),
              std::max(wholePixels(state.rect.size.width), 0), std::max(wholePixels(state.rect.size.height), 0));
}

State narrowedTo(const Rect& worldRect) {
    const Rect outer = s_state.enabled ? s_state.rect : screenRect();
    return {true, outer.intersection(fromDesignRect(worldRect))};
}

} // namespace mirel2d::scissor
