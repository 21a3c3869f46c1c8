#include "z4/anim/paint/Z4ArtAtlas.h"

#include "mirel2d/render/Image.h"
#include "mirel2d/render/Renderer.h"
#include "mirel2d/render/Texture.h"
#include "z4/anim/paint/Z4ShapePainter.h"
#include "z4/gl/Z4ShelfPacker.h"

using mirel2d::Texture;

namespace {

constexpr size_t kMostPages = 4;

} // namespace

struct Z4ArtAtlas::Page {
    Texture texture{Texture::Format::Color, kSide, kSide};
    Z4ShelfPacker room{kSide};
};

Z4ArtAtlas::Z4ArtAtlas() = default;
Z4ArtAtlas::~Z4ArtAtlas() = default;

Z4ArtAtlas& Z4ArtAtlas::instance() {
    // Never destroyed: files held by other statics may outlive any static of this file.
    static auto* atlas = new Z4ArtAtlas;
    return *atlas;
}

unsigned Z4ArtAtlas::generation() {
    const float scale = mirel2d::Renderer::instance().getPixelScale();
    if (scale > 0 && scale != m_scale) {
        m_scale = scale;
        reset();
    }
    return m_generation;
}

Z4ArtAtlas::Entry Z4ArtAtlas::find(const std::string& key, const Z4Shape& shape, int detail) {
    generation();
    if (const auto found = m_entries.find({key, detail}); found != m_entries.end())
        return found->second;
    const auto layout = Z4PictureLayout::of(shape, m_scale * static_cast<float>(detail), m_pngScale);
    const Entry entry = store(layout, z4PaintShape(shape, layout));
    m_entries[{key, detail}] = entry;
    return entry;
}

Z4ArtAtlas::Entry Z4ArtAtlas::store(const Z4PictureLayout& layout, const std::vector<std::uint8_t>& pixels) {
    static_assert(Z4PictureLayout::kLongestSide < kSide, "an empty page must take any picture");
    const int width = layout.x.total();
    const int height = layout.y.total();
    for (size_t pageNo = 0;; ++pageNo) {
        if (pageNo == kMostPages) {
            reset();
            pageNo = 0;
        }
        if (pageNo == m_pages.size())
            m_pages.push_back(std::make_unique<Page>());
        Page& page = *m_pages[pageNo];
        // A clear pixel between neighbours keeps them out of each other's edges.
        if (const auto place = page.room.reserve(width + 1, height + 1)) {
            page.texture.write(place->x, place->y, width, height, pixels.data(),
                               width * mirel2d::Image::kBytesPerPixel);
            return {&page.texture, {static_cast<float>(place->x), static_cast<float>(place->y)}, layout};
        }
    }
}

void Z4ArtAtlas::setPngScale(float scale) {
    if (std::exchange(m_pngScale, scale) != scale)
        reset();
}

void Z4ArtAtlas::reset() {
    m_entries.clear();
    m_pages.clear();
    ++m_generation;
}

void Z4ArtAtlas::trim() {
    if (m_pages.size() > 1)
        reset();
}
