/*
 * Answers questions about a frame's pixels in world units. World points go through the fit to
 * pixels of the whole screen, with y downwards, and m_corner is then subtracted to reach the
 * image's own pixels; bounds goes the same way back. A region keeps the fit and moves only the
 * corner, so that regions of regions still take world coordinates. Colour questions compare pixel
 * by pixel through isNear.
 */
#include "tests/support/Picture.h"

#include <cmath>
#include <cstring>
#include <filesystem>
#include <ostream>

using namespace mirel2d;

namespace {

constexpr int kStep = Image::kBytesPerPixel;

Color4B colorAt(const uint8_t* bytes) {
    return {bytes[0], bytes[1], bytes[2], bytes[3]};
}

} // namespace

bool isNear(Color4B a, Color4B b, int tolerance) {
    // Alpha counts like the other components. With a tolerance of 3, components of 250 and 253
    // still match, and 250 and 254 do not.
    return std::abs(a.r - b.r) <= tolerance && std::abs(a.g - b.g) <= tolerance &&
           std::abs(a.b - b.b) <= tolerance && std::abs(a.a - b.a) <= tolerance;
}

Picture::Picture(Image image, const WorldFit& fit) : m_image(std::move(image)), m_fit(fit) {}

Color4B Picture::at(Vec2 point) const {
    const Vec2 pixel = m_fit.toDevice(point) - m_corner;
    // A point on the border of two pixels belongs to the one above and to the right of it.
    constexpr float kRounding = 0.001f;
    // Nudged to the right by 0.001, x = 10 falls into column 10; nudged upwards, y = 20 falls into
    // row 19. The nudge also absorbs tiny errors of the conversion, such as 9.9995 for 10.
    return m_image.pixel(static_cast<int>(std::floor(pixel.x + kRounding)),
                         static_cast<int>(std::floor(pixel.y - kRounding)));
}

Picture Picture::region(const Rect& rect) const {
    // The top left corner on the screen is the world's minimum x and maximum y, since y points
    // upwards there.
    const Vec2 from = m_fit.toDevice({rect.minX(), rect.maxY()}) - m_corner;
    const Vec2 to = m_fit.toDevice({rect.maxX(), rect.minY()}) - m_corner;
    const Rect wanted = Rect::fromEdges(std::round(from.x), std::round(from.y), std::round(to.x), std::round(to.y));
    // What reaches beyond the image is cut off, so the part may be smaller than the rectangle
    // asked for.
    const Rect cut = wanted.intersection(Rect(0, 0, m_image.width(), m_image.height()));

    Picture part(Image(static_cast<int>(cut.size.width), static_cast<int>(cut.size.height)), m_fit);
    // A cut at (40, 30) in a picture whose corner is (100, 50) begins at (140, 80) on the screen.
    part.m_corner = m_corner + cut.origin;
    const size_t rowSize = static_cast<size_t>(part.m_image.width()) * kStep;
    // Without the test of rowSize, a part with no width would index into an empty pixel buffer.
    for (int y = 0; y < part.m_image.height() && rowSize > 0; ++y) {
        // Counted in pixels: for a cut at (10, 5) in an image 100 wide, row 2 begins at (5 + 2) *
        // 100 + 10 = 710.
        const size_t first =
            (static_cast<size_t>(cut.minY()) + y) * m_image.width() + static_cast<size_t>(cut.minX());
        std::memcpy(&part.m_image.bytes()[y * rowSize], &m_image.bytes()[first * kStep], rowSize);
    }
    return part;
}

double Picture::shareOf(Color4B color, int tolerance) const {
    const uint8_t* bytes = m_image.bytes().data();
    const size_t count = m_image.bytes().size() / kStep;
    size_t alike = 0;
    for (size_t i = 0; i < count; ++i)
        alike += isNear(colorAt(bytes + i * kStep), color, tolerance);
    return count == 0 ? 0 : static_cast<double>(alike) / count;
}

Rect Picture::boundsOf(Color4B color, int tolerance) const {
    return bounds(color, tolerance, true);
}

Rect Picture::boundsOfAllBut(Color4B background, int tolerance) const {
    return bounds(background, tolerance, false);
}

Rect Picture::bounds(Color4B color, int tolerance, bool alike) const {
    const int width = m_image.width(), height = m_image.height();
    const uint8_t* bytes = m_image.bytes().data();
    int left = width, top = height, right = 0, bottom = 0;
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x, bytes += kStep) {
            if (isNear(colorAt(bytes), color, tolerance) != alike)
                continue;
            left = x < left ? x : left;
            top = y < top ? y : top;
            // Right and bottom lie one past the last match, so a single pixel at (3, 5) gives 3 to
            // 4 and 5 to 6.
            right = x < right ? right : x + 1;
            bottom = y + 1;
        }
    }
    // Any match would have made this at least 1.
    if (right == 0)
        return {};
    const Vec2 low = m_fit.toWorld(m_corner + Vec2{static_cast<float>(left), static_cast<float>(bottom)});
    const Vec2 high = m_fit.toWorld(m_corner + Vec2{static_cast<float>(right), static_cast<float>(top)});
    return Rect::fromEdges(low.x, low.y, high.x, high.y);
}

double Picture::differenceFrom(const Picture& other, int tolerance) const {
    // An empty picture differs wholly even from another empty one, so a missing image cannot pass
    // for a match. This also keeps the division below from dividing by zero.
    if (m_image.empty() || m_image.width() != other.m_image.width() || m_image.height() != other.m_image.height())
        return 1;
    const uint8_t* mine = m_image.bytes().data();
    const uint8_t* theirs = other.m_image.bytes().data();
    const size_t count = m_image.bytes().size() / kStep;
    // Equal bytes need no comparison by colour.
    if (std::memcmp(mine, theirs, count * kStep) == 0)
        return 0;
    size_t different = 0;
    for (size_t i = 0; i < count; ++i)
        different += !isNear(colorAt(mine + i * kStep), colorAt(theirs + i * kStep), tolerance);
    return static_cast<double>(different) / count;
}

const Picture& Picture::save(const std::string& name) const {
    std::filesystem::create_directories(ZURIV_SHOTS);
    m_image.save(ZURIV_SHOTS "/" + name + ".png");
    return *this;
}

void mirel2d::PrintTo(const Color4B& color, std::ostream* out) {
    *out << "rgba(" << +color.r << ", " << +color.g << ", " << +color.b << ", " << +color.a << ")";
}

void mirel2d::PrintTo(const Rect& rect, std::ostream* out) {
    *out << rect.size.width << " x " << rect.size.height << " at (" << rect.minX() << ", " << rect.minY() << ")";
}
