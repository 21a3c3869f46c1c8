#include "text/FontRenderTexture.h"

#include "mirel2d/render/Renderer.h"
#include "text/cStyleFont.h"

#include <cmath>

using namespace mirel2d;

namespace {

/// Clear room on every side, in the picture's units.
constexpr float kMargin = 8;
/// Beyond what any GL takes; it keeps absurd scales away from the conversion to whole pixels.
constexpr float kMostPixels = 1 << 16;

} // namespace

FontRenderTexture* FontRenderTexture::paint(const cStyleFont& text, float fontSize, const Rect& area,
                                            Vec2 pixelsPerUnit) {
    return makeInitialized<FontRenderTexture>(&FontRenderTexture::initWithText, text, fontSize / kPaintedFontSize,
                                              area, pixelsPerUnit);
}

bool FontRenderTexture::initWithText(const cStyleFont& text, float scale, const Rect& area, Vec2 pixelsPerUnit) {
    // In whole pixels from the label's origin.
    const float margin = kMargin * scale;
    const Rect pixels = Rect::fromEdges(
        std::floor((area.minX() - margin) * pixelsPerUnit.x), std::floor((area.minY() - margin) * pixelsPerUnit.y),
        std::ceil((area.maxX() + margin) * pixelsPerUnit.x), std::ceil((area.maxY() + margin) * pixelsPerUnit.y));
    const Rect covered = Mat4::scaling(1 / pixelsPerUnit.x, 1 / pixelsPerUnit.y).transform(pixels);
    const Size size = covered.size * (1 / scale);
    const auto fits = [](Size a, float side) {
        return a.width > 0 && a.height > 0 && a.width <= side && a.height <= side;
    };
    if (!fits(size, kMaxSide) || !fits(pixels.size, kMostPixels) ||
        !initWithPixels(size, static_cast<int>(pixels.size.width), static_cast<int>(pixels.size.height)))
        return false;

    cStyleFont painter(text);
    painter.setPaintsRenderTexture(true);
    beginWithClear(0, 0, 0, 0);
    painter.draw(&Renderer::instance(),
                 Mat4::scaling(1 / scale, 1 / scale) * Mat4::translation(-covered.minX(), -covered.minY()));
    end();

    m_restingPosition = covered.center();
    setPosition(m_restingPosition);
    setScale(scale);
    return true;
}

void FontRenderTexture::visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t flags) {
    // The label's origin goes to a pixel's corner, as it does for text that is drawn directly.
    const Vec2 origin = parentTransform.transform(getPosition() - m_restingPosition);
    const Vec2 shift = Renderer::instance().getTarget().snapped(origin) - origin;
    RenderTexture::visit(renderer, Mat4::translation(shift.x, shift.y) * parentTransform, flags);
}
