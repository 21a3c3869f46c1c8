#include "z4/font/FTFont.h"

#include "z4/font/Z4FontRenderI.h"
#include "z4/font/Z4GlyphAtlas.h"
#include "z4/text/Z4StringConvert.h"

#include <algorithm>
#include <cmath>
#include <utility>

using mirel2d::Rect;
using mirel2d::Vec2;

namespace {

/// Has every Hangul syllable, which the display fonts do not.
constexpr const char* kHangulFontFile = "font/NanumGothic.ttf";
/// Has the characters of Chinese and Japanese, in one weight only.
constexpr const char* kIdeographFontFile = "font/Ideographs.ttf";
/// Has the letters of Thai, Hindi and many others, with which players may write their names.
constexpr const char* kOtherLettersFontFile = "font/OtherLetters.ttf";
/// Half the height of a line of text, in font sizes: room for descenders and for Hangul.
constexpr float kHalfLineBox = 0.55f;
/// Font sizes in pixels. Outside this range a glyph is rasterised at the nearer end and stretched.
constexpr float kSmallestRaster = 2;
constexpr float kLargestRaster = 256;
/// Up to this size in pixels a glyph is kept in several positions within a pixel, or the gaps would look uneven.
constexpr float kLargestShiftedSize = 32;
constexpr float kShifts = 3;

bool isInvisible(char32_t c) {
    const bool control = (c < U' ' && c != U'\t') || (c >= 0x7F && c < 0xA0);
    const bool zeroWidth = (c >= 0x200B && c <= 0x200F) || (c >= 0xFE00 && c <= 0xFE0F) || c == 0xFEFF;
    const bool direction = c == 0x061C || (c >= 0x2028 && c <= 0x202E) || (c >= 0x2060 && c <= 0x206F);
    return control || zeroWidth || direction;
}

bool isIdeographOrKana(char32_t c) {
    return (c >= 0x3040 && c <= 0x30FF) || (c >= 0x3400 && c <= 0x9FFF) || (c >= 0xF900 && c <= 0xFAFF);
}

/// A fallback that is asked before the font itself; null for most characters.
const char* betterFontFor(char32_t character) {
    // The Hangul fonts hang their full stop below the line, where it reads as a comma, and centre their ellipsis.
    if (character == U'.' || character == U'…')
        return FTFont::kSubFontFile;
    // They have some of these. A word that is half theirs would have two sizes and weights.
    return isIdeographOrKana(character) ? kIdeographFontFile : nullptr;
}

/// By how much an ideograph has to grow on every side to look as heavy as the letters beside it, in font sizes.
float missingWeight(Z4FontFace& letters, Z4FontFace& ideographs) {
    const auto strokeWidth = [](Z4FontFace& face, char32_t stroke) {
        const Z4FontBox& box = face.glyph(stroke).box;
        return box.upper.x - box.lower.x;
    };
    return std::max((strokeWidth(letters, U'l') - strokeWidth(ideographs, U'丨')) / 2, 0.f);
}

/// To a quarter of a pixel, so that nearly equal sizes share their glyphs.
int inRasterSteps(float pixels) {
    return static_cast<int>(std::lround(pixels * 4)) * (Z4GlyphRaster::kSteps / 4);
}

/// Rounds halves the same way on both sides of 0.
float nearest(float value) {
    return std::floor(value + 0.5f);
}

void emitQuad(Z4GlyphRenderer& renderer, Vec2 low, Vec2 high, const Rect& tex) {
    renderer.FTGlyphRender_BindTexture(Z4GlyphAtlas::instance().texture());
    renderer.FTGlyphRender_Begin();
    renderer.FTGlyphRender_Vertex3fTexCoord2f(low.x, high.y, 0, tex.minX(), tex.minY());
    renderer.FTGlyphRender_Vertex3fTexCoord2f(low.x, low.y, 0, tex.minX(), tex.maxY());
    renderer.FTGlyphRender_Vertex3fTexCoord2f(high.x, low.y, 0, tex.maxX(), tex.maxY());
    renderer.FTGlyphRender_Vertex3fTexCoord2f(high.x, high.y, 0, tex.maxX(), tex.minY());
    renderer.FTGlyphRender_End();
}

std::u32string firstCharacters(std::string_view text, int length) {
    std::u32string characters = Z4StringConvert::Utf8ToUtf32(text);
    if (length >= 0 && characters.size() > static_cast<size_t>(length))
        characters.resize(static_cast<size_t>(length));
    return characters;
}

} // namespace

