/*
 * Wraps a Cairo image surface for painting, and converts between Cairo's memory layout and tightly
 * packed texture pixels. Cairo may pad its rows, so pixels are reached through row and its stride.
 * Code that touches the memory directly flushes the surface before reading what was drawn and
 * marks it dirty after writing, as Cairo requires.
 */
#include "z4/anim/paint/Z4Canvas.h"

#include <bit>
#include <cmath>
#include <cstring>
#include <utility>

namespace {

constexpr int kColorBytes = 4;

/// Between Cairo's B, G, R, A and a texture's R, G, B, A, either way.
void swapRedAndBlue(std::uint8_t* pixels, int count) {
    static_assert(std::endian::native == std::endian::little);
    for (std::uint8_t* pixel = pixels; pixel != pixels + count * kColorBytes; pixel += kColorBytes)
        std::swap(pixel[0], pixel[2]);
}

/// Replaces each of `count` bytes, `step` apart, by the mean of those within `radius` of it.
void average(std::uint8_t* line, int count, int step, int radius) {
    std::vector<int> storage(count + 1);
    // Entry i holds the sum of the first i bytes, so the sum of any stretch is one subtraction,
    // and the line can be overwritten in place.
    int* sums = storage.data();
    for (int i = 0; i < count; ++i)
        sums[i + 1] = sums[i] + line[i * step];
    for (int i = 0; i < count; ++i) {
        // The stretch is clipped at both ends but the divisor stays whole, so what lies outside
        // counts as transparent. With radius 1, the bytes 0, 255, 0 all become (255 + 1) / 3 = 85.
        const int sum = sums[i + radius < count ? i + radius + 1 : count] - sums[i > radius ? i - radius : 0];
        line[i * step] = static_cast<std::uint8_t>((sum + radius) / (2 * radius + 1));
    }
}

} // namespace

// The context is made from the surface, so m_surface must stay declared before m_context.
Z4Canvas::Z4Canvas(Format format, int width, int height)
    : m_width(width), m_height(height),
      m_surface(cairo_image_surface_create(static_cast<cairo_format_t>(format), width, height)),
      m_context(cairo_create(m_surface)) {}

Z4Canvas::Z4Canvas(Format format, int width, int height, const std::uint8_t* pixels)
    : Z4Canvas(format, width, height) {
    const size_t rowBytes = format == kColor ? width * kColorBytes : width;
    for (int y = 0; y < height; ++y) {
        std::memcpy(row(y), pixels + y * rowBytes, rowBytes);
        if (format == kColor)
            swapRedAndBlue(row(y), width);
    }
    cairo_surface_mark_dirty(m_surface);
}

Z4Canvas::~Z4Canvas() {
    // The context holds a reference of its own to the surface, so both have to be released.
    cairo_destroy(m_context);
    cairo_surface_destroy(m_surface);
}

std::uint8_t* Z4Canvas::row(int y) const {
    return cairo_image_surface_get_data(m_surface) + y * cairo_image_surface_get_stride(m_surface);
}

void Z4Canvas::setColor(Z4ColorB color) {
    const auto [red, green, blue, alpha] = mirel2d::Color4F::from(color);
    cairo_set_source_rgba(m_context, red, green, blue, alpha);
}

void Z4Canvas::blur(float deviation) {
    // A pass of radius r adds r (r + 1) / 3 to the variance; three of them are round enough.
    cairo_surface_flush(m_surface);
    float variance = deviation * deviation;
    for (int passesLeft = 3; passesLeft > 0; --passesLeft) {
        const float share = variance / static_cast<float>(passesLeft);
        // Solves r (r + 1) / 3 = share for r and rounds it. What a pass adds is then taken off, so
        // later passes make up for the rounding: a deviation of 2 gives the radii 2, 1 and 2.
        const int radius = static_cast<int>(std::lround(std::sqrt(3 * share + 0.25f) - 0.5f));
        variance = std::max(variance - static_cast<float>(radius * (radius + 1)) / 3, 0.f);
        for (int y = 0; radius > 0 && y < m_height; ++y)
            average(row(y), m_width, 1, radius);
        // Columns are averaged after the rows, with the stride as the step from one pixel to the
        // one below.
        for (int x = 0; radius > 0 && x < m_width; ++x)
            average(row(0) + x, m_height, cairo_image_surface_get_stride(m_surface), radius);
    }
    cairo_surface_mark_dirty(m_surface);
}

std::vector<std::uint8_t> Z4Canvas::pixels() const {
    cairo_surface_flush(m_surface);
    const size_t rowBytes = m_width * kColorBytes;
    std::vector<std::uint8_t> result(rowBytes * m_height);
    // Four bytes are copied for each pixel, so an alpha canvas must not come here.
    for (int y = 0; y < m_height; ++y)
        std::memcpy(&result[y * rowBytes], row(y), rowBytes);
    swapRedAndBlue(result.data(), m_width * m_height);
    return result;
}
