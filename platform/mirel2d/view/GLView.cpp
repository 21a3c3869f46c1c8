/*
 * Holds what the window and offscreen views share. The `handle...` operations turn input into
 * calls on the event dispatcher, the text-entry dispatcher or the application, while work on the
 * context and surface goes down to the subclass through virtual operations. A resize passes
 * through `setFrameSize`, which has the subclass change the surface, and then `announceFrameSize`,
 * which reports what `m_frameSize` holds; so `resizeSurface` has to store the new size there.
 */
#include "mirel2d/view/GLView.h"

#include "mirel2d/base/Application.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/input/EventDispatcher.h"
#include "mirel2d/input/IMEDispatcher.h"
#include "mirel2d/render/Image.h"
#include "mirel2d/render/Renderer.h"
#include "mirel2d/view/OffscreenView.h"
#include "mirel2d/view/WindowView.h"

#include <algorithm>
#include <cmath>

namespace mirel2d {
namespace {

GLContextAttrs s_contextAttrs;

EventDispatcher& events() {
    return *Director::getInstance()->getEventDispatcher();
}

// Rounds to the nearest pixel but not below 1: 0.4 would round to 0 and gives 1, so no side of a
// surface is empty.
int wholePixels(float length) {
    return std::max(static_cast<int>(std::lround(length)), 1);
}

} // namespace

void GLView::setGLContextAttrs(const GLContextAttrs& attrs) {
    s_contextAttrs = attrs;
}

const GLContextAttrs& GLView::getGLContextAttrs() {
    return s_contextAttrs;
}

GLView* GLView::createWithRect(const std::string& name, const Rect& rect, float frameZoomFactor) {
    const int width = wholePixels(rect.size.width * frameZoomFactor);
    const int height = wholePixels(rect.size.height * frameZoomFactor);
    if (WindowView::isDisplayAvailable())
        return WindowView::create(name, width, height);
    return OffscreenView::create(width, height);
}

void GLView::setFrameSize(float width, float height) {
    if (Size{width, height} != m_frameSize)
        resizeSurface(wholePixels(width), wholePixels(height));
}

Image GLView::readPixels() const {
    Image image = Renderer::instance().readPixels(wholePixels(m_frameSize.width), wholePixels(m_frameSize.height));
    image.makeOpaque();
    return image;
}

void GLView::setIMEKeyboardState(bool open) {
    // The flag is stored first, so `isIMEKeyboardOpen` already gives the new state inside
    // `textEntryChanged`. Asking for the present state again does nothing.
    if (std::exchange(m_keyboardOpen, open) != open)
        textEntryChanged(open);
}

void GLView::setSoftKeyboardHeight(float pixels) {
    m_softKeyboardHeight = pixels;
    IMEDispatcher::getInstance()->reportKeyboardHeight();
}

bool GLView::recreateSurface() {
    destroyContext();
    if (!createContext())
        return false;
    // The hook runs with the new context in place and before the event, so listeners to the event
    // find its work done.
    Application::runStartUpHook();
    events().dispatchCustomEvent(kEventRendererRecreated);
    return true;
}

void GLView::handleTouch(TouchPhase phase, int id, Vec2 devicePoint) {
    events().dispatchTouch(phase, id, Director::getInstance()->deviceScreenToGL(devicePoint));
}

void GLView::handleBackKey() {
    events().dispatchKeyReleased(KeyCode::Back);
}

void GLView::handleText(const std::string& text) {
    IMEDispatcher::getInstance()->dispatchInsertText(text);
}

void GLView::handleDeleteBackward() {
    IMEDispatcher::getInstance()->dispatchDeleteBackward();
}

void GLView::handleResize(int width, int height) {
    setFrameSize(static_cast<float>(width), static_cast<float>(height));
    announceFrameSize();
}

void GLView::handleSafeAreaInsets(int left, int top, int right, int bottom) {
    if (Application* application = Application::getInstance())
        application->changeDisplayMargins(left, top, right, bottom);
    announceFrameSize();
}

void GLView::announceFrameSize() {
    // Without an application, the director is brought up to date directly, so a view also works
    // alone.
    if (Application* application = Application::getInstance())
        application->applicationScreenSizeChanged(wholePixels(m_frameSize.width), wholePixels(m_frameSize.height));
    else
        Director::getInstance()->updateLogicalWorld();
    IMEDispatcher::getInstance()->reportKeyboardHeight();
}

void GLView::handleBackground(bool inBackground) {
    if (std::exchange(m_inBackground, inBackground) == inBackground)
        return;
    // Touches are cancelled before the application hears of the background, so it does not go
    // there with a finger still held down.
    if (inBackground)
        events().cancelAllTouches();
    if (Application* application = Application::getInstance()) {
        if (inBackground)
            application->applicationDidEnterBackground();
        else
            application->applicationWillEnterForeground();
    }
}

} // namespace mirel2d