FTFont::FTFont(std::shared_ptr<Z4FontFace> face, int glyphSize)
    : m_face(std::move(face)), m_fallbacks{{kHangulFontFile, {}},
                                           {kIdeographFontFile, {}},
                                           {kSubFontFile, {}},
                                           {kOtherLettersFontFile, {}}},
      m_glyphSize(static_cast<float>(glyphSize)) {}

float FTFont::LineHeight() const {
    return m_face->lineHeight() * m_glyphSize;
}

float FTFont::Ascender() const {
    return (m_face->capHeight() / 2 + kHalfLineBox) * m_glyphSize;
}

float FTFont::Descender() const {
    return (m_face->capHeight() / 2 - kHalfLineBox) * m_glyphSize;
}

bool FTFont::HasGlyph(char32_t character) const {
    return isInvisible(character) || character == U'\t' || m_face->glyph(character).index != 0;
}

FTFont::Found FTFont::find(char32_t character) {
    static const Z4FontFace::Glyph nothing;
    if (isInvisible(character))
        return {m_face.get(), &nothing};
    const Z4FontFace::Glyph& own = m_face->glyph(character == U'\t' ? U' ' : character);
    const char* better = betterFontFor(character);
    if (own.index != 0 && !better)
        return {m_face.get(), &own};
    for (Fallback& fallback : m_fallbacks) {
        if (better && fallback.file != better)
            continue;
        if (!fallback.face)
            fallback.face = Z4FontFace::load(fallback.file);
        Z4FontFace* face = fallback.face->get();
        if (face && face->glyph(character).index != 0)
            return {face, &face->glyph(character)};
    }
    return {m_face.get(), &own};
}

float FTFont::Advance(char32_t character) {
    return find(character).glyph->advance * m_glyphSize;
}

Z4FontBox FTFont::BBox(char32_t character) {
    const Z4FontBox& box = find(character).glyph->box;
    return {box.lower * m_glyphSize, box.upper * m_glyphSize};
}

std::vector<Z4CharMetric> FTFont::Metrics(std::string_view text, int length) {
    std::vector<Z4CharMetric> metrics;
    float pen = 0;
    for (const char32_t character : firstCharacters(text, length)) {
        const Z4FontBox box = BBox(character);
        metrics.push_back({box.lower.x, box.lower.y, box.upper.x, box.upper.y, Advance(character), pen});
        pen += metrics.back().advance;
    }
    return metrics;
}

void FTFont::Render(char32_t character, Vec2 pen, float outline, Z4GlyphRenderer& renderer) {
    const Found found = find(character);
    const Z4PixelGrid grid = renderer.FTGlyphRender_PixelGrid();
    const Vec2 onScreen = grid.scale * m_glyphSize;
    const bool visible =
        onScreen.x > 0 && onScreen.y > 0 && std::isfinite(onScreen.x + onScreen.y + pen.x + pen.y + grid.origin.x);
    if (!visible || found.glyph->box.upper.x <= found.glyph->box.lower.x)
        return;

    const Vec2 size{std::clamp(onScreen.x, kSmallestRaster, kLargestRaster),
                    std::clamp(onScreen.y, kSmallestRaster, kLargestRaster)};
    const Vec2 texel{m_glyphSize / size.x, m_glyphSize / size.y}; // in glyph units
    Z4GlyphRaster raster{inRasterSteps(size.x), inRasterSteps(size.y)};
    if (outline > 0)
        raster.outline = std::max(inRasterSteps(std::min(outline, m_glyphSize) / texel.y), inRasterSteps(0.5f));

    if (isIdeographOrKana(character) && found.face != m_face.get())
        raster.outline += inRasterSteps(missingWeight(*m_face, *found.face) * size.y);

    if (grid.upright && size == onScreen) {
        // The pen goes to a pixel's corner; what it misses across is made up in the bitmap.
        const float shifts = size.x <= kLargestShiftedSize ? kShifts : 1;
        const float steps = nearest((grid.origin.x + pen.x * grid.scale.x) * shifts);
        const float column = std::floor(steps / shifts);
        const float row = nearest(grid.origin.y + pen.y * grid.scale.y);
        raster.shift =
            static_cast<int>(nearest(std::clamp(steps / shifts - column, 0.0f, 1.0f) * Z4GlyphRaster::kSteps));
        pen = {(column - grid.origin.x) * texel.x, (row - grid.origin.y) * texel.y};
    }

    const Z4GlyphAtlas::Entry entry = Z4GlyphAtlas::instance().find(*found.face, found.glyph->index, raster);
    const Rect& pixels = entry.pixels;
    if (pixels.size.width > 0)
        emitQuad(renderer, pen + Vec2{pixels.minX() * texel.x, pixels.minY() * texel.y},
                 pen + Vec2{pixels.maxX() * texel.x, pixels.maxY() * texel.y}, entry.texRect);
}
