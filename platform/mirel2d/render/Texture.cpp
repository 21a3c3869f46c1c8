#include "mirel2d/render/Texture.h"

#include "mirel2d/render/FramePrint.h"
#include "mirel2d/render/GLState.h"
#include "mirel2d/render/Image.h"
#include "mirel2d/render/QuadBatch.h"

#include <algorithm>
#include <atomic>
#include <cstring>

namespace mirel2d {
namespace {

std::atomic<int> s_livingTextures{0};

GLenum glFormatOf(Texture::Format format) {
    return format == Texture::Format::Coverage ? GL_ALPHA : GL_RGBA;
}

} // namespace

Texture::Texture(Format format, int width, int height)
    : m_format(format), m_width(std::max(width, 1)), m_height(std::max(height, 1)) {
    ++s_livingTextures;
    if (format != Format::Target)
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

    holdRows(std::min(y + height + 1, m_height)); // smooth sampling reads one row further
    const size_t pixelSize = bytesPerPixel();
    for (int row = 0; row < height; ++row) {
        std::memcpy(&m_pixels[(static_cast<size_t>(y + row) * m_width + x) * pixelSize],
                    pixels + static_cast<ptrdiff_t>(row) * stride, width * pixelSize);
    }
    markChanged(y, y + height);
    FramePrint::noteChange();
    return true;
}

void Texture::clear() {
    QuadBatch::instance().flushIfUsing(*this);
    m_pixels.clear();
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
    return m_format == Format::Target && m_name != 0 && m_context != gl::contextId();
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

} // namespace mirel2d
