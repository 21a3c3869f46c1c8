#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace mirel2d {

class Image;

/// Pixels to draw with. Texture coordinate (0, 0) is the top left corner, (1, 1) the bottom right.
///
/// A texture keeps the blocks that are written to it, and hands them to GL when it is drawn. So it can be made and
/// filled before there is a view, and it survives a lost surface without anybody's help. Only the content of a
/// `Format::Target` or `Format::Cache` texture is gone then, which `isLost` reports.
class Texture {
public:
    enum class Format {
        Color,    ///< bytes R, G, B, A with premultiplied alpha
        Coverage, ///< one byte: how much of the pixel a glyph covers
        Target,   ///< like Color, but painted by GL and with the bottom row first; see RenderTexture
        Cache,    ///< like Color, for what can be painted again: its blocks are kept only until GL has them
    };

    /// A transparent texture; what a target shows at first is undefined.
    Texture(Format format, int width, int height);
    explicit Texture(Image image);
    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    /// How many textures exist.
    static int livingCount();

    Format format() const { return m_format; }
    int width() const { return m_width; }
    int height() const { return m_height; }

    /// Copies a block of pixels in the texture's format, row after row, to (x, y). False when it does not fit.
    /// Meant for filling free room of an atlas at any time, also in the middle of a frame: it does not flush the
    /// batch, so quads that wait there will show the new pixels.
    bool write(int x, int y, int width, int height, const uint8_t* pixels);
    /// Empties the texture again, after drawing the quads that wait for the old pixels.
    void clear();

    /// Smooth sampling (the default), or nearest-pixel sampling.
    void setAntiAliased(bool smooth);

    /// True for a target or a cache whose content went with the surface.
    bool isLost() const;

    /// Binds the texture, brought up to date, for raw GL drawing. Quads for the batch need no binding.
    void bind(int unit = 0) const;
    /// The GL name in the current context; 0 without a context.
    unsigned name() const;

private:
    struct Block {
        int x, y, width, height;
        std::vector<uint8_t> pixels;
    };

    int bytesPerPixel() const;
    void createInContext() const;
    void wipe() const;
    void uploadBlocks() const;
    void upload(int x, int y, int width, int height, const uint8_t* pixels) const;

    Format m_format;
    int m_width;
    int m_height;
    mutable std::vector<Block> m_blocks;
    bool m_smooth = true;

    // The copy in GL is a cache of the above.
    mutable unsigned m_name = 0;
    mutable unsigned m_context = 0;
    mutable std::size_t m_uploadedBlocks = 0;
    mutable bool m_needsWiping = false; ///< it holds old or undefined pixels
    mutable bool m_filterChanged = true;
};

} // namespace mirel2d
