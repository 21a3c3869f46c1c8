/*
 * Draws into an EGL pbuffer on Mesa's surfaceless platform. `init` opens the display and picks a
 * format; `createContext` then makes the context and has `replaceSurface` make a surface of the
 * size in `m_frameSize` and bind the two. Display, format and frame size outlive `destroyContext`,
 * so a context can be made again without `init`. A resize replaces only the surface, and the
 * context keeps its textures and buffers.
 */
#include "mirel2d/view/OffscreenView.h"

#include "mirel2d/base/Log.h"
#include "mirel2d/render/GLState.h"
#include "mirel2d/render/Image.h"

#define EGL_NO_X11
#include <EGL/egl.h>
#include <EGL/eglext.h>

namespace mirel2d {
namespace {

// Call it straight after the step that failed, since `eglGetError` reports on the latest EGL call
// only. The result is false so that a caller can return it as its own.
bool failed(const char* step) {
    log("no offscreen surface: %s failed (EGL error 0x%x)", step, static_cast<unsigned>(eglGetError()));
    return false;
}

EGLConfig chooseConfig(EGLDisplay display) {
    const GLContextAttrs& attrs = GLView::getGLContextAttrs();
    // clang-format off
    const EGLint wanted[] = {
        EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_ES2_BIT,
        EGL_RED_SIZE, attrs.redBits, EGL_GREEN_SIZE, attrs.greenBits, EGL_BLUE_SIZE, attrs.blueBits,
        EGL_ALPHA_SIZE, attrs.alphaBits, EGL_DEPTH_SIZE, attrs.depthBits, EGL_STENCIL_SIZE, attrs.stencilBits,
        EGL_NONE};
    // clang-format on
    EGLConfig config = nullptr;
    EGLint count = 0;
    // EGL may succeed without finding any match, so the count is tested too.
    return eglChooseConfig(display, wanted, &config, 1, &count) && count > 0 ? config : nullptr;
}

} // namespace

OffscreenView* OffscreenView::create(int width, int height) {
    return makeInitialized<OffscreenView>(&OffscreenView::init, width, height);
}

bool OffscreenView::init(int width, int height) {
    // The display is never terminated: that would unload the driver, which the next view needs again.
    m_display = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    if (!m_display || !eglInitialize(m_display, nullptr, nullptr))
        return failed("opening the display");
    m_config = chooseConfig(m_display);
    if (!m_config)
        return failed("choosing a pixel format");
    m_frameSize = {static_cast<float>(width), static_cast<float>(height)};
    return createContext();
}

OffscreenView::~OffscreenView() {
    destroyContext();
}

bool OffscreenView::createContext() {
    const EGLint version[] = {EGL_CONTEXT_CLIENT_VERSION, 2, EGL_NONE};
    // The bound API decides what kind of context `eglCreateContext` makes, so it is set first.
    eglBindAPI(EGL_OPENGL_ES_API);
    m_context = eglCreateContext(m_display, m_config, EGL_NO_CONTEXT, version);
    if (!m_context)
        return failed("making the context");
    if (!replaceSurface(static_cast<int>(m_frameSize.width), static_cast<int>(m_frameSize.height)))
        return false;
    gl::contextCreated();
    return true;
}

void OffscreenView::destroyContext() {
    if (!m_context)
        return;
    // The shared GL state is told only if this context is the current one: a `createContext` that
    // failed never announced its own, and another view's may have taken its place.
    if (eglGetCurrentContext() == m_context) {
        gl::contextDestroyed();
        eglMakeCurrent(m_display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    }
    if (m_surface)
        eglDestroySurface(m_display, std::exchange(m_surface, nullptr));
    eglDestroyContext(m_display, std::exchange(m_context, nullptr));
}

void OffscreenView::resizeSurface(int width, int height) {
    replaceSurface(width, height);
}

bool OffscreenView::replaceSurface(int width, int height) {
    if (std::min(width, height) < 1 || std::max(width, height) > Image::kMaxSide) {
        log("no offscreen surface: %d x %d pixels is not a usable size", width, height);
        return false;
    }
    const EGLint size[] = {EGL_WIDTH, width, EGL_HEIGHT, height, EGL_NONE};
    // The new surface is made and bound before the old one goes, so a failure leaves the old
    // surface and frame size in use.
    const EGLSurface surface = eglCreatePbufferSurface(m_display, m_config, size);
    if (!surface)
        return failed("making the surface");
    if (!eglMakeCurrent(m_display, surface, surface, m_context)) {
        // Logged before the clean-up, whose own EGL call would replace the error.
        failed("making the context current");
        eglDestroySurface(m_display, surface);
        return false;
    }
    if (m_surface)
        eglDestroySurface(m_display, m_surface);
    m_surface = surface;
    m_frameSize = {static_cast<float>(width), static_cast<float>(height)};
    return true;
}

void OffscreenView::present(const std::function<void()>& draw) {
    draw();
    // There is nothing to show the frame on, but the driver must not pile up frames.
    if (m_context)
        glFlush();
}

} // namespace mirel2d
