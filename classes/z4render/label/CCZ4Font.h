#pragma once

#include "z4/font/Z4Font.h"
#include "z4/font/Z4FontRenderI.h"
#include "z4/text/TextView.h"
#include "z4render/label/CCZ4FontRender.h"
#include "z4render/label/CCZ4Underline.h"
#include "z4render/node/CCZ4Node.h"

#include <cstdint>
#include <string>
#include <vector>

namespace mirel2d {

/// The framework's text label.
///
/// Without layout the text is one line whose baseline starts at the node's origin. With layout it is wrapped and
/// aligned in a box whose lower left corner is the origin. All colours are tinted by the node's colour and opacity.
class CCZ4Font : public CCZ4Node, public Z4FontRenderInterface, public CCZ4FontRender {
public:
    /// The glyph size that the font measures in. Text is drawn equally sharp with all of them.
    enum FontQuality : std::int32_t {
        kQualityDefault,
        kQuality16,
        kQuality24,
        kQuality32,
        kQuality64,
        kQuality128
    };
    enum TextAlignment : std::int32_t { kAlignLeft, kAlignCenter, kAlignRight, kAlignJustified };
    /// With none, the first baseline is at the bottom edge of the box.
    enum VertAlignment : std::int32_t { kVertNone = 0, kVertTop = 4, kVertCenter = 5, kVertBottom = 6 };

    struct Shadow {
        bool on = false;
        Color4B color{0, 0, 0, 255};
        Vec2 offset{0.03f, 0.02f}; ///< In font sizes, to the right and downwards.
        bool operator==(const Shadow&) const = default;
    };
    struct Outline {
        bool on = false;
        Color4B color{0, 0, 0, 255};
        float thickness = 0.05f; ///< In font sizes.
        int count = 4;           ///< Of samples; with none there is no outline.
        bool operator==(const Outline&) const = default;
    };
    /// One line of the text, for its underline.
    struct stMultiLine {
        float width;
        float y; ///< Of the bar, from the line's baseline.
    };

    /// Null when the font cannot be loaded.
    static CCZ4Font* fontWithFile(Utf8View file, float size, FontQuality quality = kQualityDefault);
    /// Fails too when the label has a font already.
    bool initWithFile(Utf8View file, float size, FontQuality quality = kQualityDefault);

    static void setDefaultFontQuality(FontQuality quality) { s_defaultFontQuality = quality; }
    static void setDefaultTextEncoding(bool isUTF8) { s_bDefaultTextEncodingIsUTF8 = isUTF8; }

    // Text

    virtual void setText(Utf8View text);
    /// Always UTF-8.
    virtual const std::string& getText() const { return m_text; }
    /// Sets the text, shortened and ended with `suffix` when it is wider than `width` as one line.
    virtual void setTextCanonical(Utf8View text, float width, Utf8View suffix);
    /// The whole text while a shortened one is shown, else empty.
    const std::string& getFullText() const { return m_fullText; }
    /// Whether `setText` is given UTF-8 or EUC-KR. Ignored without a font.
    void setTextEncoding(bool isUTF8);
    /// Whether there is a text and the font has all of its characters.
    bool isValidText() const;
    /// The number of characters; -1 without a font or a text.
    int getUnicodeCount() const;
    /// One record for each character, in glyph units, valid until the next `setText`; null without a font or a
    /// text.
    const Z4CharMetric* getSimpleMetric();

    // Size, colour and effects

    Z4Font* getZ4Font() const { return m_font.get(); }
    int getGlyphSize() const { return m_glyphSize; }
    /// Label units for one glyph unit: font size / glyph size.
    float getFontScale() const { return m_fontScale; }
    virtual void setFontSize(float size);
    virtual float getFontSize() const { return m_fontSize; }
    virtual void setTextColor(const Color4B& color) { restyle(m_textColor, color); }
    virtual Color4B getTextColor() const { return m_textColor; }
    /// A dimmed label draws its letters in a muted grey, whatever their colours, which it keeps for later.
    void setDimmed(bool dimmed) { restyle(m_dimmed, dimmed); }
    /// What letters of this colour are drawn in, before the tint.
    Color4B shownTextColor(const Color4B& color) const;
    void setOpacity(std::uint8_t opacity) override;
    void setColor(const Color3B& color) override;
    /// `color` tinted by the node's colour and opacity.
    Z4ColorB adjustDrawColor(const Color4B& color) const { return z4Modulate(getZ4Color(), color); }

    /// Shadow and outline exclude each other: switching one on switches the other off.
    void setShadow(const Color4B& color, const Vec2& offset);
    void enableShadow(bool enable);
    void setOutline(const Color4B& color, float thickness, int count);
    void enableOutline(bool enable);
    const Shadow& getShadow() const { return m_shadow; }
    const Outline& getOutline() const { return m_outline; }

    /// The bars are made when the label is next drawn, and again only after the next `setText`.
    void setUnderLine(const Color4B& color);
    void enableUnderline(bool enable) { m_underline = enable; }
    bool isUnderlineEnabled() const { return m_underline; }
    Color4B getUnderLineColor() const { return m_underlineColor; }
    void setUnderLineSize(int height) { m_underlineSize = height; }

    // Layout

