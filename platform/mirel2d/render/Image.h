#pragma once

#include "mirel2d/base/Color.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace mirel2d {

/// A picture in memory: four bytes R, G, B, A for each pixel, straight alpha, the top row first.
class Image {
public:
    /// Files that claim a longer side are refused.
    static constexpr int kMaxSide = 8192;
    static constexpr int kBytesPerPixel = 4;

    Image() = default;
    /// A transparent picture.
    Image(int width, int height);

    /// Reads a PNG file by its full path. A missing or broken file gives nothing and one log line.
    static std::optional<Image> load(const std::string& path);
    /// The same for bytes already read; `name` is what the log line calls them.
    static std::optional<Image> decode(std::span<const uint8_t> png, const std::string& name);
    /// Writes a PNG file. A failure gives false and one log line.
    bool save(const std::string& path) const;

    int width() const { return m_width; }
    int height() const { return m_height; }
    bool empty() const { return m_pixels.empty(); }
    std::span<uint8_t> bytes() { return m_pixels; }
    std::span<const uint8_t> bytes() const { return m_pixels; }

    /// (0, 0) is the top left pixel. Outside the picture everything is transparent and nothing can be set.
    Color4B pixel(int x, int y) const;
    void setPixel(int x, int y, Color4B color);

    /// Multiplies every colour by its alpha, which is how textures hold them.
    void premultiplyAlpha();
    void flipVertically();
    void makeOpaque();

private:
    bool contains(int x, int y) const;

    int m_width = 0;
    int m_height = 0;
    std::vector<uint8_t> m_pixels;
};

} // namespace mirel2d
