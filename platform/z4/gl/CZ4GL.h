#pragma once

#include <cstdint>
#include <functional>

/// The handler through which the render library reaches the matrices and the program of whoever
/// hosts it. This base has neither and ignores those calls; the host registers a derived handler
/// for the length of a draw command.
class CZ4GL {
public:
    /// Values for `MatrixMode`.
    static constexpr std::uint32_t kModelView = 0x1700;
    static constexpr std::uint32_t kProjection = 0x1701;
    static constexpr std::uint32_t kTexture = 0x1702;

    virtual ~CZ4GL() = default;

    /// The handler registered last, or one that ignores matrices and colours. Never null.
    static CZ4GL* getInstance();
    static void GLHandlerRegist(CZ4GL* handler);
    static void GLHandlerUnregist(CZ4GL* handler);

    // Matrices are 16 floats, column after column.
    virtual void MatrixMode(std::uint32_t /*mode*/) {}
    virtual void PushMatrix() {}
    virtual void PopMatrix() {}
    virtual void LoadIdentity() {}
    virtual void LoadMatrixf(const float* /*matrix*/) {}
    virtual void MultMatrixf(const float* /*matrix*/) {}
    virtual void Scalef(float /*x*/, float /*y*/, float /*z*/) {}
    virtual void Translatef(float /*x*/, float /*y*/, float /*z*/) {}
    /// Writes the current model-view matrix; the identity without a host.
    virtual void GetModelView(float* matrix) const;

    /// Sets the named colour uniform of the current program.
    virtual void Color4ub(std::uint8_t /*r*/, std::uint8_t /*g*/, std::uint8_t /*b*/, std::uint8_t /*a*/,
                          const char* /*uniform*/) {}
    virtual void Color4f(float /*r*/, float /*g*/, float /*b*/, float /*a*/, const char* /*uniform*/) {}

    // State that the host caches is changed through its hooks, and not at all without them.
    // The hooks are common to all handlers.
    static void SetVertexAttribFlagFunc(std::function<void(std::uint32_t flags)> hook);
    static void SetBlendOptionFunc(std::function<void(std::uint32_t source, std::uint32_t destination)> hook);
    /// Bit n of `flags` switches the attribute array n on.
    void EnableVertexAttribs(std::uint32_t flags);
    void BlendFunc(std::uint32_t source, std::uint32_t destination);
    void BindTexture(std::uint32_t texture);

    void VertexAttribPointer(std::uint32_t index, int size, std::uint32_t type, bool normalized, int stride,
                             const void* pointer);
    /// Draws, and counts the call in `z4drawCalls`.
    void DrawArrays(std::uint32_t mode, int first, int count);
};

/// Binds 2-D textures through the host, which caches the binding.
class CZ4GLTextureManager {
public:
    static CZ4GLTextureManager* getInstance();

    void setBindTexture2DFunc(std::function<void(std::uint32_t texture)> hook);
    void bindTexture2D(std::uint32_t texture) const;

private:
    std::function<void(std::uint32_t)> m_bind;
};
