#include "mirel2d/base/WorldFit.h"

#include <algorithm>
#include <cmath>

namespace mirel2d {
namespace {

/// The world units that fit into a viewport. The side that the mode pins is the world's own, to the last bit.
Size shownSize(Size viewport, Size world, DisplayMode mode) {
    const Size fullWidth{world.width, world.width * viewport.height / viewport.width};
    const Size fullHeight{world.height * viewport.width / viewport.height, world.height};
    const bool tallerThanWorld = fullWidth.height >= world.height;
    switch (mode) {
    case DisplayMode::Stretch:
        return world;
    case DisplayMode::Crop:
        return tallerThanWorld ? fullHeight : fullWidth;
    case DisplayMode::ShowAll:
        return tallerThanWorld ? fullWidth : fullHeight;
    case DisplayMode::FitHeight:
        return fullHeight;
    case DisplayMode::FitWidth:
        return fullWidth;
    }
    return world;
}

} // namespace

WorldFit WorldFit::compute(Size frame, Size world, DisplayMode mode, float maxRatio) {
    // A minimised window has no pixels, but points must still convert to finite numbers.
    if (world.isEmpty())
        world = {1, 1};
    if (frame.isEmpty())
        frame = world;

    float width = frame.width;
    if (maxRatio > 0)
        width = std::min(width, std::max(1.f, std::round(frame.height * maxRatio)));
    const Rect viewport(std::floor((frame.width - width) / 2), 0, width, frame.height);
    const Size shown = shownSize(viewport.size, world, mode);
    return {frame, viewport, Rect(world.center() - shown.center(), shown)};
}

Vec2 WorldFit::scale() const {
    return {viewport.size.width / logical.size.width, viewport.size.height / logical.size.height};
}

Vec2 WorldFit::toWorld(Vec2 devicePoint) const {
    const Vec2 inViewport = Vec2{devicePoint.x, frame.height - devicePoint.y} - viewport.origin;
    return logical.origin + Vec2{inViewport.x / scale().x, inViewport.y / scale().y};
}

Vec2 WorldFit::toDevice(Vec2 worldPoint) const {
    const Vec2 shown = worldPoint - logical.origin;
    const Vec2 pixel = viewport.origin + Vec2{shown.x * scale().x, shown.y * scale().y};
    return {pixel.x, frame.height - pixel.y};
}

} // namespace mirel2d
