#pragma once

#include <functional>

namespace mirel2d {
class GLView;
}

/// What a phone's system does around an app: gives it a surface, launches it and takes it down again. The program
/// and the tests both run the game in one of these, and step the director in between.
class AppHost {
public:
    AppHost() = default;
    AppHost(const AppHost&) = delete;
    AppHost& operator=(const AppHost&) = delete;
    /// Ends the director's run and deletes the application object.
    ~AppHost();

    /// Creates the application unless there is one, opens the view and runs the launch. False when `openView` gives
    /// null or the launch fails.
    bool launch(const std::function<mirel2d::GLView*()>& openView);

    /// Whether the start-up is over: the login screen waits for a button, or the player is signed in.
    bool hasStartedUp() const;
};
