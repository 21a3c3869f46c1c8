#pragma once

#include "mirel2d/base/Application.h"
#include "mirel2d/base/Geometry.h"

/// The program's entry: creates the one AppShell unless there is an application object. The host hands it to
/// mirel2d::Application::setStartUpHook.
void startAppShell();

/// The application object. It launches the game, follows it to the background and back, and releases everything
/// when the director ends.
class AppShell : public mirel2d::Application {
public:
    AppShell();
    ~AppShell() override;

    void initGLContextAttrs() override;
    /// Opens a view of its own unless the director has one; false when none can be had.
    bool applicationDidFinishLaunching() override;
    void applicationDidEnterBackground() override;
    void applicationWillEnterForeground() override;
    void applicationScreenSizeChanged(int width, int height) override;

    /// Fits the world to the view, when there is one. Always 0.
    int UpdateDirectorWorld();
    /// Gives the view that size and fits the world to it, without telling the screens. Always 0.
    int updateScreenSize(int width, int height);
    mirel2d::Size getDirectorWorldSize() const;

    /// Releases every singleton, users before what they use.
    void clear();
};
