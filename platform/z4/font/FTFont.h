#pragma once

#include "z4/font/Z4FontFace.h"

#include <memory>
#include <optional>
#include <string_view>
#include <vector>

class Z4GlyphRenderer;

/// Box and advance of one character.
struct Z4CharMetric {
    float left;
    float bottom;
    float right;
    float top;
    float advance;
    float penX; ///< Where the character starts when the text is one line.
};

/// The glyph face of a `Z4Font`: measures and renders characters in glyph units (a font size is the glyph size),
/// y upwards from the baseline. A character that the file lacks is borrowed from the fallback fonts.
/// Control characters take no room and show nothing; a tab is a space.
class FTFont {
public:
    /// Asked late for a missing character: symbols and Arabic.
    static constexpr const char* kSubFontFile = "font/Fallback.ttf";

    FTFont(std::shared_ptr<Z4FontFace> face, int glyphSize);

    /// From one baseline to the next.
    float LineHeight() const;
    /// Top and bottom of a line of text. They lie evenly around the capitals, so that centred text looks centred,
    /// and do not depend on the letters, so that neighbouring labels share a baseline.
    float Ascender() const;
    float Descender() const;

    /// Whether this font's own file has the character.
    bool HasGlyph(char32_t character) const;
    float Advance(char32_t character);
    Z4FontBox BBox(char32_t character);

    /// Of each of the first `length` characters of a UTF-8 text, as one line; all of them when negative.
    std::vector<Z4CharMetric> Metrics(std::string_view text, int length = -1);

    /// Renders one character with the pen at `pen`. With `outline` above 0 its shape is that many glyph units
    /// fatter on every side: one such pass under the text is a smooth outline.
    void Render(char32_t character, mirel2d::Vec2 pen, float outline, Z4GlyphRenderer& renderer);

private:
    struct Found {
        Z4FontFace* face;
        const Z4FontFace::Glyph* glyph;
    };
    struct Fallback {
        const char* file;
        std::optional<std::shared_ptr<Z4FontFace>> face; ///< Loaded when first needed; null when that failed.
    };

    Found find(char32_t character);

    std::shared_ptr<Z4FontFace> m_face;
    std::vector<Fallback> m_fallbacks;
    float m_glyphSize;
};
