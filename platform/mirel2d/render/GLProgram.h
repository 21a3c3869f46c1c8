#pragma once

#include "mirel2d/base/Mat4.h"

#include <GLES2/gl2.h>

#include <string>

namespace mirel2d {

/// A vertex and a fragment shader. It is compiled when first used, and again after a lost surface.
///
/// Attributes are named a_position, a_color, a_texCoord and a_source (see `gl::Attribute`). The built-in uniforms
/// are u_mvpMatrix and the samplers u_texture0 and u_texture1.
class GLProgram {
public:
    GLProgram(std::string name, std::string vertexSource, std::string fragmentSource);
    ~GLProgram();
    GLProgram(const GLProgram&) = delete;
    GLProgram& operator=(const GLProgram&) = delete;

    const std::string& getName() const { return m_name; }

    /// Flushes the quad batch and makes this the current program. False without a context or when the shaders
    /// do not compile (logged once). All setters below do this first.
    bool use();

    /// From the tops of the projection and model-view stacks.
    void setUniformsForBuiltins();
    void setUniformsForBuiltins(const Mat4& modelView);

    /// Negative when the program has no such uniform; the setters ignore a negative location.
    GLint getUniformLocation(const std::string& name);

    void setUniformLocationWith1i(GLint location, int value);
    void setUniformLocationWith1f(GLint location, float x);
    void setUniformLocationWith2f(GLint location, float x, float y);
    void setUniformLocationWith3f(GLint location, float x, float y, float z);
    void setUniformLocationWith4f(GLint location, float x, float y, float z, float w);
    void setUniformLocationWith1fv(GLint location, const float* values, int count);
    void setUniformLocationWith2fv(GLint location, const float* values, int count);
    void setUniformLocationWith3fv(GLint location, const float* values, int count);
    void setUniformLocationWith4fv(GLint location, const float* values, int count);

private:
    bool ensureLinked();
    void link();

    std::string m_name;
    std::string m_vertexSource;
    std::string m_fragmentSource;
    GLuint m_program = 0;
    GLint m_mvpLocation = -1;
    unsigned m_context = 0;
};

} // namespace mirel2d
