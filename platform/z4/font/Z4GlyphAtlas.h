#pragma once

#include "mirel2d/base/Geometry.h"
#include "z4/font/Z4FontFace.h"
#include "z4/gl/Z4RectPacker.h"

#include <cstddef>
#include <memory>
#include <unordered_map>

namespace mirel2d {
class Texture;
}

/// The one texture that holds the glyphs of all fonts and sizes, so that any texts can share a draw call.
/// When it is full it starts again empty, and whoever keeps texture coordinates sees a new `generation`.
class Z4GlyphAtlas {
public:
    struct Entry {
        mirel2d::Rect pixels;  ///< Around the pen, y upwards. No width for a glyph that shows nothing.
        mirel2d::Rect texRect; ///< From the top left corner.
    };

    static Z4GlyphAtlas& instance();

    /// Rasterises the glyph when it is not there yet.
    Entry find(Z4FontFace& face, unsigned index, const Z4GlyphRaster& raster);
    /// Forgets all glyphs.
    void reset();

    const mirel2d::Texture* texture() const { return m_texture.get(); }
    unsigned generation() const { return m_generation; }

private:
    /// Enough for a desktop window. An atlas that has run full starts again at the largest.
    static constexpr int kFirstSide = 1024;
    static constexpr int kLargestSide = 2048;

    struct Key {
        unsigned face;
        unsigned index;
        Z4GlyphRaster raster;
        bool operator==(const Key&) const = default;
    };
    struct KeyHash {
        std::size_t operator()(const Key& key) const;
    };

    Z4GlyphAtlas();
    ~Z4GlyphAtlas();
    Entry store(const Z4GlyphBitmap& bitmap);

    std::unique_ptr<mirel2d::Texture> m_texture;
    std::unordered_map<Key, Entry, KeyHash> m_entries;
    int m_side = kFirstSide;
    Z4RectPacker m_room{m_side, m_side};
    unsigned m_generation = 1;
    bool m_holdsOldGlyphs = false;
};
