#pragma once

#include "z4render/node/CCZ4Node.h"

#include <string>

class Z4Model;

/// An animated 3-D mesh in the scene. It draws with its own depth and culling settings, and leaves the engine's as
/// they were.
class CCZ4Model : public CCZ4Node {
public:
    /// Autoreleased; null when the file does not load.
    static CCZ4Model* modelWithFile(const char* path);
    /// The key of a GL program; without one, that of a texture with one colour.
    explicit CCZ4Model(const char* shaderName = nullptr);
    ~CCZ4Model() override;
    /// False as well when it has a model already.
    bool initWithFile(const char* path);

    void setDepthTest(bool on) { m_depthTest = on; }
    void setDepthWrite(bool on) { m_depthWrite = on; }
    void setCullFace(bool on) { m_cullFace = on; }
    /// Applied after a model that was made lying down has been turned upright.
    void setTransform(const mirel2d::Mat4& transform);
    std::uint32_t getFrame() const;

    void update(float dt) override;
    void onDraw(const mirel2d::Mat4& transform, std::uint32_t flags) override;

protected:
    virtual void onBeforeDraw() {}
    virtual void onAfterDraw() {}

private:
    std::string m_shaderName;
    mirel2d::RefPtr<Z4Model> m_model;
    bool m_depthTest = true;
    bool m_depthWrite = true;
    bool m_cullFace = true;
    mirel2d::Mat4 m_modelTransform;
    std::uint64_t m_elapsedMillis = 0;
};
