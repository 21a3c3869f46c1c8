#include "room/board/BoardLines.h"

#include "mirel2d/render/QuadBatch.h"
#include "mirel2d/render/Renderer.h"
#include "room/board/StoneObject.h"

#include <algorithm>
#include <cmath>

using namespace mirel2d;

namespace {

constexpr Color4B kLineInk{58, 40, 18, 210};
constexpr Color4B kEdgeInk{46, 30, 12, 255};
constexpr Color4B kAimedInk{214, 44, 18, 255};

/// How the units of the board fall on the screen's pixels along one axis.
struct PixelAxis {
    float origin;
    float scale;
    float stoneSize; ///< 0 while the stones are scaled, and so lie between the pixels.

    /// The pixel at which a line of that many pixels starts, by the rounding that places a stone.
    float start(float centre, float thickness) const {
        if (stoneSize == 0)
            return std::round(origin + centre * scale - thickness / 2);
        const float stone = std::round(stoneSize * scale);
        return std::round(origin + (centre - stoneSize / 2) * scale) + std::floor((stone - thickness) / 2);
    }
    /// A line can lie in a stone's very middle only when both are an even number of pixels wide, or both odd.
    float lineThickness() const {
        if (stoneSize == 0)
            return std::max(std::round(scale), 1.f);
        const float odd = std::fmod(std::round(stoneSize * scale), 2.f);
        return std::max(2 * std::round((scale - odd) / 2) + odd, 2 - odd);
    }
    float toUnits(float pixel) const { return (pixel - origin) / scale; }
};

bool isStarPoint(int x, int y, int lines) {
    const int inset = lines < 13 ? 2 : 3;
    const auto onCornerLine = [&](int i) { return i == inset || i == lines - 1 - inset; };
    const auto onMiddleLine = [&](int i) { return 2 * i == lines - 1; };
    const bool onSide = (onCornerLine(x) && onMiddleLine(y)) || (onMiddleLine(x) && onCornerLine(y));
    return lines >= 7 &&
           ((onCornerLine(x) && onCornerLine(y)) || (onMiddleLine(x) && onMiddleLine(y)) || (onSide && lines > 13));
}

} // namespace

void BoardLines::setGeometry(BoardGeometry geometry) {
    m_geometry = geometry;
    removeAllChildren();
    for (int x = 0; x < geometry.lines; ++x)
        for (int y = 0; y < geometry.lines; ++y) {
            if (!isStarPoint(x, y, geometry.lines))
                continue;
            CCZ4Sprite* star = StoneObject::picture(StoneObject::starSheet(geometry));
            star->setPosition(geometry.placeOf({x, y}));
            addChild(star);
        }
}

void BoardLines::onDraw(const Mat4& transform, std::uint32_t /*flags*/) {
    const RenderTarget& target = Renderer::instance().getTarget();
    const Vec2 pixels = target.pixelsPerUnit();
    const float stoneSize = transform.m[0] * m_geometry.stoneScale() == 1 ? m_geometry.stoneSize() : 0;
    const PixelAxis across{(transform.m[12] - target.world.origin.x) * pixels.x, transform.m[0] * pixels.x,
                           stoneSize};
    const PixelAxis up{(transform.m[13] - target.world.origin.y) * pixels.y, transform.m[5] * pixels.y, stoneSize};
    if (across.scale <= 0 || up.scale <= 0)
        return;

    const float thickness = across.lineThickness();
    const auto drawLine = [&](tagPOINTTTYPE from, tagPOINTTTYPE to, Color4B ink) {
        // A line that cannot be as thin as it should is paler.
        ink.a = static_cast<std::uint8_t>(ink.a * std::min(across.scale / thickness, 1.f));
        const Vec2 low = m_geometry.placeOf(from), high = m_geometry.placeOf(to);
        const Rect line =
            Rect::fromEdges(across.toUnits(across.start(low.x, thickness)), up.toUnits(up.start(low.y, thickness)),
                            across.toUnits(across.start(high.x, thickness) + thickness),
                            up.toUnits(up.start(high.y, thickness) + thickness));
        QuadBatch::instance().addRect(transform, line, ink);
    };

    const int last = m_geometry.lines - 1;
    for (int i = 0; i <= last; ++i) {
        const Color4B ink = i == 0 || i == last ? kEdgeInk : kLineInk;
        drawLine({i, last}, {i, 0}, ink);
        drawLine({0, i}, {last, i}, ink);
    }
    if (m_geometry.contains(m_aimed)) {
        drawLine({m_aimed.x, last}, {m_aimed.x, 0}, kAimedInk);
        drawLine({0, m_aimed.y}, {last, m_aimed.y}, kAimedInk);
    }
}
