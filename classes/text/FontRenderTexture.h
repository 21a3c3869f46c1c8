#pragma once

#include "mirel2d/scene/RenderTexture.h"

class cStyleFont;

/// The cached picture of a label's text, as a child of the label. It lies exactly where the text would be drawn and
/// has one pixel for each pixel of the screen, so that caching cannot be seen.
class FontRenderTexture : public mirel2d::RenderTexture {
public:
    /// The picture's own units are those of the text at this size.
    static constexpr float kPaintedFontSize = 32;

    /// Paints a text of that font size whose glyphs lie in `area` of the label, which shows `pixelsPerUnit` pixels
    /// for each of its units. Null when the picture would be too large or cannot be made.
    static FontRenderTexture* paint(const cStyleFont& text, float fontSize, const mirel2d::Rect& area,
                                    mirel2d::Vec2 pixelsPerUnit);

    /// Where it stands when it covers the text.
    mirel2d::Vec2 getRestingPosition() const { return m_restingPosition; }
    void visit(mirel2d::Renderer* renderer, const mirel2d::Mat4& parentTransform, std::uint32_t flags) override;

private:
    bool initWithText(const cStyleFont& text, float scale, const mirel2d::Rect& area, mirel2d::Vec2 pixelsPerUnit);

    mirel2d::Vec2 m_restingPosition;
};
