/*
 * Plays queued commands into a stack of targets whose bottom entry is the screen. All passes share
 * one queue: each owns the entries from its `firstEntry` up to where the next pass begins, so a
 * nested target plays its own commands without touching those outside. `pushTarget` and
 * `popTarget` must pair, since they save and restore the scissor and two matrix stacks. Whenever
 * the target changes, the batch is flushed before the framebuffer is switched.
 */
#include "mirel2d/render/Renderer.h"

#include "mirel2d/render/CustomCommand.h"
#include "mirel2d/render/FramePrint.h"
#include "mirel2d/render/GLState.h"
#include "mirel2d/render/Image.h"
#include "mirel2d/render/MatrixStacks.h"
#include "mirel2d/render/QuadBatch.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace mirel2d {
namespace {

/// How far in front of and behind the screen the 2-D projection reaches.
constexpr float kDepthRange = 1024;

Mat4 projectionFor(const Rect& world) {
    if (world.isEmpty())
        return {};
    return Mat4::orthographic(world.minX(), world.maxX(), world.minY(), world.maxY(), -kDepthRange, kDepthRange);
}

} // namespace

Vec2 RenderTarget::pixelsPerUnit() const {
    // The fallback of 1 also keeps `snapped` from dividing by zero.
    if (viewport.isEmpty() || world.isEmpty())
        return {1, 1};
    return {viewport.size.width / world.size.width, viewport.size.height / world.size.height};
}

Vec2 RenderTarget::snapped(Vec2 point) const {
    const Vec2 pixels = pixelsPerUnit();
    const Vec2 inside = point - world.origin;
    // Adding a half before `floor` rounds halves upwards on both sides of the origin. At 2 pixels
    // per unit and origin 0, 3.3 becomes 6.6 pixels, then 7, then 3.5 units.
    return world.origin + Vec2{std::floor(inside.x * pixels.x + 0.5f) / pixels.x,
                               std::floor(inside.y * pixels.y + 0.5f) / pixels.y};
}

Renderer& Renderer::instance() {
    // Never destroyed: commands in other statics still ask for it at exit.
    static Renderer* const renderer = new Renderer;
    return *renderer;
}

// The screen's pass exists from the start and `popTarget` never removes it, so `front` and `back`
// are valid at any time.
Renderer::Renderer() : m_passes(1) {}

void Renderer::setScreen(const Rect& viewport, const Rect& world) {
    m_passes.front().target = {0, viewport, world};
    // While a render texture is the target, the values are only stored. The `popTarget` that
    // returns to the screen applies the viewport, and the next `beginFrame` loads the projection.
    if (m_passes.size() == 1) {
        applyTarget();
        loadProjection();
    }
}

float Renderer::getPixelScale() const {
    const RenderTarget& screen = m_passes.front().target;
    const bool known = screen.world.size.width > 0 && screen.viewport.size.width > 0;
    return known ? screen.viewport.size.width / screen.world.size.width : 1;
}

Image Renderer::readPixels(int width, int height) {
    QuadBatch::instance().flush();
    Image image(width, height);
    if (gl::contextId() == 0 || image.empty())
        return image;
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, image.bytes().data());
    // GL returns the bottom row first, while `Image` keeps the top row first.
    image.flipVertically();
    return image;
}

void Renderer::setScreenRasterised(bool rasterised) {
    m_screenRasterised = rasterised;
    applyTarget();
}

void Renderer::beginFrame() {
    applyTarget();
    loadProjection();
    // `glClear` obeys the scissor, so it has to be off before the screen is cleared.
    scissor::setState({});
    // The calls above flush leftovers, which adds to the counters, so zeroing comes after them.
    m_drawCalls = m_drawnVertices = 0;
    if (m_screenRasterised && gl::contextId() != 0) {
        glClearColor(0, 0, 0, 1);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    }
}

void Renderer::endFrame() {
    render();
}

