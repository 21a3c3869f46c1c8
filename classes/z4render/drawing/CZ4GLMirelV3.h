#pragma once

#include "mirel2d/render/MatrixStacks.h"
#include "z4/gl/CZ4GL.h"

#include <cstdint>
#include <vector>

namespace mirel2d {
class GLProgram;
}

/// The render library's GL handler on the engine's matrix stacks and programs. It lives on the stack of a draw
/// command and is `CZ4GL::getInstance()` from a successful `Init` to its end. Without a program it ignores all
/// calls.
class CZ4GLMirelV3 : public CZ4GL {
public:
    CZ4GLMirelV3() = default;
    explicit CZ4GLMirelV3(mirel2d::GLProgram* program) { Init(program); }
    ~CZ4GLMirelV3() override { GLHandlerUnregist(this); }
    CZ4GLMirelV3(const CZ4GLMirelV3&) = delete;
    CZ4GLMirelV3& operator=(const CZ4GLMirelV3&) = delete;

    /// False for null.
    bool Init(mirel2d::GLProgram* program);
    /// Makes the program current, with the engine's current matrices. False for null.
    bool pushGLProgram(mirel2d::GLProgram* program);
    void popGLProgram();
    /// Makes the top program current again and gives it the engine's current matrices.
    void onChangeStack();

    /// Anything but the three modes of `CZ4GL` is ignored.
    void MatrixMode(std::uint32_t mode) override;
    void PushMatrix() override;
    void PopMatrix() override;
    void LoadIdentity() override;
    void LoadMatrixf(const float* matrix) override;
    void MultMatrixf(const float* matrix) override;
    void Scalef(float x, float y, float z) override;
    void Translatef(float x, float y, float z) override;
    void GetModelView(float* matrix) const override;

    // A uniform that the program does not have is ignored.
    void Color4ub(std::uint8_t r, std::uint8_t g, std::uint8_t b, std::uint8_t a, const char* uniform) override;
    void Color4f(float r, float g, float b, float a, const char* uniform) override;
    void setUniformLocationWith1f(const char* uniform, float x);
    void setUniformLocationWith2f(const char* uniform, float x, float y);
    void setUniformLocationWith3f(const char* uniform, float x, float y, float z);
    void setUniformLocationWith4f(const char* uniform, float x, float y, float z, float w);
    void setUniformLocationWith1fv(const char* uniform, const float* values, int count);
    void setUniformLocationWith2fv(const char* uniform, const float* values, int count);
    void setUniformLocationWith3fv(const char* uniform, const float* values, int count);
    void setUniformLocationWith4fv(const char* uniform, const float* values, int count);

private:
    void load(const mirel2d::Mat4& matrix);
    void multiply(const mirel2d::Mat4& matrix);
    template <class Setter, class... Values>
    void setUniform(Setter setter, const char* uniform, Values... values);

    mirel2d::MatrixStackType m_matrixMode = mirel2d::MatrixStackType::ModelView;
    std::vector<mirel2d::GLProgram*> m_programs;
};
