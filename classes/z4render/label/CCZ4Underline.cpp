#include "z4render/label/CCZ4Underline.h"

#include "mirel2d/render/QuadBatch.h"
#include "mirel2d/render/Renderer.h"

#include <algorithm>
#include <cmath>

using namespace mirel2d;

namespace {

/// A whole number of pixels high, and at least one: else thin bars would be uneven, or fall between two rows.
Rect onWholePixels(const Rect& bar) {
    const RenderTarget& target = Renderer::instance().getTarget();
    const float pixels = target.pixelsPerUnit().y;
    const float top = target.snapped({0, bar.maxY()}).y;
    const float height = std::max(1.0f, std::round(bar.size.height * pixels)) / pixels;
    return Rect::fromEdges(bar.minX(), top - height, bar.maxX(), top);
}

} // namespace

void CCZ4Underline::onDraw(const Mat4& transform, std::uint32_t /*flags*/) {
    const Color4B fade = Color4B::from({}, getParent() ? getParent()->getOpacity() : getOpacity());
    const bool upright = transform.m[1] == 0 && transform.m[4] == 0;
    for (const Bar& bar : m_bars) {
        if (bar.rect.isEmpty())
            continue;
        if (upright)
            QuadBatch::instance().addRect(Mat4(), onWholePixels(transform.transform(bar.rect)), bar.color * fade);
        else
            QuadBatch::instance().addRect(transform, bar.rect, bar.color * fade);
    }
}
