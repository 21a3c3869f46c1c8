#pragma once

#include "mirel2d/base/Geometry.h"

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

struct FT_FaceRec_;

/// A box by its lower left and upper right corner, y upwards.
struct Z4FontBox {
    mirel2d::Vec2 lower;
    mirel2d::Vec2 upper;
};

/// How one glyph is to be rasterised.
struct Z4GlyphRaster {
    static constexpr int kSteps = 64; ///< All lengths are in this many parts of a pixel.

    int width = 0;   ///< The font size across ...
    int height = 0;  ///< ... and upwards.
    int shift = 0;   ///< The pen stands this far right of a pixel's edge.
    int outline = 0; ///< The shape grows by this much on every side.

    bool operator==(const Z4GlyphRaster&) const = default;
};

/// Coverage of a glyph, top row first.
struct Z4GlyphBitmap {
    int left = 0; ///< From the pen to the first column.
    int top = 0;  ///< From the baseline up to the top edge.
    int width = 0;
    int height = 0;
    std::vector<std::uint8_t> coverage;
};

/// One font file: the shapes of its characters, measured in font sizes. Loaded once and shared by all sizes.
class Z4FontFace {
public:
    struct Glyph {
        unsigned index = 0; ///< 0: the file lacks the character, and this is its box for missing ones.
        float advance = 0;
        Z4FontBox box;
    };

    /// False when the rasteriser cannot start.
    static bool startRasteriser();
    /// Null, with a log line, when the file is missing or not an outline font.
    static std::shared_ptr<Z4FontFace> load(const std::string& file);
    /// Files stay open after their last user, so that the next screen need not read them again, until this.
    static void dropCache();

    ~Z4FontFace();

    /// Never the same for two faces.
    unsigned id() const { return m_id; }
    float lineHeight() const { return m_lineHeight; }
    /// Height of the capital letters.
    float capHeight() const { return m_capHeight; }
    const Glyph& glyph(char32_t character);
    /// Empty for a blank or a damaged glyph.
    Z4GlyphBitmap rasterise(unsigned index, const Z4GlyphRaster& raster);

private:
    Z4FontFace() = default;
    bool open(const std::string& path);

    FT_FaceRec_* m_face = nullptr;
    unsigned m_id = 0;
    float m_lineHeight = 0;
    float m_capHeight = 0;
    std::unordered_map<char32_t, Glyph> m_glyphs;
};
