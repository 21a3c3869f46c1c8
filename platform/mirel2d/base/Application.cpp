/*
 * Holds one pointer to the latest application object and one start-up hook, and passes a new
 * screen size on to the view and the director.
 */
#include "mirel2d/base/Application.h"

#include "mirel2d/base/Director.h"
#include "mirel2d/view/GLView.h"

#include <utility>

namespace mirel2d {
namespace {

Application* s_application = nullptr;
std::function<void()> s_startUpHook;

} // namespace

Application::Application() {
    s_application = this;
}

Application::~Application() {
    // A later object may have taken the pointer over, and destroying this one must not clear that.
    if (s_application == this)
        s_application = nullptr;
}

Application* Application::getInstance() {
    return s_application;
}

void Application::setStartUpHook(std::function<void()> hook) {
    s_startUpHook = std::move(hook);
}

Application* Application::runStartUpHook() {
    if (s_startUpHook)
        s_startUpHook();
    return s_application;
}

void Application::applicationScreenSizeChanged(int width, int height) {
    Director* director = Director::getInstance();
    if (GLView* view = director->getGLView()) {
        // Must come first: the director fits the world to the view's frame.
        view->setFrameSize(static_cast<float>(width), static_cast<float>(height));
        director->updateLogicalWorld();
    }
}

void Application::changeDisplayMargins(int left, int top, int right, int bottom) {
    m_margins = {left, top, right, bottom};
}

} // namespace mirel2d
