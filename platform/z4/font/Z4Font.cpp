/*
 * Draws styled text in up to three passes over one layout: shadow, then outline, then the text
 * itself, so that later passes cover earlier ones. Every rendering call ends in RenderLayout,
 * which places the text in glyph units and lets the label's transform bring it to the font size.
 * Sinks take the same path through an adapter. The style is read at the time of the call, so
 * setters affect only later renderings.
 */
#include "z4/font/Z4Font.h"

#include "z4/font/Z4FontRenderI.h"
#include "z4/font/Z4GlyphAtlas.h"
#include "z4/res/Z4ResManager.h"
#include "z4/text/Z4StringConvert.h"

#include <algorithm>
#include <cstdint>
#include <utility>

using mirel2d::Color4B;
using mirel2d::Vec2;

namespace {

/// Lets a recording sink stand where a label is expected. Sinks keep the order in which glyphs arrive within a
/// colour, so a new colour, which starts a pass, is all that has to be lifted above the rest.
class SinkAsLabel : public Z4FontRenderInterface {
public:
    explicit SinkAsLabel(Z4FontRenderI& sink) : m_sink(sink) {}

    // renderPass sets one colour per visible pass, so shadow, outline and text each get a layer of
    // their own, the first one above whatever the sink already holds.
    void Z4FontUniformTextColor(float r, float g, float b, float a) override {
        m_sink.Z4FontRender_addZorder();
        m_sink.Z4FontRender_TextColor(r, g, b, a);
    }
    void Z4FontMultMatrix(const mirel2d::Mat4* matrix) override { m_sink.Z4FontRender_MultMatrix(matrix); }
    void Z4FontScale(float x, float y, float z) override { m_sink.Z4FontRender_Scale(x, y, z); }
    void Z4FontTranslate(float x, float y, float z) override { m_sink.Z4FontRender_Translate(x, y, z); }
    void Z4FontPushTransform() override { m_sink.Z4FontRender_Push(); }
    void Z4FontPopTransform() override { m_sink.Z4FontRender_Pop(); }
    Z4GlyphRenderer& Z4FontGlyphRenderer() override { return m_sink; }

private:
    Z4FontRenderI& m_sink;
};

} // namespace

Z4Font* Z4Font::Font(const std::string& file, int glyphSize) {
    // RenderLayout divides by the glyph size, so zero must not get through.
    if (glyphSize <= 0)
        return nullptr;
    const auto load = [&]() -> Z4ResObj* {
        std::shared_ptr<Z4FontFace> face = Z4FontFace::load(file);
        return face ? new Z4Font(std::move(face), glyphSize) : nullptr;
    };
    // The key includes the size, so each size is a separate font, while Z4FontFace::load gives
    // them all the same face.
    return static_cast<Z4Font*>(
        Z4ResManager::Singleton()->FindOrNew(file + '_' + std::to_string(glyphSize), kZ4ResFont, load));
}

Z4Font::Z4Font(std::shared_ptr<Z4FontFace> face, int glyphSize)
    : m_glyphSize(glyphSize), m_face(std::move(face), glyphSize), m_fontSize(static_cast<float>(glyphSize)) {}

bool Z4Font::CheckUTF8TextIsValid(std::string_view text) const {
    // Fallback fonts do not count here: a character that renders through one still makes the
    // result false.
    return std::ranges::all_of(Z4StringConvert::Utf8ToUtf32(text),
                               [&](char32_t character) { return m_face.HasGlyph(character); });
}

void Z4Font::SetShadow(Color4B color, Vec2 offset) {
    m_shadowColor = color;
    m_shadowOffset = offset;
}

void Z4Font::SetOutline(Color4B color, float thickness, int count) {
    constexpr int kOpaque = 255;
    // Counts 1 to 7 make one layer. Alpha 60 with count 16 gives 4 layers and 240; count 20 gives
    // 300, capped at 255. Limiting the layers as well keeps the product from overflowing for huge
    // counts.
    const int layers = count <= 0 ? 0 : std::clamp(count / 4, 1, kOpaque);
    m_outlineColor = color;
    m_outlineColor.a = static_cast<std::uint8_t>(std::min(color.a * layers, kOpaque));
    m_outlineThickness = thickness;
}

Z4FontBox Z4Font::GetTextBound(std::string_view text) const {
    return GetLayoutBound(text, FTLayout::kEndless, FTLayout::kLeft, 1);
}

Z4FontBox Z4Font::GetLayoutBound(std::string_view text, float lineLength, int alignment, float lineSpacing) const {
    return m_layout.place(text, lineLength, alignment, lineSpacing).box;
}

void Z4Font::RenderText(Z4FontRenderInterface& label, float x, float y, std::string_view text) {
    RenderLayout(label, x, y, text, FTLayout::kEndless, FTLayout::kLeft, 1);
}

void Z4Font::RenderTextI(Z4FontRenderI& sink, float x, float y, std::string_view text) {
    RenderLayoutI(sink, x, y, text, FTLayout::kEndless, FTLayout::kLeft, 1);
}

void Z4Font::RenderLayoutI(Z4FontRenderI& sink, float x, float y, std::string_view text, float lineLength,
                           int alignment, float lineSpacing) {
    SinkAsLabel label(sink);
    RenderLayout(label, x, y, text, lineLength, alignment, lineSpacing);
}

void Z4Font::RenderLayout(Z4FontRenderInterface& label, float x, float y, std::string_view text, float lineLength,
                          int alignment, float lineSpacing) {
    const FTLayout::Text placed = m_layout.place(text, lineLength, alignment, lineSpacing);
    const auto glyphSize = static_cast<float>(m_glyphSize);

    label.Z4FontPushTransform();
    if (s_pMatTransform)
        label.Z4FontMultMatrix(s_pMatTransform);
    label.Z4FontTranslate(x, y, 0);
    // Scaling after the translation leaves x and y in the caller's units. Glyph size 24 at font
    // size 36 scales by 1.5.
    label.Z4FontScale(m_fontSize / glyphSize, m_fontSize / glyphSize, 1);
    // The offset points down but y runs up, hence the minus. It is multiplied by the glyph size
    // because the label scales it further: 0.1 becomes 2.4 units at glyph size 24, then 3.6 at
    // font size 36.
    if (m_shadow)
        renderPass(label, placed, m_shadowColor, Vec2{m_shadowOffset.x, -m_shadowOffset.y} * glyphSize, 0);
    if (m_outline && m_outlineThickness > 0)
        renderPass(label, placed, m_outlineColor, {}, m_outlineThickness * glyphSize);
    renderPass(label, placed, m_textColor, {}, 0);
    label.Z4FontPopTransform();
}

void Z4Font::renderPass(Z4FontRenderInterface& label, const FTLayout::Text& text, Color4B color, Vec2 shift,
                        float outline) {
    // Leaving before the colour is set also spares a sink an empty layer. An outline with count 0
    // ends here.
    if (color.a == 0)
        return;
    const auto ink = mirel2d::Color4F::from(color);
    label.Z4FontUniformTextColor(ink.r, ink.g, ink.b, ink.a);
    Z4GlyphRenderer& renderer = label.Z4FontGlyphRenderer();
    for (const FTLayout::Letter& letter : text.letters)
        m_face.Render(letter.character, letter.pen + shift, outline, renderer);
}

void Z4Font::OnScreenScaleChanged() {
    // Glyphs are rasterised for exact pixels, so those made at the old scale no longer fit. The
    // atlas is a single shared instance, so this reaches beyond this font.
    Z4GlyphAtlas::instance().reset();
}
