/*
 * Passes the render library's GL work on to its host. The handler on top of a stack answers
 * getInstance, so nested registrations give way to the outer one when they end. Attribute
 * switches, blending and texture binding go through hooks shared by all handlers, while attribute
 * pointers and draws go to GL directly.
 */
#include "z4/gl/CZ4GL.h"

#include "mirel2d/render/FramePrint.h"
#include "z4/gl/Z4DrawCounters.h"

#include <GLES2/gl2.h>

#include <utility>
#include <vector>

namespace {

// Not owned, so a handler has to be unregistered before it is destroyed. The last one is current.
std::vector<CZ4GL*> s_handlers;
std::function<void(std::uint32_t)> s_enableAttributes;
std::function<void(std::uint32_t, std::uint32_t)> s_setBlend;

} // namespace

CZ4GL* CZ4GL::getInstance() {
    static CZ4GL withoutHost;
    return s_handlers.empty() ? &withoutHost : s_handlers.back();
}

void CZ4GL::GLHandlerRegist(CZ4GL* handler) {
    // Removing it first keeps a handler from standing here twice; registering it again moves it to
    // the top. Null removes nothing and is not added.
    GLHandlerUnregist(handler);
    if (handler)
        s_handlers.push_back(handler);
}

void CZ4GL::GLHandlerUnregist(CZ4GL* handler) {
    // Works in any order, not just for the handler on top.
    std::erase(s_handlers, handler);
}

void CZ4GL::GetModelView(float* matrix) const {
    for (int column = 0; column < 4; ++column)
        for (int row = 0; row < 4; ++row)
            matrix[column * 4 + row] = column == row ? 1.0f : 0.0f;
}

void CZ4GL::SetVertexAttribFlagFunc(std::function<void(std::uint32_t)> hook) {
    s_enableAttributes = std::move(hook);
}

void CZ4GL::SetBlendOptionFunc(std::function<void(std::uint32_t, std::uint32_t)> hook) {
    s_setBlend = std::move(hook);
}

// Without a hook the call has no effect on GL.
void CZ4GL::EnableVertexAttribs(std::uint32_t flags) {
    if (s_enableAttributes)
        s_enableAttributes(flags);
}

void CZ4GL::BlendFunc(std::uint32_t source, std::uint32_t destination) {
    if (s_setBlend)
        s_setBlend(source, destination);
}

void CZ4GL::BindTexture(std::uint32_t texture) {
    CZ4GLTextureManager::getInstance()->bindTexture2D(texture);
}

void CZ4GL::VertexAttribPointer(std::uint32_t index, int size, std::uint32_t type, bool normalized, int stride,
                                const void* pointer) {
    glVertexAttribPointer(index, size, type, normalized ? GL_TRUE : GL_FALSE, stride, pointer);
}

void CZ4GL::DrawArrays(std::uint32_t mode, int first, int count) {
    // While a print is being taken, the draw is only noted as a change and nothing reaches GL. It
    // is counted below all the same.
    if (mirel2d::FramePrint::isBeingTaken())
        mirel2d::FramePrint::noteChange();
    else
        glDrawArrays(mode, first, count);
    z4CountDrawn(1, count);
}

CZ4GLTextureManager* CZ4GLTextureManager::getInstance() {
    static CZ4GLTextureManager manager;
    return &manager;
}

void CZ4GLTextureManager::setBindTexture2DFunc(std::function<void(std::uint32_t)> hook) {
    m_bind = std::move(hook);
}

void CZ4GLTextureManager::bindTexture2D(std::uint32_t texture) const {
    if (m_bind)
        m_bind(texture);
}
