/*
 * Draws a rectangle of a texture as one tinted quad. Setting the rectangle fixes both the texture
 * coordinates and the content size; draw queues a command, and onDraw later hands the quad to the
 * batch.
 */
#include "mirel2d/scene/Sprite.h"

#include "mirel2d/render/QuadBatch.h"
#include "mirel2d/render/Renderer.h"
#include "mirel2d/render/Texture.h"

namespace mirel2d {
Sprite* Sprite::createWithTexture(std::shared_ptr<Texture> texture) {
    return makeInitialized<Sprite>(&Sprite::initWithTexture, std::move(texture));
}

bool Sprite::initWithTexture(std::shared_ptr<Texture> texture) {
    if (!texture)
        return false;
    m_texture = std::move(texture);
    setAnchorPoint({0.5f, 0.5f});
    // Needs m_texture, without which setTextureRect returns early.
    setTextureRect(Rect(0, 0, m_texture->width(), m_texture->height()));
    return true;
}

void Sprite::setTextureRect(const Rect& pixels) {
    if (!m_texture)
        return;
    const float width = m_texture->width();
    const float height = m_texture->height();
    // In a 128 by 64 texture, 32 by 32 pixels at (64, 0) give origin (0.5, 0) and size (0.25,
    // 0.5).
    m_texCoords = {pixels.minX() / width, pixels.minY() / height, pixels.size.width / width,
                   pixels.size.height / height};
    // A painted target has its bottom row first, so the rectangle is flipped: origin 0 with height
    // 0.5 becomes origin 1 with height -0.5.
    if (m_texture->format() == Texture::Format::Target) {
        m_texCoords.origin.y = 1 - m_texCoords.origin.y;
        m_texCoords.size.height = -m_texCoords.size.height;
    }
    setContentSize(pixels.size);
}

void Sprite::draw(Renderer* renderer, const Mat4& transform, uint32_t /*flags*/) {
    if (!m_texture || m_texture->isLost())
        return;
    // Kept for the queued command, as the reference may not last until it runs. Colour, opacity
    // and size are read only then, and the sprite must still be alive.
    m_drawTransform = transform;
    m_command.init(getGlobalZOrder());
    m_command.func = [this] { onDraw(); };
    renderer->addCommand(&m_command);
}

void Sprite::onDraw() const {
    QuadBatch::instance().addRect(m_texture.get(), m_drawTransform, {{}, getContentSize()}, m_texCoords,
                                  Color4B::from(getColor(), getOpacity()), kBlendPremultiplied);
}

} // namespace mirel2d
