#include "z4/font/Z4FontFace.h"

#include "mirel2d/base/Log.h"
#include "z4/file/Z4FileUtils.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H

#include <algorithm>
#include <map>

namespace {

/// Small text has its horizontal strokes fitted to the pixels; above this size the fitting no longer shows.
constexpr int kLargestHintedSize = 30 * Z4GlyphRaster::kSteps;
/// No sound glyph is larger than this many font sizes; a damaged one could ask for gigabytes.
constexpr int kLargestGlyph = 4;
constexpr float kUsualCapHeight = 0.72f;
/// Lines are never closer than this, whatever the file says.
constexpr float kLeastLineHeight = 1.25f;
constexpr int kDotsPerInch = 72; // makes a point a pixel

// Both live to the end of the process: labels held by other statics may outlive any static of this file.
FT_Library rasteriser() {
    static FT_Library library = [] {
        FT_Library started = nullptr;
        return FT_Init_FreeType(&started) == 0 ? started : nullptr;
    }();
    return library;
}

std::map<std::string, std::shared_ptr<Z4FontFace>>& cache() {
    static auto* faces = new std::map<std::string, std::shared_ptr<Z4FontFace>>;
    return *faces;
}

struct OwnedGlyph {
    FT_Glyph glyph = nullptr;
    ~OwnedGlyph() { FT_Done_Glyph(glyph); }
};

bool grow(FT_Glyph& glyph, int radius) {
    FT_Stroker stroker = nullptr;
    if (FT_Stroker_New(rasteriser(), &stroker) != 0)
        return false;
    FT_Stroker_Set(stroker, radius, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    const bool grown = FT_Glyph_StrokeBorder(&glyph, stroker, /*inside*/ false, /*destroy*/ true) == 0;
    FT_Stroker_Done(stroker);
    return grown;
}

bool hasSoundSize(const FT_Outline& outline, const Z4GlyphRaster& raster) {
    FT_BBox box;
    FT_Outline_Get_CBox(&outline, &box);
    const FT_Pos limit = kLargestGlyph * std::max(raster.width, raster.height);
    return box.xMax - box.xMin <= limit && box.yMax - box.yMin <= limit;
}

/// Whether a table that the file's directory lists reaches beyond its end. The rasteriser would take such a file
/// and draw nothing.
bool isCutShort(std::string_view file) {
    constexpr size_t kCountAt = 4, kDirectoryAt = 12, kEntrySize = 16, kOffsetAt = 8, kLengthAt = 12;
    const auto number = [&](size_t at, size_t bytes) {
        std::uint64_t value = 0;
        for (const char byte : file.substr(std::min(at, file.size()), bytes))
            value = value << 8 | static_cast<std::uint8_t>(byte);
        return value;
    };
    const bool hasDirectory = number(0, 4) == 0x00010000 || file.starts_with("true") || file.starts_with("OTTO");
    for (size_t table = 0; hasDirectory && table < number(kCountAt, 2); ++table) {
        const size_t entry = kDirectoryAt + table * kEntrySize;
        if (number(entry + kOffsetAt, 4) + number(entry + kLengthAt, 4) > file.size())
            return true;
    }
    return false;
}

Z4GlyphBitmap copyOf(const FT_BitmapGlyphRec& glyph) {
    Z4GlyphBitmap bitmap{
        glyph.left, glyph.top, static_cast<int>(glyph.bitmap.width), static_cast<int>(glyph.bitmap.rows), {}};
    bitmap.coverage.reserve(static_cast<size_t>(bitmap.width) * bitmap.height);
    for (int row = 0; row < bitmap.height; ++row) {
        const std::uint8_t* start = glyph.bitmap.buffer + row * glyph.bitmap.pitch;
        bitmap.coverage.insert(bitmap.coverage.end(), start, start + bitmap.width);
    }
    return bitmap;
}

} // namespace

bool Z4FontFace::startRasteriser() {
    return rasteriser() != nullptr;
}

std::shared_ptr<Z4FontFace> Z4FontFace::load(const std::string& file) {
    if (const auto found = cache().find(file); found != cache().end())
        return found->second;

    std::shared_ptr<Z4FontFace> face(new Z4FontFace);
    const std::string path = Z4FileUtils::FindFileBySearchPath(file);
    if (!face->open(path)) {
        mirel2d::log("Font \"%s\": %s", file.c_str(),
                     path.empty() ? "the file is missing" : "not a usable font file");
        return nullptr;
    }
    return cache()[file] = face;
}

void Z4FontFace::dropCache() {
    cache().clear();
}

Z4FontFace::~Z4FontFace() {
    if (m_face)
        FT_Done_Face(m_face);
}

bool Z4FontFace::open(const std::string& path) {
    // The rasteriser maps the file, so of its megabytes only the pages with glyphs in use take memory.
    if (path.empty() || FT_New_Face(rasteriser(), path.c_str(), 0, &m_face) != 0)
        return false;
    const FT_StreamRec& file = *m_face->stream;
    if (file.base && isCutShort({reinterpret_cast<const char*>(file.base), file.size}))
        return false;
    if (!FT_IS_SCALABLE(m_face) || m_face->units_per_EM == 0 || FT_Select_Charmap(m_face, FT_ENCODING_UNICODE) != 0)
        return false;

    static unsigned lastId = 0;
    m_id = ++lastId;
    m_lineHeight = std::max(kLeastLineHeight, static_cast<float>(m_face->height) / m_face->units_per_EM);
    const Glyph& capital = glyph(U'H');
    m_capHeight = capital.index != 0 && capital.box.upper.y > 0 ? capital.box.upper.y : kUsualCapHeight;
    return true;
}

const Z4FontFace::Glyph& Z4FontFace::glyph(char32_t character) {
    const auto [entry, isNew] = m_glyphs.try_emplace(character);
    Glyph& glyph = entry->second;
    if (!isNew)
        return glyph;

    glyph.index = FT_Get_Char_Index(m_face, character);
    if (FT_Load_Glyph(m_face, glyph.index, FT_LOAD_NO_SCALE) != 0)
        return glyph;
    const FT_Glyph_Metrics& metrics = m_face->glyph->metrics;
    const auto inSizes = [&](FT_Pos units) { return static_cast<float>(units) / m_face->units_per_EM; };
    glyph.advance = inSizes(metrics.horiAdvance);
    glyph.box.lower = {inSizes(metrics.horiBearingX), inSizes(metrics.horiBearingY - metrics.height)};
    glyph.box.upper = {inSizes(metrics.horiBearingX + metrics.width), inSizes(metrics.horiBearingY)};
    // Some files map whole ranges of characters to shapes that they leave blank.
    constexpr char32_t kFirstHangul = 0xAC00, kLastHangul = 0xD7A3;
    if (character >= kFirstHangul && character <= kLastHangul && metrics.width == 0)
        glyph.index = 0;
    return glyph;
}

Z4GlyphBitmap Z4FontFace::rasterise(unsigned index, const Z4GlyphRaster& raster) {
    const FT_Int32 hinting = raster.height <= kLargestHintedSize ? FT_LOAD_TARGET_LIGHT : FT_LOAD_NO_HINTING;
    if (FT_Set_Char_Size(m_face, raster.width, raster.height, kDotsPerInch, kDotsPerInch) != 0 ||
        FT_Load_Glyph(m_face, index, FT_LOAD_NO_BITMAP | hinting) != 0)
        return {};
    FT_GlyphSlot slot = m_face->glyph;
    if (slot->format != FT_GLYPH_FORMAT_OUTLINE || !hasSoundSize(slot->outline, raster))
        return {};
    FT_Outline_Translate(&slot->outline, raster.shift, 0);

    OwnedGlyph shape;
    if (FT_Get_Glyph(slot, &shape.glyph) != 0 || (raster.outline > 0 && !grow(shape.glyph, raster.outline)) ||
        FT_Glyph_To_Bitmap(&shape.glyph, FT_RENDER_MODE_NORMAL, nullptr, /*destroy*/ true) != 0)
        return {};
    return copyOf(*reinterpret_cast<FT_BitmapGlyph>(shape.glyph));
}