    /// Switches layout on with a box of this size, which also becomes the content size.
    void setLayoutContent(const Size& size, TextAlignment horizontal, VertAlignment vertical,
                          float lineSpacing = 1);
    /// Switches layout on with a width only and no vertical alignment.
    void setLayoutWrapWidth(float width, TextAlignment horizontal, float lineSpacing = 1);
    void enableLayout(bool enable);
    bool isLayoutEnabled() const { return m_layout; }
    /// Whether text, size or box have changed since the text was last placed.
    bool isLayoutDirty() const { return m_layoutDirty; }
    void setVerticalAlignment(VertAlignment alignment);
    VertAlignment getVertAlignment() const { return m_vertAlignment; }
    void setTextAlignment(TextAlignment alignment) { restyle(m_textAlignment, alignment); }
    TextAlignment getLayoutAlignment() const { return m_textAlignment; }
    void setLineSpacing(float factor) { restyle(m_lineSpacing, factor); }
    float getLayoutLineSpacing() const { return m_lineSpacing; }
    void setLayoutWidth(float width) { restyle(m_layoutWidth, width); }
    float getLayoutWidth() const { return m_layoutWidth; }
    float getLayoutHeight() const { return m_layoutHeight; }
    void setUseWordBreak(bool use) { restyle(m_useWordBreak, use); }
    bool getUseWordBreak() const { return m_useWordBreak; }

    /// Where the first baseline starts. What is set lasts only while layout is on and the text stays as it is.
    void setOffset(float x, float y) { restyle(m_offset, Vec2{x, y}); }
    void getOffset(float* x, float* y) const;
    /// The size of the text, from x 0 to its right edge. The origin is where the vertical alignment puts the first
    /// baseline. Zero without a font or a text.
    virtual Rect getTextBounding();
    void adjustOffsetByVAlign();

    // Scale. While relative scaling is on, the node's scale is the one set and read here times the native scale.

    void setRelativeScale(bool on);
    void setNativeScale(const Vec2& scale);
    void setScaleX(float scale) override;
    void setScaleY(float scale) override;
    float getScaleX() const override;
    float getScaleY() const override;

    // Drawing

    void visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t flags) override;
    void draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) override;
    void onDraw(const Mat4& transform, std::uint32_t flags) override;
    bool OnUpdateZ4FontRender(Z4FontRenderI* sink) override;
    /// Makes the underline's bars, if it is on and they are not there.
    void drawUnderline();
    /// Measures the lines that `text` would be drawn in.
    const std::vector<stMultiLine>& multilineCalculate(Utf8View text);

    void Z4FontUniformTextColor(float r, float g, float b, float a) override {
        recorder().Z4FontRender_TextColor(r, g, b, a);
    }
    void Z4FontMultMatrix(const Mat4* matrix) override { recorder().Z4FontRender_MultMatrix(matrix); }
    void Z4FontScale(float x, float y, float z) override { recorder().Z4FontRender_Scale(x, y, z); }
    void Z4FontTranslate(float x, float y, float z) override { recorder().Z4FontRender_Translate(x, y, z); }
    void Z4FontPushTransform() override { recorder().Z4FontRender_Push(); }
    void Z4FontPopTransform() override { recorder().Z4FontRender_Pop(); }
    Z4GlyphRenderer& Z4FontGlyphRenderer() override { return recorder(); }

protected:
    static inline FontQuality s_defaultFontQuality = kQuality32;
    static inline bool s_bDefaultTextEncodingIsUTF8 = true;

    /// Stores a setting that shows in the picture.
    template <class T>
    void restyle(T& setting, const T& value) {
        if (setting == value)
            return;
        setting = value;
        setDirtyZ4FontRenderState();
    }
    void setLayoutDirty();
    /// Takes over font, text, colour, shadow, outline and box.
    void copyTextAndLook(const CCZ4Font& other);
    /// The first place after `start` at which a text may be cut.
    virtual size_t endOfNextLetter(const std::string& text, size_t start) const;
    /// The bar under a stretch of text whose baseline begins at `start`.
    Rect barUnder(Vec2 start, float width, int height) const;
    /// Makes the children that show a part of the text, before the visit: one that is added during it would show
    /// only from the next frame on.
    virtual void prepareChildren(const Mat4& parentTransform);
    /// One bar for each line of the text.
    virtual std::vector<CCZ4Underline::Bar> underlineBars();
    void removeUnderline();

    Z4Ptr<Z4Font> m_font;
    int m_glyphSize = 32;
    float m_fontSize = 32;
    float m_fontScale = 1;
    bool m_isUTF8 = s_bDefaultTextEncodingIsUTF8;
    std::string m_text;
    std::string m_fullText;
    Vec2 m_offset;
    Color4B m_textColor;
    bool m_dimmed = false;

    bool m_layoutDirty = false; ///< The offset has to be worked out again.
    bool m_layout = false;
    VertAlignment m_vertAlignment = kVertNone;
    TextAlignment m_textAlignment = kAlignLeft;
    float m_layoutWidth = 100;
    float m_layoutHeight = 100;
    float m_lineSpacing = 1;
    bool m_useWordBreak = true;

    Shadow m_shadow;
    Outline m_outline;

    bool m_underline = false;
    Color4B m_underlineColor{0, 0, 0, 255};
    int m_underlineSize = 2;
    RefPtr<CCZ4Underline> m_underlineNode;

private:
    bool hasText() const { return m_font && !m_text.empty(); }
    FTLayout::Text placeText(Utf8View text) const;
    void applyStyleToFont();
    Vec2 appliedNativeScale() const { return m_relativeScale ? m_nativeScale : Vec2{1, 1}; }
    void setScaling(bool relative, Vec2 native);

    std::vector<Z4CharMetric> m_metrics;
    std::vector<stMultiLine> m_lines;
    bool m_relativeScale = false;
    Vec2 m_nativeScale{1, 1};
};

} // namespace mirel2d
