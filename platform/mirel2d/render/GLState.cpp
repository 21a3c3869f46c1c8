/*
 * Mirrors part of the GL state so that repeated settings cost no GL call. The setters pass through
 * beginChange, which draws the waiting quads under the old state before anything changes. The
 * mirror holds for one context, and contextCreated brings both back to the same starting point.
 */
#include "mirel2d/render/GLState.h"

#include "mirel2d/render/QuadBatch.h"
#include "mirel2d/render/Scissor.h"

#include <array>
#include <optional>

namespace mirel2d::gl {
namespace {

/// Starts as `contextCreated` leaves a context.
struct Cache {
    GLuint program = 0;
    BlendFunc blend = kBlendPremultiplied;
    // An empty entry means the binding is unknown, so the next bind reaches GL.
    std::array<std::optional<GLuint>, kTextureUnits> textures;
    unsigned attributes = 0;
};

Cache s_cache;
unsigned s_contextId = 0;
// Never reset, so a new context does not get the number of an earlier one.
unsigned s_contextsMade = 0;
bool s_depthTest = false;

/// Flushes the batch; false when there is no context to change.
bool beginChange() {
    QuadBatch::instance().flush();
    return s_contextId != 0;
}

bool isUnit(int unit) {
    return unit >= 0 && unit < kTextureUnits;
}

} // namespace

void useProgram(GLuint program) {
    if (!beginChange() || program == s_cache.program)
        return;
    s_cache.program = program;
    glUseProgram(program);
}

void blendFunc(GLenum src, GLenum dst) {
    if (!beginChange() || BlendFunc{src, dst} == s_cache.blend)
        return;
    s_cache.blend = {src, dst};
    glBlendFunc(src, dst);
}

void bindTexture2D(GLuint texture, int unit) {
    if (!beginChange() || !isUnit(unit))
        return;
    // Done before the comparison, since callers count on the unit being active even when its
    // texture stays the same.
    glActiveTexture(GL_TEXTURE0 + unit);
    if (s_cache.textures[unit] == texture)
        return;
    s_cache.textures[unit] = texture;
    glBindTexture(GL_TEXTURE_2D, texture);
}

void forgetTexture(int unit) {
    if (isUnit(unit))
        s_cache.textures[unit].reset();
}

void deleteTexture(GLuint texture) {
    if (s_contextId == 0)
        return;
    for (auto& bound : s_cache.textures) {
        // GL may give a deleted texture's number to a new one; a remembered number would then make
        // bindTexture2D skip a needed bind.
        if (bound == texture)
            bound.reset();
    }
    glDeleteTextures(1, &texture);
}

void enableVertexAttribs(unsigned flags) {
    if (!beginChange())
        return;
    for (GLuint attribute = 0; attribute < kAttribCount; ++attribute) {
        const unsigned flag = 1u << attribute;
        // The exclusive or leaves the bits that differ: going from 0011 to 0111 touches attribute
        // 2 alone.
        if (((flags ^ s_cache.attributes) & flag) == 0)
            continue;
        if (flags & flag)
            glEnableVertexAttribArray(attribute);
        else
            glDisableVertexAttribArray(attribute);
    }
    s_cache.attributes = flags;
}

void setDepthTest(bool enabled) {
    // Remembered even without a context, so that contextCreated can apply it later.
    s_depthTest = enabled;
    if (!beginChange())
        return;
    if (enabled)
        glEnable(GL_DEPTH_TEST);
    else
        glDisable(GL_DEPTH_TEST);
}

unsigned contextId() {
    return s_contextId;
}

void contextCreated() {
    // The number is set first, because setDepthTest below does nothing while it is 0.
    s_contextId = ++s_contextsMade;
    s_cache = {};
    glEnable(GL_BLEND);
    glBlendFunc(s_cache.blend.src, s_cache.blend.dst);
    glDepthFunc(GL_LEQUAL); // flat things at one depth cover each other in drawing order
    // Rows are read without padding. With GL's default of 4, a one-byte texture 5 wide would be
    // read in steps of 8.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    setDepthTest(s_depthTest);
    scissor::setState({});
}

void contextDestroyed() {
    // Cleared before the flush, so a state setter reached from it makes no GL calls.
    s_contextId = 0;
    QuadBatch::instance().flush();
}

} // namespace mirel2d::gl
