#pragma once

#include "mirel2d/base/Color.h"
#include "mirel2d/base/Geometry.h"
#include "z4/font/FTFont.h"
#include "z4/font/FTLayout.h"
#include "z4/res/Z4ResObj.h"

#include <memory>
#include <string>
#include <string_view>

namespace mirel2d {
struct Mat4;
}
class Z4FontRenderI;
class Z4FontRenderInterface;
class Z4GlyphRenderer;

/// A font file at one glyph size. The glyph size is only the unit in which the font measures: what it renders is
/// rasterised for the pixels that it lands on. Texts are UTF-8. Fonts are shared, so a user sets the whole style
/// before each rendering.
class Z4Font : public Z4ResObj {
public:
    /// Applied to all text when set.
    static inline const mirel2d::Mat4* s_pMatTransform = nullptr;

    /// The font with one reference for the caller, shared as "font/Name.ttf_24". Null, with a log line, when the
    /// file is missing or broken.
    static Z4Font* Font(const std::string& file, int glyphSize);

    int GetGlyphSize() const { return m_glyphSize; }
    /// The font for characters that this one lacks.
    const char* GetSubFontFileName() const { return FTFont::kSubFontFile; }
    FTFont& GetFace() { return m_face; }
    FTLayout& GetLayout() { return m_layout; }
    /// Whether the font's own file has every character of the text.
    bool CheckUTF8TextIsValid(std::string_view text) const;

    void SetFontSize(float size) { m_fontSize = size; }
    void SetTextColor(mirel2d::Color4B color) { m_textColor = color; }
    void EnableShadow(bool enable) { m_shadow = enable; }
    /// The offset is in font sizes, to the right and downwards.
    void SetShadow(mirel2d::Color4B color, mirel2d::Vec2 offset);
    void EnableOutline(bool enable) { m_outline = enable; }
    /// The thickness is in font sizes. The outline is as opaque as `count` / 4 layers of the colour added up,
    /// and absent with a count of 0.
    void SetOutline(mirel2d::Color4B color, float thickness, int count);

    // Bounds are in glyph units whatever the font size; see `FTLayout::Text::box`.
    Z4FontBox GetTextBound(std::string_view text) const;
    Z4FontBox GetLayoutBound(std::string_view text, float lineLength, int alignment, float lineSpacing) const;

    // Render at the font size, with the first baseline starting at (x, y). The line length is in glyph units.
    void RenderText(Z4FontRenderInterface& label, float x, float y, std::string_view text);
    void RenderLayout(Z4FontRenderInterface& label, float x, float y, std::string_view text, float lineLength,
                      int alignment, float lineSpacing);
    void RenderTextI(Z4FontRenderI& sink, float x, float y, std::string_view text);
    void RenderLayoutI(Z4FontRenderI& sink, float x, float y, std::string_view text, float lineLength,
                       int alignment, float lineSpacing);

    void OnScreenScaleChanged() override;

private:
    Z4Font(std::shared_ptr<Z4FontFace> face, int glyphSize);
    void renderPass(Z4FontRenderInterface& label, const FTLayout::Text& text, mirel2d::Color4B color,
                    mirel2d::Vec2 shift, float outline);

    int m_glyphSize;
    FTFont m_face;
    FTLayout m_layout{m_face};

    float m_fontSize;
    mirel2d::Color4B m_textColor{255, 255, 255, 255};
    bool m_shadow = false;
    mirel2d::Color4B m_shadowColor{0, 0, 0, 255};
    mirel2d::Vec2 m_shadowOffset;
    bool m_outline = false;
    mirel2d::Color4B m_outlineColor{0, 0, 0, 255};
    float m_outlineThickness = 0;
};
