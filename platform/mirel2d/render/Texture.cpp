#include "mirel2d/render/Texture.h"

#include "mirel2d/render/FramePrint.h"
#include "mirel2d/render/GLState.h"
#include "mirel2d/render/Image.h"
#include "mirel2d/render/QuadBatch.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <utility>

namespace mirel2d {
namespace {

std::atomic<int> s_livingTextures{0};

GLenum glFormatOf(Texture::Format format) {
    return format == Texture::Format::Coverage ? GL_ALPHA : GL_RGBA;
}

void copyRows(uint8_t* to, size_t toStride, const uint8_t* from, ptrdiff_t fromStride, size_t bytes, int rows) {
    for (int row = 0; row < rows; ++row)
        std::memcpy(to + row * toStride, from + row * fromStride, bytes);
}

void clearBoundTexture(int width, int height) {
    constexpr int kRowsAtOnce = 32;
    const std::vector<uint8_t> clear(size_t{kRowsAtOnce} * width * Image::kBytesPerPixel);
    for (int top = 0; top < height; top += kRowsAtOnce) {
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, top, width, std::min(kRowsAtOnce, height - top), GL_RGBA,
                        GL_UNSIGNED_BYTE, clear.data());
    }
}

} // namespace

Texture::Texture(Format format, int width, int height)
    : m_format(format), m_width(std::max(width, 1)), m_height(std::max(height, 1)) {
    ++s_livingTextures;
    if (keepsPixels())
        m_pixels.reserve(m_height * bytesPerRow());
}

Texture::Texture(Image image) : Texture(Format::Color, image.width(), image.height()) {
    image.premultiplyAlpha();
    holdRows(m_height);
    std::ranges::copy(image.bytes(), m_pixels.begin());
}

Texture::~Texture() {
    --s_livingTextures;
    FramePrint::noteChange(); // the next texture may get this one's address
    QuadBatch::instance().flushIfUsing(*this);
    if (m_name != 0 && m_context == gl::contextId())
        gl::deleteTexture(m_name);
}

int Texture::livingCount() {
    return s_livingTextures;
}

int Texture::bytesPerPixel() const {
    return m_format == Format::Coverage ? 1 : Image::kBytesPerPixel;
}

size_t Texture::bytesPerRow() const {
    return static_cast<size_t>(m_width) * bytesPerPixel();
}

int Texture::heldRows() const {
    return static_cast<int>(m_pixels.size() / bytesPerRow());
}

void Texture::holdRows(int rows) {
    if (rows <= heldRows())
        return;
    markChanged(heldRows(), rows);
    m_pixels.resize(rows * bytesPerRow());
}

void Texture::markChanged(int top, int bottom) const {
    m_changedTop = m_changedTop < m_changedBottom ? std::min(m_changedTop, top) : top;
    m_changedBottom = std::max(m_changedBottom, bottom);
}

bool Texture::write(int x, int y, int width, int height, const uint8_t* pixels, int stride) {
    if (m_format == Format::Target || x < 0 || y < 0 || width < 0 || height < 0 || width > m_width - x ||
        height > m_height - y)
        return false;
    if (width == 0 || height == 0)
        return true;

    const size_t pixelSize = bytesPerPixel();
    const size_t rowSize = width * pixelSize;
    if (keepsPixels()) {
        holdRows(std::min(y + height + 1, m_height)); // smooth sampling reads one row further
        copyRows(&m_pixels[y * bytesPerRow() + x * pixelSize], bytesPerRow(), pixels, stride, rowSize, height);
        markChanged(y, y + height);
    } else {
        m_blocks.push_back({x, y, width, height, std::vector<uint8_t>(rowSize * height)});
        copyRows(m_blocks.back().pixels.data(), rowSize, pixels, stride, rowSize, height);
    }
    FramePrint::noteChange();
    return true;
}

void Texture::clear() {
    QuadBatch::instance().flushIfUsing(*this);
    m_pixels.clear();
    m_blocks.clear();
    m_needsWiping = true;
    m_changedTop = m_changedBottom = 0;
}

void Texture::setAntiAliased(bool smooth) {
    if (smooth == m_smooth)
        return;
    QuadBatch::instance().flushIfUsing(*this);
    m_smooth = smooth;
    m_filterChanged = true;
}

bool Texture::isLost() const {
    return !keepsPixels() && m_name != 0 && m_context != gl::contextId();
}

void Texture::bind(int unit) const {
    if (gl::contextId() == 0)
        return;
    // The batch may create this very texture while it flushes, so that comes before looking at the name.
    QuadBatch::instance().flush();
    const bool isNew = m_context != gl::contextId();
    if (isNew)
        glGenTextures(1, &m_name);
    gl::bindTexture2D(m_name, unit);
    if (isNew)
        createInContext();
    if (m_format == Format::Cache)
        uploadBlocks();
    else
        uploadChangedRows();
    if (m_filterChanged) {
        const GLint filter = m_smooth ? GL_LINEAR : GL_NEAREST;
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
        m_filterChanged = false;
    }
}

unsigned Texture::name() const {
    bind();
    return gl::contextId() != 0 ? m_name : 0;
}

void Texture::createInContext() const {
    const GLenum format = glFormatOf(m_format);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    glTexImage2D(GL_TEXTURE_2D, 0, static_cast<GLint>(format), m_width, m_height, 0, format, GL_UNSIGNED_BYTE,
                 nullptr);
    m_needsWiping = true;
    m_context = gl::contextId();
    markChanged(0, heldRows());
    m_filterChanged = true;
}

void Texture::uploadChangedRows() const {
    if (m_changedTop >= m_changedBottom)
        return;
    // Whole rows, because OpenGL ES 2 cannot read a block out of wider rows.
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, m_changedTop, m_width, m_changedBottom - m_changedTop,
                    glFormatOf(m_format), GL_UNSIGNED_BYTE, &m_pixels[m_changedTop * bytesPerRow()]);
    m_changedTop = m_changedBottom = 0;
}

void Texture::uploadBlocks() const {
    if (std::exchange(m_needsWiping, false))
        clearBoundTexture(m_width, m_height);
    for (const Block& block : m_blocks) {
        glTexSubImage2D(GL_TEXTURE_2D, 0, block.x, block.y, block.width, block.height, GL_RGBA, GL_UNSIGNED_BYTE,
                        block.pixels.data());
    }
    m_blocks.clear();
}

} // namespace mirel2d
