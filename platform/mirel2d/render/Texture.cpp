/*
 * Collects pixel blocks in memory and touches GL only when the texture is bound. `bind` creates
 * the texture if the context is new, wipes it, sends the blocks that have not been uploaded yet
 * and sets the filter, in that order. The blocks are kept after the upload so that a new context
 * can be filled again. `Cache` textures drop theirs and `Target` textures have none, so these two
 * can be lost.
 */
#include "mirel2d/render/Texture.h"

#include "mirel2d/render/FramePrint.h"
#include "mirel2d/render/GLState.h"
#include "mirel2d/render/Image.h"
#include "mirel2d/render/QuadBatch.h"

#include <algorithm>
#include <atomic>
#include <utility>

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
}

Texture::Texture(Image image) : Texture(Format::Color, image.width(), image.height()) {
    image.premultiplyAlpha();
    // An empty image makes a texture of one pixel, and this call then writes nothing.
    write(0, 0, image.width(), image.height(), image.bytes().data());
}

Texture::~Texture() {
    --s_livingTextures;
    FramePrint::noteChange(); // the next texture may get this one's address
    // The batch holds only a pointer, so waiting quads must be drawn while the texture still
    // exists.
    QuadBatch::instance().flushIfUsing(*this);
    // In another context the same name may belong to a different texture.
    if (m_name != 0 && m_context == gl::contextId())
        gl::deleteTexture(m_name);
}

int Texture::livingCount() {
    return s_livingTextures;
}

int Texture::bytesPerPixel() const {
    return m_format == Format::Coverage ? 1 : Image::kBytesPerPixel;
}

bool Texture::write(int x, int y, int width, int height, const uint8_t* pixels) {
    // Comparing with the room left avoids overflow in `x + width`. In a texture 8 wide, `x` 6
    // leaves 2, so a width of 3 is refused.
    if (m_format == Format::Target || x < 0 || y < 0 || width < 0 || height < 0 || width > m_width - x ||
        height > m_height - y)
        return false;
    if (width == 0 || height == 0)
        return true;

    const size_t size = static_cast<size_t>(width) * height * bytesPerPixel();
    // The pixels are copied, so the caller may free its own. Where blocks overlap, the later one
    // wins, as they are uploaded in order.
    m_blocks.push_back({x, y, width, height, {pixels, pixels + size}});
    FramePrint::noteChange();
    return true;
}

void Texture::clear() {
    // Quads that wait were meant to show the old content.
    QuadBatch::instance().flushIfUsing(*this);
    m_blocks.clear();
    m_uploadedBlocks = 0;
    m_needsWiping = true;
}

void Texture::setAntiAliased(bool smooth) {
    if (smooth == m_smooth)
        return;
    QuadBatch::instance().flushIfUsing(*this);
    m_smooth = smooth;
    m_filterChanged = true;
}

bool Texture::isLost() const {
    // A texture never created has lost nothing, hence the test of the name.
    return (m_format == Format::Target || m_format == Format::Cache) && m_name != 0 && m_context != gl::contextId();
}

void Texture::bind(int unit) const {
    if (gl::contextId() == 0)
        return;
    // The batch may create this very texture while it flushes, so that comes before looking at the name.
    QuadBatch::instance().flush();
    const bool isNew = m_context != gl::contextId();
    if (isNew)
        glGenTextures(1, &m_name);
    // The calls that follow act on the bound texture, so binding comes even before its storage is
    // created.
    gl::bindTexture2D(m_name, unit);
    if (isNew)
        createInContext();
    // Must precede the upload, or it would erase the new blocks.
    if (std::exchange(m_needsWiping, false))
        wipe();
    uploadBlocks();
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
    // With null data GL leaves the pixels undefined, which is why a wipe is requested below.
    glTexImage2D(GL_TEXTURE_2D, 0, static_cast<GLint>(format), m_width, m_height, 0, format, GL_UNSIGNED_BYTE,
                 nullptr);
    m_context = gl::contextId();
    // A new context has none of the blocks, so all that are kept are sent again.
    m_uploadedBlocks = 0;
    m_needsWiping = m_format != Format::Target;
    m_filterChanged = true;
}

/// Piece by piece, since clear pixels for all of an atlas would cost as much memory as the atlas.
void Texture::wipe() const {
    constexpr int kRowsAtOnce = 32;
    const std::vector<uint8_t> clear(size_t{kRowsAtOnce} * m_width * bytesPerPixel());
    // A height of 70 goes up as 32, 32 and 6 rows.
    for (int top = 0; top < m_height; top += kRowsAtOnce)
        upload(0, top, m_width, std::min(kRowsAtOnce, m_height - top), clear.data());
}

void Texture::upload(int x, int y, int width, int height, const uint8_t* pixels) const {
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, glFormatOf(m_format), GL_UNSIGNED_BYTE, pixels);
}

void Texture::uploadBlocks() const {
    // Resumes after the last block sent, so a bind with nothing new uploads nothing.
    for (; m_uploadedBlocks < m_blocks.size(); ++m_uploadedBlocks) {
        const Block& block = m_blocks[m_uploadedBlocks];
        upload(block.x, block.y, block.width, block.height, block.pixels.data());
    }
    if (m_format == Format::Cache) {
        m_blocks.clear();
        m_uploadedBlocks = 0;
    }
}

} // namespace mirel2d
