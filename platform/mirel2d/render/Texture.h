#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace mirel2d {

class Image;

/// Pixels to draw with. Texture coordinate (0, 0) is the top left corner, (1, 1) the bottom right.
///
/// A texture keeps its pixels in memory and hands them to GL when it is drawn. So it can be made and filled
/// before there is a view, and it survives a lost surface without anybody's help. Only the content of a
/// `Format::Target` or `Format::Cache` texture is gone then, which `isLost` reports.
class Texture {
public:
    enum class Format {
        Color,    ///< bytes R, G, B, A with premultiplied alpha
        Coverage, ///< one byte: how much of the pixel a glyph covers
        Target,   ///< like Color, but painted by GL and with the bottom row first; see RenderTexture
        Cache,    ///< like Color, for what can be painted again: its pixels are kept only until GL has them
    };

    /// An empty texture. Rows cost memory and time only from when they are written, so that a large atlas starts
    /// cheaply: it is transparent down to one row below the lowest block, and nothing under that may be drawn.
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

    /// Copies a block of pixels in the texture's format to (x, y); `stride` is the bytes from one of its rows to
    /// the next. False when it does not fit. Meant for filling free room of an atlas at any time, also in the
    /// middle of a frame: it does not flush the batch, so quads that wait there will show the new pixels.
    bool write(int x, int y, int width, int height, const uint8_t* pixels, int stride);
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

    bool keepsPixels() const { return m_format == Format::Color || m_format == Format::Coverage; }
    int bytesPerPixel() const;
    std::size_t bytesPerRow() const;
    int heldRows() const;
    void holdRows(int rows);
    void markChanged(int top, int bottom) const;
    void createInContext() const;
    void uploadChangedRows() const;
    void uploadBlocks() const;

    Format m_format;
    int m_width;
    int m_height;
    std::vector<uint8_t> m_pixels;       ///< the rows in use, from the top
    mutable std::vector<Block> m_blocks; ///< of a cache: what GL does not have yet
    bool m_smooth = true;

    // The copy in GL is a cache of the above.
    mutable unsigned m_name = 0;
    mutable unsigned m_context = 0;
    mutable int m_changedTop = 0;
    mutable int m_changedBottom = 0;
    mutable bool m_needsWiping = true; ///< of a cache: GL holds old or undefined pixels
    mutable bool m_filterChanged = true;
};

} // namespace mirel2d
