/*
 * Loads an animated mesh, counts the time it has run and draws the frame that belongs to that
 * time. Each update adds to the elapsed milliseconds, getFrame turns them into a looping frame
 * number, and onDraw hands that number to the mesh. Before initWithFile has succeeded there is no
 * mesh, so the frame is 0 and nothing is drawn.
 */
#include "z4render/node/CCZ4Model.h"

#include "mirel2d/base/Clock.h"
#include "mirel2d/render/GLProgramCache.h"
#include "mirel2d/render/GLState.h"
#include "z4/system/Z4Model.h"
#include "z4render/drawing/CZ4GLMirelV3.h"

using namespace mirel2d;

namespace {

constexpr float kUprightTurn = -1.57077f;

struct DepthState {
    bool test;
    bool write;
    bool cull;

    static DepthState current() {
        GLboolean write = GL_TRUE;
        glGetBooleanv(GL_DEPTH_WRITEMASK, &write);
        return {glIsEnabled(GL_DEPTH_TEST) == GL_TRUE, write == GL_TRUE, glIsEnabled(GL_CULL_FACE) == GL_TRUE};
    }
    void apply() const {
        gl::setDepthTest(test);
        glDepthMask(write);
        if (cull)
            glEnable(GL_CULL_FACE);
        else
            glDisable(GL_CULL_FACE);
    }
};

} // namespace

CCZ4Model* CCZ4Model::modelWithFile(const char* path) {
    return makeInitialized<CCZ4Model>(&CCZ4Model::initWithFile, path);
}

CCZ4Model::CCZ4Model(const char* shaderName)
    : m_shaderName(shaderName && *shaderName ? shaderName : GLProgramCache::kPositionTextureUniformColor) {}

CCZ4Model::~CCZ4Model() = default;

bool CCZ4Model::initWithFile(const char* path) {
    if (!path || m_model)
        return false;
    m_model = Z4Model::Model(path);
    if (!m_model)
        return false;
    m_model->startTick = Clock::monotonicMicros() / 1000;
    // A transform set before loading was stored without the upright turn, as only the loaded model
    // tells whether it needs one. Storing it again adds the turn.
    setTransform(m_modelTransform);
    scheduleUpdate();
    setGLProgram(GLProgramCache::instance().getGLProgram(m_shaderName));
    return true;
}

void CCZ4Model::setTransform(const Mat4& transform) {
    m_modelTransform = m_model && m_model->mustTurnUpright ? transform * Mat4::rotationX(kUprightTurn) : transform;
}

void CCZ4Model::update(float dt) {
    m_elapsedMillis += static_cast<std::uint64_t>(dt * 1000);
}

std::uint32_t CCZ4Model::getFrame() const {
    if (!m_model)
        return 0;
    const auto rate = static_cast<std::uint64_t>(m_model->frameRate * static_cast<float>(m_model->frameMultiplier));
    const std::uint64_t frame = rate * m_elapsedMillis / 1000;
    // With 30 frames a second, a multiplier of 2 and frames 0 to 40, 1500 ms give 60 * 1500 / 1000
    // = 90, and the span of 80 wraps that to 10. A span of 0 would make the remainder undefined,
    // so the number then stays unwrapped.
    const std::uint64_t span = (m_model->lastFrame - m_model->firstFrame) * m_model->frameMultiplier;
    return static_cast<std::uint32_t>(span > 0 ? frame % span : frame);
}

void CCZ4Model::onDraw(const Mat4& transform, std::uint32_t) {
    CZ4GLMirelV3 handler;
    if (!m_model || gl::contextId() == 0 || !handler.Init(getGLProgram()))
        return;
    gl::blendFunc(kBlendPremultiplied.src, kBlendPremultiplied.dst);
    handler.PushMatrix();
    handler.MultMatrixf(transform.data());
    onBeforeDraw();

    // Read after onBeforeDraw and put back before onAfterDraw, so depth and culling changes made
    // in the first hook do not reach the mesh but are in force again for the second.
    const DepthState engines = DepthState::current();
    DepthState{m_depthTest, m_depthWrite, m_cullFace}.apply();
    const Color4B colour = Color4B::from(getColor(), getOpacity()).premultiplied();
    handler.Color4ub(colour.r, colour.g, colour.b, colour.a, "u_color");
    m_model->DrawAnimateMesh(m_modelTransform, getFrame());
    engines.apply();

    onAfterDraw();
    handler.PopMatrix();
}
