/*
 * Reads and writes PNG files through libpng's simplified interface and edits the pixels in memory.
 * Both ways of reading open the header on their own and meet in finishReading, which checks the
 * size and converts to RGBA. Failures are logged and come back as an empty optional or false.
 */
#include "mirel2d/render/Image.h"

#include "mirel2d/base/Log.h"

#include <png.h>

#include <algorithm>
#include <cstring>

namespace mirel2d {
namespace {

// libpng wants the version set and all else zero before it is given the structure.
png_image emptyHeader() {
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    return png;
}

// Freeing also works when reading never began, since the structure then holds no libpng state.
std::nullopt_t refuse(png_image& png, const std::string& name, const char* reason) {
    log("picture %s cannot be read: %s", name.c_str(), reason);
    png_image_free(&png);
    return std::nullopt;
}

std::optional<Image> finishReading(png_image& png, const std::string& name) {
    // The size is known from the header, so an oversized picture is refused before memory is taken
    // for its pixels.
    if (png.width > Image::kMaxSide || png.height > Image::kMaxSide)
        return refuse(png, name, "it is too large");
    // Set between the two steps of reading, this makes libpng convert whatever the file holds. The
    // row stride of 0 below means rows without gaps.
    png.format = PNG_FORMAT_RGBA;
    Image image(static_cast<int>(png.width), static_cast<int>(png.height));
    if (!png_image_finish_read(&png, nullptr, image.bytes().data(), 0, nullptr))
        return refuse(png, name, png.message);
    return image;
}

} // namespace

// Negative sides become 0, and the pixels start as transparent black.
Image::Image(int width, int height)
    : m_width(std::max(width, 0)), m_height(std::max(height, 0)),
      m_pixels(static_cast<size_t>(m_width) * m_height * kBytesPerPixel) {}

std::optional<Image> Image::load(const std::string& path) {
    png_image png = emptyHeader();
    if (!png_image_begin_read_from_file(&png, path.c_str()))
        return refuse(png, path, png.message);
    return finishReading(png, path);
}

std::optional<Image> Image::decode(std::span<const uint8_t> bytes, const std::string& name) {
    png_image png = emptyHeader();
    if (bytes.empty())
        return refuse(png, name, "it is empty");
    if (!png_image_begin_read_from_memory(&png, bytes.data(), bytes.size()))
        return refuse(png, name, png.message);
    return finishReading(png, name);
}

bool Image::save(const std::string& path) const {
    png_image png = emptyHeader();
    png.width = m_width;
    png.height = m_height;
    png.format = PNG_FORMAT_RGBA;
    // Asks libpng for speed rather than the smallest file.
    png.flags = PNG_IMAGE_FLAG_FAST;
    if (!empty() && png_image_write_to_file(&png, path.c_str(), 0, m_pixels.data(), 0, nullptr))
        return true;
    log("picture %s cannot be written: %s", path.c_str(), empty() ? "it is empty" : png.message);
    return false;
}

bool Image::contains(int x, int y) const {
    return x >= 0 && y >= 0 && x < m_width && y < m_height;
}

Color4B Image::pixel(int x, int y) const {
    if (!contains(x, y))
        return {0, 0, 0, 0};
    // Rows follow each other without gaps: at a width of 10, the pixel (3, 2) is number 23.
    // Widening y first keeps the product from overflowing an int.
    const uint8_t* p = &m_pixels[(static_cast<size_t>(y) * m_width + x) * kBytesPerPixel];
    return {p[0], p[1], p[2], p[3]};
}

void Image::setPixel(int x, int y, Color4B color) {
    if (!contains(x, y))
        return;
    uint8_t* p = &m_pixels[(static_cast<size_t>(y) * m_width + x) * kBytesPerPixel];
    p[0] = color.r;
    p[1] = color.g;
    p[2] = color.b;
    p[3] = color.a;
}

void Image::premultiplyAlpha() {
    for (size_t i = 0; i < m_pixels.size(); i += kBytesPerPixel) {
        uint8_t* p = &m_pixels[i];
        // Adding 127 rounds to the nearest value: 100 at alpha 129 gives 13027 / 255 = 51, where
        // plain division would give 50. A second call would darken the colours again.
        for (int channel = 0; channel < 3; ++channel)
            p[channel] = static_cast<uint8_t>((p[channel] * p[3] + 127) / 255);
    }
}

void Image::flipVertically() {
    const size_t rowSize = static_cast<size_t>(m_width) * kBytesPerPixel;
    std::vector<uint8_t> flipped(m_pixels.size());
    // With three rows of 8 bytes, the offsets 0, 8 and 16 go to 16, 8 and 0. A width of 0 leaves
    // no pixels, so the loop does not start with a step of 0.
    for (size_t offset = 0; offset < m_pixels.size(); offset += rowSize)
        std::memcpy(&flipped[m_pixels.size() - rowSize - offset], &m_pixels[offset], rowSize);
    m_pixels = std::move(flipped);
}

void Image::makeOpaque() {
    uint8_t* const end = m_pixels.data() + m_pixels.size();
    // The colours stay as they are, so premultiplied ones keep their darkening.
    for (uint8_t* p = m_pixels.data(); p != end; p += kBytesPerPixel)
        p[3] = 255;
}

} // namespace mirel2d
