/*
 * Renders nodes into a texture through a framebuffer and shows the result with a child sprite.
 * Initialization wraps a Target texture in that sprite, and ensureFramebuffer makes a framebuffer
 * whenever the GL context id differs from the remembered one. Painting, reading back and setup
 * each push the framebuffer as the renderer's target and pop it afterwards, so these pairs must
 * nest.
 */
#include "mirel2d/scene/RenderTexture.h"

#include "mirel2d/base/Director.h"
#include "mirel2d/render/GLState.h"
#include "mirel2d/render/Renderer.h"
#include "mirel2d/render/Texture.h"
#include "mirel2d/scene/Sprite.h"

#include <algorithm>
#include <cmath>

namespace mirel2d {
namespace {

// Stays 0 if GL gives no answer, and then the size checks refuse every picture.
int largestSide() {
    GLint largest = 0;
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &largest);
    return largest;
}

// At scale 1.5, 100 units become 150 pixels; a scale below 1 counts as 1. A side cut to the GL
// limit makes the picture coarser, not smaller, because its size in units is kept apart.
int pixelsFor(int units) {
    const float scale = std::max(Renderer::instance().getPixelScale(), 1.f);
    return std::min(static_cast<int>(std::lround(units * scale)), largestSide());
}

void clearTo(float red, float green, float blue, float alpha) {
    // Stored colours are premultiplied, as the sprite's blending expects: red 1 with alpha 0.5 is
    // cleared to (0.5, 0, 0, 0.5).
    glClearColor(red * alpha, green * alpha, blue * alpha, alpha);
    glClear(GL_COLOR_BUFFER_BIT);
}

} // namespace

RenderTexture* RenderTexture::create(int width, int height) {
    return makeInitialized<RenderTexture>(&RenderTexture::initWithSize, width, height);
}

RenderTexture::RenderTexture() = default;

RenderTexture::~RenderTexture() {
    // Pops the target if a painting is still open, before its framebuffer goes.
    end();
    // A framebuffer name means something only in the context that made it; in a later one the same
    // number could be another object.
    if (m_framebuffer != 0 && m_context == gl::contextId())
        glDeleteFramebuffers(1, &m_framebuffer);
}

bool RenderTexture::initWithSize(int width, int height) {
    if (std::min(width, height) < 1 || std::max(width, height) > kMaxSide || gl::contextId() == 0)
        return false;
    return initWithPixels({static_cast<float>(width), static_cast<float>(height)}, pixelsFor(width),
                          pixelsFor(height));
}

bool RenderTexture::initWithPixels(Size size, int pixelsAcross, int pixelsUp) {
    if (gl::contextId() == 0 || std::min(pixelsAcross, pixelsUp) < 1 ||
        std::max(pixelsAcross, pixelsUp) > largestSide())
        return false;
    m_size = size;
    m_sprite =
        Sprite::createWithTexture(std::make_shared<Texture>(Texture::Format::Target, pixelsAcross, pixelsUp));
    // The sprite took one unit per pixel; this brings it back to the size in units.
    m_sprite->setContentSize(m_size);
    addChild(m_sprite);
    return ensureFramebuffer();
}

bool RenderTexture::ensureFramebuffer() {
    if (!m_sprite || gl::contextId() == 0)
        return false;
    if (m_context == gl::contextId())
        return true;

    m_context = gl::contextId();
    const GLuint texture = m_sprite->getTexture()->name();
    glGenFramebuffers(1, &m_framebuffer);
    // Attaching and checking act on the bound framebuffer, so the target must be pushed first. The
    // pop below runs on failure too and keeps the stack balanced.
    pushTarget();
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    const bool complete = glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
    // New texture storage may hold anything, so it is made transparent.
    if (complete)
        clearTo(0, 0, 0, 0);
    Renderer::instance().popTarget();
    return complete;
}

void RenderTexture::pushTarget() {
    const Texture& texture = *m_sprite->getTexture();
    // This rectangle of the world is stretched over the whole texture, whatever its number of
    // pixels.
    const Rect world = m_type == Type::Screen ? Director::getInstance()->getLogicalRect() : Rect({}, m_size);
    Renderer::instance().pushTarget({m_framebuffer, Rect(0, 0, texture.width(), texture.height()), world});
}

void RenderTexture::begin() {
    // A second begin without an end does nothing, so one end always matches one push.
    if (m_painting || !ensureFramebuffer())
        return;
    m_painting = true;
    pushTarget();
}

void RenderTexture::beginWithClear(float red, float green, float blue, float alpha) {
    begin();
    // When begin was refused, clearing would wipe whatever target is current.
    if (m_painting)
        clearTo(red, green, blue, alpha);
}

void RenderTexture::end() {
    // The flag falls before the pop, so a repeated end pops nothing.
    if (std::exchange(m_painting, false))
        Renderer::instance().popTarget();
}

bool RenderTexture::isLost() const {
    return m_context != gl::contextId();
}

Image RenderTexture::newImage() {
    if (!m_sprite || isLost())
        return {};
    const Texture& texture = *m_sprite->getTexture();
    // Pushed again even during a painting; the pop then returns to that painting.
    pushTarget();
    Image image = Renderer::instance().readPixels(texture.width(), texture.height());
    Renderer::instance().popTarget();
    return image;
}

} // namespace mirel2d
