#pragma once

#include <GLES2/gl2.h>

namespace mirel2d {

/// The factors of source and destination, as GL names them.
struct BlendFunc {
    GLenum src;
    GLenum dst;
    bool operator==(const BlendFunc&) const = default;
};

inline constexpr BlendFunc kBlendPremultiplied{GL_ONE, GL_ONE_MINUS_SRC_ALPHA};

/// Cached GL state. Every setter first flushes the quad batch, so raw GL drawing that sets its state here appears
/// in the right order, and then skips the GL call when nothing changes. Without a context they do nothing.
namespace gl {

/// Where every program has its vertex attributes.
enum Attribute : GLuint { kAttribPosition, kAttribColor, kAttribTexCoord, kAttribSource, kAttribCount };

enum AttributeFlag : unsigned {
    kFlagPosition = 1u << kAttribPosition,
    kFlagColor = 1u << kAttribColor,
    kFlagTexCoord = 1u << kAttribTexCoord,
    kFlagSource = 1u << kAttribSource,
};

inline constexpr int kTextureUnits = 2;

void useProgram(GLuint program);
void blendFunc(GLenum src, GLenum dst);
/// Leaves `unit` (0 or 1) the active one.
void bindTexture2D(GLuint texture, int unit = 0);
/// For code that bound a texture behind the cache's back.
void forgetTexture(int unit);
void deleteTexture(GLuint texture);
/// Enables exactly the attribute arrays named by the `AttributeFlag`s.
void enableVertexAttribs(unsigned flags);
void setDepthTest(bool enabled);

/// Counts the contexts made so far; 0 while there is none. A GL name is good only in the context that made it.
unsigned contextId();
/// Called by a view after it made a new context current.
void contextCreated();
/// Called by a view before it destroys its context.
void contextDestroyed();

} // namespace gl
} // namespace mirel2d
