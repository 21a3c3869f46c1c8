/*
 * Compiles and links a pair of shaders on demand and sets the uniforms of the result. Each use
 * compares the context the program was linked in with the present one and links again when they
 * differ, so the object outlives its GL program. The uniform setters go through use, because GL
 * writes uniforms to the current program.
 */
#include "mirel2d/render/GLProgram.h"

#include "mirel2d/base/Log.h"
#include "mirel2d/render/GLState.h"
#include "mirel2d/render/MatrixStacks.h"
#include "mirel2d/render/QuadBatch.h"

#include <array>
#include <utility>

namespace mirel2d {
namespace {

using InfoLog = std::array<char, 512>;

// A shader that fails to compile is attached all the same; linking then fails, and that is what
// marks the program as unusable.
void attachShader(GLuint program, GLenum type, const std::string& source, const std::string& name) {
    const GLuint shader = glCreateShader(type);
    const char* text = source.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    GLint compiled = GL_FALSE;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (!compiled) {
        InfoLog reason{};
        glGetShaderInfoLog(shader, reason.size(), nullptr, reason.data());
        log("a shader of program %s does not compile: %s", name.c_str(), reason.data());
    }
    glAttachShader(program, shader);
    glDeleteShader(shader); // goes when the program goes
}

} // namespace

GLProgram::GLProgram(std::string name, std::string vertexSource, std::string fragmentSource)
    : m_name(std::move(name)), m_vertexSource(std::move(vertexSource)),
      m_fragmentSource(std::move(fragmentSource)) {}

GLProgram::~GLProgram() {
    // After a change of context the old number means nothing, or may even name another program, so
    // it must not be deleted.
    if (m_program == 0 || m_context != gl::contextId())
        return;
    // GL puts off deleting a program that is current. Going through the cache also keeps it from
    // holding a number that GL may hand out again.
    gl::useProgram(0);
    glDeleteProgram(m_program);
}

bool GLProgram::ensureLinked() {
    if (gl::contextId() == 0)
        return false;
    // m_context starts at 0, so the first use links as well.
    if (m_context != gl::contextId())
        link();
    return m_program != 0;
}

void GLProgram::link() {
    // Noted before the outcome is known, so a failed link is not repeated, nor logged again, until
    // there is a new context.
    m_context = gl::contextId();
    m_program = glCreateProgram();
    attachShader(m_program, GL_VERTEX_SHADER, m_vertexSource, m_name);
    attachShader(m_program, GL_FRAGMENT_SHADER, m_fragmentSource, m_name);
    // Attribute locations take effect at linking, so they are bound before it.
    glBindAttribLocation(m_program, gl::kAttribPosition, "a_position");
    glBindAttribLocation(m_program, gl::kAttribColor, "a_color");
    glBindAttribLocation(m_program, gl::kAttribTexCoord, "a_texCoord");
    glBindAttribLocation(m_program, gl::kAttribSource, "a_source");
    glLinkProgram(m_program);

    GLint linked = GL_FALSE;
    glGetProgramiv(m_program, GL_LINK_STATUS, &linked);
    if (!linked) {
        InfoLog reason{};
        glGetProgramInfoLog(m_program, reason.size(), nullptr, reason.data());
        log("program %s does not link: %s", m_name.c_str(), reason.data());
        // A program number of 0 is how ensureLinked recognises the failure from now on.
        glDeleteProgram(std::exchange(m_program, 0));
        return;
    }
    m_mvpLocation = glGetUniformLocation(m_program, "u_mvpMatrix");
    gl::useProgram(m_program);
    // Samplers start at unit 0, so just the second one has to be set. This needs the program to be
    // current, and GL ignores the location -1 of a program without that sampler.
    glUniform1i(glGetUniformLocation(m_program, "u_texture1"), 1);
}

bool GLProgram::use() {
    QuadBatch::instance().flush();
    if (!ensureLinked())
        return false;
    gl::useProgram(m_program);
    return true;
}

void GLProgram::setUniformsForBuiltins() {
    setUniformsForBuiltins(MatrixStacks::instance().top(MatrixStackType::ModelView));
}

void GLProgram::setUniformsForBuiltins(const Mat4& modelView) {
    if (!use())
        return;
    // The model-view matrix stands on the right, so it is applied to a vertex first. OpenGL ES 2
    // cannot transpose on upload, so the numbers go out in the order in which Mat4 stores them.
    const Mat4 mvp = MatrixStacks::instance().top(MatrixStackType::Projection) * modelView;
    glUniformMatrix4fv(m_mvpLocation, 1, GL_FALSE, mvp.data());
}

GLint GLProgram::getUniformLocation(const std::string& name) {
    // A location belongs to one linking, so one that was kept from a lost context must be asked
    // for again.
    return ensureLinked() ? glGetUniformLocation(m_program, name.c_str()) : -1;
}

void GLProgram::setUniformLocationWith1i(GLint location, int value) {
    // The location is tested first, so a negative one neither flushes the batch nor changes the
    // current program. The other setters do the same.
    if (location >= 0 && use())
        glUniform1i(location, value);
}

void GLProgram::setUniformLocationWith1f(GLint location, float x) {
    if (location >= 0 && use())
        glUniform1f(location, x);
}

void GLProgram::setUniformLocationWith2f(GLint location, float x, float y) {
    if (location >= 0 && use())
        glUniform2f(location, x, y);
}

void GLProgram::setUniformLocationWith3f(GLint location, float x, float y, float z) {
    if (location >= 0 && use())
        glUniform3f(location, x, y, z);
}

void GLProgram::setUniformLocationWith4f(GLint location, float x, float y, float z, float w) {
    if (location >= 0 && use())
        glUniform4f(location, x, y, z, w);
}

void GLProgram::setUniformLocationWith1fv(GLint location, const float* values, int count) {
    if (location >= 0 && use())
        glUniform1fv(location, count, values);
}

void GLProgram::setUniformLocationWith2fv(GLint location, const float* values, int count) {
    // The count is in vectors, not floats: a count of 3 reads six floats here.
    if (location >= 0 && use())
        glUniform2fv(location, count, values);
}

void GLProgram::setUniformLocationWith3fv(GLint location, const float* values, int count) {
    if (location >= 0 && use())
        glUniform3fv(location, count, values);
}

void GLProgram::setUniformLocationWith4fv(GLint location, const float* values, int count) {
    if (location >= 0 && use())
        glUniform4fv(location, count, values);
}

} // namespace mirel2d
