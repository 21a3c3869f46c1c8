#pragma once

#include <functional>

namespace mirel2d {

/// Pixels at the screen's edges that a notch or a system bar covers.
struct DisplayMargins {
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;

    bool operator==(const DisplayMargins&) const = default;
};

/// Base of the program's one application object. The host (a window, a test) reports the
/// lifecycle through the virtual operations, always on the engine thread.
class Application {
public:
    /// Makes this object the shared application.
    Application();
    virtual ~Application();
    Application(const Application&) = delete;
    Application& operator=(const Application&) = delete;

    /// The shared application, or null while there is none.
    static Application* getInstance();

    /// The program's entry, which creates the application object unless it exists.
    static void setStartUpHook(std::function<void()> hook);
    /// For the host, whenever a GL surface is about to be made. Returns the application, if any.
    static Application* runStartUpHook();

    /// Asked before the GL context is made.
    virtual void initGLContextAttrs() {}
    /// Called once; false means that the launch failed.
    virtual bool applicationDidFinishLaunching() = 0;
    virtual void applicationDidEnterBackground() {}
    virtual void applicationWillEnterForeground() {}
    /// The screen now has this size in pixels. The base fits the world to it.
    virtual void applicationScreenSizeChanged(int width, int height);

    /// The margins shape the director's safe area from its next world update on.
    virtual void changeDisplayMargins(int left, int top, int right, int bottom);
    virtual DisplayMargins getDisplayMargins() const { return m_margins; }

private:
    DisplayMargins m_margins;
};

} // namespace mirel2d
