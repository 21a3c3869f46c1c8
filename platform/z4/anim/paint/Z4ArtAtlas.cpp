#include "z4/anim/paint/Z4ArtAtlas.h"

#include "mirel2d/base/Director.h"
#include "mirel2d/render/Renderer.h"
#include "mirel2d/render/Texture.h"
#include "z4/anim/paint/Z4ShapePainter.h"
#include "z4/gl/Z4RectPacker.h"

#include <algorithm>
#include <cmath>

using mirel2d::Texture;

namespace {

constexpr int kSide = 2048;
constexpr size_t kMostPages = 4;
/// Up to this many pixels a unit, half a page holds the art of several screens.
constexpr float kLargestSmallScale = 1.25f;
/// What is painted this soon after a fresh start is all on the screen together.
constexpr std::uint64_t kRefillFrames = 30;

std::uint64_t currentFrame() {
    return mirel2d::Director::getInstance()->getTotalFrames();
}

} // namespace

struct Z4ArtAtlas::Page {
    explicit Page(int height) : texture(Texture::Format::Cache, kSide, height), room(kSide, height) {}

    Texture texture;
    Z4RectPacker room;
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
    if (std::ranges::any_of(m_pages, [](const auto& page) { return page->texture.isLost(); }))
        reset();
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
        if (pageNo == m_pages.size() && !mayGrow()) {
            startAgain();
            pageNo = 0;
        }
        if (pageNo == m_pages.size()) {
            const bool halfWillDo = m_scale <= kLargestSmallScale && height < kSide / 2 && pageNo + 1 < kMostPages;
            m_pages.push_back(std::make_unique<Page>(halfWillDo ? kSide / 2 : kSide));
        }
        Page& page = *m_pages[pageNo];
        // A clear pixel between neighbours keeps them out of each other's edges.
        if (const auto place = page.room.reserve(width + 1, height + 1)) {
            page.texture.write(place->x, place->y, width, height, pixels.data());
            return {&page.texture, {static_cast<float>(place->x), static_cast<float>(place->y)}, layout};
        }
    }
}

/// Most of a full atlas is the art of screens that have gone, and painting anew is cheaper than keeping that.
bool Z4ArtAtlas::mayGrow() const {
    const size_t usualPages = m_scale <= kLargestSmallScale ? 1 : static_cast<size_t>(std::ceil(m_scale));
    const bool isRefilling = currentFrame() - m_frameOfReset < kRefillFrames;
    return m_pages.size() < (isRefilling ? kMostPages : std::min(usualPages, kMostPages));
}

/// In the same textures: GL holds on to old ones until the frame is over, and would have both.
void Z4ArtAtlas::startAgain() {
    auto pages = std::move(m_pages);
    reset();
    m_pages = std::move(pages);
    for (const auto& page : m_pages) {
        page->texture.clear();
        page->room = {kSide, page->texture.height()};
    }
}

void Z4ArtAtlas::setPngScale(float scale) {
    if (std::exchange(m_pngScale, scale) != scale)
        reset();
}

void Z4ArtAtlas::reset() {
    m_entries.clear();
    m_pages.clear();
    m_frameOfReset = currentFrame();
    ++m_generation;
}

void Z4ArtAtlas::trim() {
    if (m_pages.size() > 1)
        reset();
}
