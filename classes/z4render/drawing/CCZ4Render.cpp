/*
 * Starts the render library once and hands it the engine's functions for GL state and statistics.
 * The single instance tries this when it is built, and `m_initialized` keeps a second `init` or
 * `cleanup` from reaching the library. The calls for a lost surface go straight to the resource
 * manager and do not look at that flag.
 */
#include "z4render/drawing/CCZ4Render.h"

#include "mirel2d/base/Director.h"
#include "mirel2d/base/Paths.h"
#include "mirel2d/render/GLState.h"
#include "z4/gl/CZ4GL.h"
#include "z4/gl/Z4DrawCounters.h"
#include "z4/gl/Z4Render.h"
#include "z4/res/Z4ResManager.h"

using namespace mirel2d;

namespace {

void installHooks() {
    // Binding behind the engine's back would leave its cache with a wrong idea of the current
    // texture.
    CZ4GLTextureManager::getInstance()->setBindTexture2DFunc(
        [](std::uint32_t texture) { gl::bindTexture2D(texture); });
    CZ4GL::SetVertexAttribFlagFunc(&gl::enableVertexAttribs);
    CZ4GL::SetBlendOptionFunc(&gl::blendFunc);
    Director::getInstance()->setStatisticsHooks({
        .clear =
            [] {
                z4drawCallsVertsClear();
                ftglDrawCallsVertsClear();
            },
        .drawCalls = [] { return z4drawCalls() + ftglDrawCalls(); },
        .drawnVertices = &z4UnbatchedVerts,
    });
}

} // namespace

CCZ4Render* CCZ4Render::sharedZ4Render() {
    static CCZ4Render render;
    return &render;
}

CCZ4Render::CCZ4Render() {
    init();
}

CCZ4Render::~CCZ4Render() {
    cleanup();
}

bool CCZ4Render::init() {
    if (m_initialized)
        return true;
    // The folder is tested first, so the library is not started while that is empty. A failure
    // leaves the flag unset and no hooks installed.
    if (Paths::packagedFolder().empty() || !Z4Render::Singleton()->Initialize())
        return false;
    installHooks();
    m_initialized = true;
    return true;
}

void CCZ4Render::cleanup() {
    if (m_initialized)
        Z4Render::Singleton()->Cleanup();
    m_initialized = false;
}

void CCZ4Render::restoreResource() {
    Z4ResManager::Singleton()->RestoreResource();
}

void CCZ4Render::processDeviceLost() {
    Z4ResManager::Singleton()->ProcessDeviceLost();
}

void CCZ4Render::processDeviceRestore() {
    Z4ResManager::Singleton()->ProcessDeviceRestore();
}
