#pragma once

#include "mirel2d/base/Geometry.h"
#include "z4/anim/paint/Z4PictureLayout.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace mirel2d {
class Texture;
}
struct Z4Shape;

/// The textures that hold the painted shapes of all animation files, so that any art can share a draw call.
/// It starts again empty when it is full, the screen's scale changes or the surface is lost; entries of an older
/// `generation` are void.
class Z4ArtAtlas {
public:
    struct Entry {
        const mirel2d::Texture* texture = nullptr;
        mirel2d::Vec2 corner; ///< The top left pixel.
        Z4PictureLayout layout;
    };

    static Z4ArtAtlas& instance();

    /// Paints the shape, `detail` times finer than the screen, unless one with the same key is there already.
    Entry find(const std::string& key, const Z4Shape& shape, int detail);
    /// Also notices a new scale of the screen, and a lost surface.
    unsigned generation();

    /// How many of a PNG's pixels are kept along each side, as a fraction.
    void setPngScale(float scale);
    /// Forgets all pictures and frees the textures.
    void reset();
    /// The same, but only when the pictures have outgrown one texture.
    void trim();

private:
    struct Page;

    Z4ArtAtlas();
    ~Z4ArtAtlas();
    Entry store(const Z4PictureLayout& layout, const std::vector<std::uint8_t>& pixels);
    bool mayGrow() const;
    void startAgain();

    std::vector<std::unique_ptr<Page>> m_pages;
    std::map<std::pair<std::string, int>, Entry> m_entries;
    unsigned m_generation = 1;
    std::uint64_t m_frameOfReset = 0;
    float m_scale = 1;
    float m_pngScale = 1;
};
