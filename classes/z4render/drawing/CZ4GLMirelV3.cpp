/*
 * Translates the render library's fixed-function style of GL calls into the engine's matrix stacks
 * and shader uniforms. Matrix calls act on the stack chosen by `MatrixMode` and, where they change
 * its top, pass through `onChangeStack`, so that the current program sees the new matrix before
 * the next draw. Colours and other uniforms go to the program on top of `m_programs`. The matrix
 * stacks belong to the engine and are shared, so each push needs its pop.
 */
#include "z4render/drawing/CZ4GLMirelV3.h"

#include "mirel2d/base/Color.h"
#include "mirel2d/render/GLProgram.h"

#include <algorithm>

using namespace mirel2d;

namespace {

// The array must hold as many floats as the matrix has; no length is passed to check it.
Mat4 matrixOf(const float* values) {
    Mat4 matrix;
    std::copy_n(values, matrix.m.size(), matrix.m.begin());
    return matrix;
}

} // namespace

bool CZ4GLMirelV3::Init(GLProgram* program) {
    if (!pushGLProgram(program))
        return false;
    // Registered only once there is a program, so a failed `Init` leaves the handler that was
    // there before.
    GLHandlerRegist(this);
    return true;
}

bool CZ4GLMirelV3::pushGLProgram(GLProgram* program) {
    if (!program)
        return false;
    m_programs.push_back(program);
    onChangeStack();
    return true;
}

void CZ4GLMirelV3::popGLProgram() {
    if (m_programs.empty())
        return;
    m_programs.pop_back();
    // The program below missed the matrix changes made while it was covered, so it gets the
    // current ones now. After the last pop there is none to update.
    onChangeStack();
}

void CZ4GLMirelV3::onChangeStack() {
    if (!m_programs.empty())
        m_programs.back()->setUniformsForBuiltins();
}

void CZ4GLMirelV3::MatrixMode(std::uint32_t mode) {
    if (mode >= kModelView && mode <= kTexture)
        m_matrixMode = static_cast<MatrixStackType>(mode - kModelView);
}

void CZ4GLMirelV3::PushMatrix() {
    // A push leaves the top matrix as it was, so the uniforms need no update, unlike after a pop.
    if (!m_programs.empty())
        MatrixStacks::instance().push(m_matrixMode);
}

void CZ4GLMirelV3::PopMatrix() {
    if (m_programs.empty())
        return;
    MatrixStacks::instance().pop(m_matrixMode);
    onChangeStack();
}

void CZ4GLMirelV3::load(const Mat4& matrix) {
    if (m_programs.empty())
        return;
    MatrixStacks::instance().load(m_matrixMode, matrix);
    onChangeStack();
}

void CZ4GLMirelV3::multiply(const Mat4& matrix) {
    // The new matrix stands on the right, as in OpenGL: after Translatef and then Scalef, a vertex
    // is scaled first and moved second.
    load(MatrixStacks::instance().top(m_matrixMode) * matrix);
}

void CZ4GLMirelV3::LoadIdentity() {
    load(Mat4());
}

void CZ4GLMirelV3::LoadMatrixf(const float* matrix) {
    load(matrixOf(matrix));
}

void CZ4GLMirelV3::MultMatrixf(const float* matrix) {
    multiply(matrixOf(matrix));
}

void CZ4GLMirelV3::Scalef(float x, float y, float z) {
    multiply(Mat4::scaling(x, y, z));
}

void CZ4GLMirelV3::Translatef(float x, float y, float z) {
    multiply(Mat4::translation(x, y, z));
}

void CZ4GLMirelV3::GetModelView(float* matrix) const {
    // The target needs room for the whole matrix. This reads the engine's stack even when there is
    // no program.
    std::ranges::copy(MatrixStacks::instance().top(MatrixStackType::ModelView).m, matrix);
}

template <class Setter, class... Values>
void CZ4GLMirelV3::setUniform(Setter setter, const char* uniform, Values... values) {
    if (m_programs.empty() || !uniform)
        return;
    // The location is looked up by name at each call, so it fits whichever program is on top.
    GLProgram* program = m_programs.back();
    (program->*setter)(program->getUniformLocation(uniform), values...);
}

void CZ4GLMirelV3::Color4ub(std::uint8_t r, std::uint8_t g, std::uint8_t b, std::uint8_t a, const char* uniform) {
    const auto color = mirel2d::Color4F::from({r, g, b, a});
    Color4f(color.r, color.g, color.b, color.a, uniform);
}

void CZ4GLMirelV3::Color4f(float r, float g, float b, float a, const char* uniform) {
    setUniformLocationWith4f(uniform, r, g, b, a);
}

void CZ4GLMirelV3::setUniformLocationWith1f(const char* uniform, float x) {
    setUniform(&GLProgram::setUniformLocationWith1f, uniform, x);
}

void CZ4GLMirelV3::setUniformLocationWith2f(const char* uniform, float x, float y) {
    setUniform(&GLProgram::setUniformLocationWith2f, uniform, x, y);
}

void CZ4GLMirelV3::setUniformLocationWith3f(const char* uniform, float x, float y, float z) {
    setUniform(&GLProgram::setUniformLocationWith3f, uniform, x, y, z);
}

void CZ4GLMirelV3::setUniformLocationWith4f(const char* uniform, float x, float y, float z, float w) {
    setUniform(&GLProgram::setUniformLocationWith4f, uniform, x, y, z, w);
}

void CZ4GLMirelV3::setUniformLocationWith1fv(const char* uniform, const float* values, int count) {
    setUniform(&GLProgram::setUniformLocationWith1fv, uniform, values, count);
}

void CZ4GLMirelV3::setUniformLocationWith2fv(const char* uniform, const float* values, int count) {
    setUniform(&GLProgram::setUniformLocationWith2fv, uniform, values, count);
}

void CZ4GLMirelV3::setUniformLocationWith3fv(const char* uniform, const float* values, int count) {
    setUniform(&GLProgram::setUniformLocationWith3fv, uniform, values, count);
}

void CZ4GLMirelV3::setUniformLocationWith4fv(const char* uniform, const float* values, int count) {
    setUniform(&GLProgram::setUniformLocationWith4fv, uniform, values, count);
}