void Renderer::addCommand(CustomCommand* command) {
    Pass& pass = m_passes.back();
    // Also true for the first command added during play, because `playFrom` moves `firstEntry` to
    // the end of the queue.
    if (m_queue.size() == pass.firstEntry)
        pass.scissorAtFirstEntry = scissor::state();
    m_queue.push_back({command->getGlobalOrder(), command});
    ++command->m_timesQueued;
}

void Renderer::forget(const CustomCommand* command) {
    for (Entry& entry : m_queue) {
        // Entries are emptied, not erased, so the indices in a running `playFrom` stay right.
        if (entry.command == command)
            entry.command = nullptr;
    }
}

void Renderer::render() {
    // The visit may be deep inside clipping nodes by now; the commands start from the scissor they were queued
    // under.
    const scissor::State scissorOfCaller = scissor::state();
    const size_t first = m_passes.back().firstEntry;
    // Commands added during one round are played in the next, until none are left. They are sorted
    // only among themselves, not with the round that added them.
    while (m_queue.size() > first) {
        scissor::setState(m_passes.back().scissorAtFirstEntry);
        playFrom(first);
    }
    QuadBatch::instance().flush();
    scissor::setState(scissorOfCaller);
}

void Renderer::playFrom(size_t first) {
    const size_t end = m_queue.size();
    const auto byOrder = [](const Entry& a, const Entry& b) { return a.order < b.order; };
    // Orders 0, 1, 0 play as first, third, second: the stable sort keeps equal orders as they were
    // added.
    if (!std::is_sorted(m_queue.begin() + first, m_queue.end(), byOrder))
        std::stable_sort(m_queue.begin() + first, m_queue.end(), byOrder);

    // What a playing command adds, and perhaps renders at once, lies behind `end`.
    m_passes.back().firstEntry = end;
    // Goes by index because a playing command may add entries and so move the vector's storage.
    for (size_t i = first; i < end; ++i) {
        if (CustomCommand* command = std::exchange(m_queue[i].command, nullptr)) {
            --command->m_timesQueued;
            command->execute();
        }
    }
    // What was added during play slides down to `first`. With `first` 2, `end` 5 and two new
    // entries, the queue shrinks from 7 to 4 and the new ones sit at 2 and 3.
    m_queue.erase(m_queue.begin() + first, m_queue.begin() + end);
    m_passes.back().firstEntry = first;
}

void Renderer::pushTarget(const RenderTarget& target) {
    FramePrint::noteChange();
    m_passes.push_back({target, m_queue.size(), {}, scissor::state()});
    // This flushes while the outer framebuffer is still bound, so earlier quads land there under
    // their own scissor.
    scissor::setState({});
    applyTarget();

    MatrixStacks& stacks = MatrixStacks::instance();
    stacks.push(MatrixStackType::ModelView);
    stacks.loadIdentity(MatrixStackType::ModelView);
    stacks.push(MatrixStackType::Projection);
    loadProjection();
}

void Renderer::popTarget() {
    if (m_passes.size() == 1)
        return;
    // Must come first: the queue has to play while its target, projection and scissor are still in
    // force.
    render();
    MatrixStacks::instance().pop(MatrixStackType::Projection);
    MatrixStacks::instance().pop(MatrixStackType::ModelView);
    // Read before `pop_back`, which destroys the pass that holds it.
    scissor::setState(m_passes.back().scissorOutside);
    m_passes.pop_back();
    applyTarget();
}

void Renderer::applyTarget() {
    // This flushes, so what waits still goes to the framebuffer it was meant for.
    QuadBatch::instance().setDiscarding(m_passes.size() == 1 && !m_screenRasterised);
    if (gl::contextId() == 0)
        return;
    const RenderTarget& target = getTarget();
    glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffer);
    glViewport(static_cast<GLint>(target.viewport.origin.x), static_cast<GLint>(target.viewport.origin.y),
               static_cast<GLsizei>(target.viewport.size.width), static_cast<GLsizei>(target.viewport.size.height));
}

void Renderer::loadProjection() {
    MatrixStacks::instance().load(MatrixStackType::Projection, projectionFor(getTarget().world));
}

} // namespace mirel2d
