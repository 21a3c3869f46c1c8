/*
 * Folds what a frame draws into one 64-bit number and compares it with that of the last call. The
 * running digest is static, so just one print can be taken at a time.
 */
#include "mirel2d/render/FramePrint.h"

#include "mirel2d/render/GLState.h"
#include "mirel2d/render/Renderer.h"

#include <string_view>
#include <utility>

namespace mirel2d {
namespace {

constexpr std::uint64_t kDigestFactor = 0x9E3779B97F4A7C15;

bool s_takingPrint = false;
std::uint64_t s_digest = 0;
std::uint64_t s_unseenChanges = 0;

} // namespace

bool FramePrint::differs(const std::function<void()>& draw) {
    Renderer& renderer = Renderer::instance();
    const bool rasterised = renderer.isScreenRasterised();
    renderer.setScreenRasterised(false);
    s_takingPrint = true;
    // Starting from the context's number makes a frame in a new context count as different.
    s_digest = gl::contextId();
    draw();
    add(&s_unseenChanges, sizeof s_unseenChanges);
    add(&renderer.getTarget().viewport, sizeof(Rect));
    add(&renderer.getTarget().world, sizeof(Rect));
    s_takingPrint = false;
    renderer.setScreenRasterised(rasterised);
    // An empty m_last equals no digest, so the first call and the one after forget give true.
    return std::exchange(m_last, s_digest) != s_digest;
}

bool FramePrint::isBeingTaken() {
    return s_takingPrint;
}

void FramePrint::add(const void* bytes, std::size_t size) {
    // Multiplying before adding makes the order of the pieces count.
    s_digest = s_digest * kDigestFactor + std::hash<std::string_view>()({static_cast<const char*>(bytes), size});
}

void FramePrint::noteChange() {
    ++s_unseenChanges;
}

} // namespace mirel2d
