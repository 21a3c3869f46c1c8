/*
 * Looks glyphs up by face, index and raster settings, and on a miss rasterises, packs and writes
 * them into a single coverage texture. The map, the packer and the texture have to agree, so they
 * are emptied together. The texture itself is made and cleared only by the next store.
 */
#include "z4/font/Z4GlyphAtlas.h"

#include "mirel2d/render/Texture.h"

#include <utility>

using mirel2d::Rect;
using mirel2d::Texture;

namespace {

/// Clear pixels around each glyph, so that a stretched one fades out and shows nothing of its neighbours.
constexpr int kBorder = 1;

} // namespace

std::size_t Z4GlyphAtlas::KeyHash::operator()(const Key& key) const {
    std::size_t hash = key.face * std::size_t{65599} + key.index;
    for (const int part : {key.raster.width, key.raster.height, key.raster.shift, key.raster.outline})
        hash = hash * 1000003 + static_cast<std::size_t>(part);
    return hash;
}

Z4GlyphAtlas::Z4GlyphAtlas() = default;
Z4GlyphAtlas::~Z4GlyphAtlas() = default;

Z4GlyphAtlas& Z4GlyphAtlas::instance() {
    // Never destroyed: at the end of the process the quad batch that a texture talks to may be gone.
    static auto* atlas = new Z4GlyphAtlas;
    return *atlas;
}

Z4GlyphAtlas::Entry Z4GlyphAtlas::find(Z4FontFace& face, unsigned index, const Z4GlyphRaster& raster) {
    const Key key{face.id(), index, raster};
    if (const auto found = m_entries.find(key); found != m_entries.end())
        return found->second;
    // Stored before it is entered, because store may empty m_entries on its way. A glyph that
    // shows nothing is entered too, which saves rasterising it again.
    const Entry entry = store(face.rasterise(index, raster));
    m_entries.emplace(key, entry);
    return entry;
}

void Z4GlyphAtlas::reset() {
    m_entries.clear();
    m_room = {m_side, m_side};
    m_holdsOldGlyphs = m_texture != nullptr;
    ++m_generation;
}

Z4GlyphAtlas::Entry Z4GlyphAtlas::store(const Z4GlyphBitmap& bitmap) {
    const int width = bitmap.width + 2 * kBorder;
    const int height = bitmap.height + 2 * kBorder;
    if (bitmap.coverage.empty() || width > kLargestSide || height > kLargestSide)
        return {};

    auto place = m_room.reserve(width, height);
    if (!place) {
        // The first overflow goes from 1024 to 2048, later ones start again at 2048. The second
        // reserve finds room, as the packer is empty and both sides were checked against 2048.
        m_side = kLargestSide;
        reset();
        place = m_room.reserve(width, height);
    }
    if (!m_texture || m_texture->width() != m_side)
        m_texture = std::make_unique<Texture>(Texture::Format::Coverage, m_side, m_side);
    if (std::exchange(m_holdsOldGlyphs, false))
        m_texture->clear();
    m_texture->write(place->x + kBorder, place->y + kBorder, bitmap.width, bitmap.height, bitmap.coverage.data());

    const auto rect = [&](int x, int y, float unit) {
        return Rect(static_cast<float>(x) * unit, static_cast<float>(y) * unit, static_cast<float>(width) * unit,
                    static_cast<float>(height) * unit);
    };
    // A bitmap 10 wide and 12 high with left 1 and top 9 gives a rectangle of 12 by 14 from (0,
    // -4), which reaches up to 10.
    return {rect(bitmap.left - kBorder, bitmap.top + kBorder - height, 1), rect(place->x, place->y, 1.0f / m_side)};
}
