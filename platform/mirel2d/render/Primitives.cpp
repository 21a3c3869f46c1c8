#include "mirel2d/render/Primitives.h"

#include "mirel2d/render/QuadBatch.h"

#include <algorithm>

namespace mirel2d::primitives {

void drawRectOutline(const Mat4& transform, const Rect& rect, const Color4F& color, float width) {
    const auto [x, y] = rect.origin;
    const auto [w, h] = rect.size;
    const float line = std::min({width, w / 2, h / 2});
    // The sides do not overlap, so a translucent outline has even corners.
    for (const Rect& side :
         {Rect(x, y, w, line), Rect(x, y + h - line, w, line), Rect(x, y + line, line, h - 2 * line),
          Rect(x + w - line, y + line, line, h - 2 * line)})
        QuadBatch::instance().addRect(transform, side, color.toBytes());
}

} // namespace mirel2d::primitives
