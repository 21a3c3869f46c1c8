#pragma once

#include "mirel2d/base/Geometry.h"
#include "mirel2d/base/Mat4.h"
#include "mirel2d/base/Ref.h"
#include "mirel2d/base/WorldFit.h"

#include <cstdint>
#include <functional>
#include <memory>

namespace mirel2d {

class ActionManager;
class EventDispatcher;
class GLView;
class Scene;
class Scheduler;

/// Custom event posted after a lost GL surface was made again, with the new context current.
inline constexpr const char* kEventRendererRecreated = "event_renderer_recreated";

/// Drawing that goes past the renderer, to be counted with the frame. Any hook may be empty.
struct StatisticsHooks {
    std::function<void()> clear;
    std::function<int()> drawCalls;
    std::function<int()> drawnVertices;
};

/// Runs the frames: owns the running scene, the scheduler, the actions and the event dispatcher,
/// and knows where the world lies on the screen. Works without a view, drawing nothing.
class Director {
public:
    /// Never null, and never destroyed: destructors may use it at any time.
    static Director* getInstance();

    Scheduler* getScheduler() const { return m_scheduler.get(); }
    ActionManager* getActionManager() const { return m_actionManager.get(); }
    EventDispatcher* getEventDispatcher() const { return m_eventDispatcher.get(); }

    /// Null while there is none.
    GLView* getGLView() const;
    void setGLView(GLView* view);

    // Frames

    /// Exactly one frame of this length: clock, touches and keys, functions posted from other
    /// threads, timers, actions, a pending scene change, drawing, autorelease pool.
    void step(double seconds);
    /// Draws the running scene again without letting time pass.
    void drawScene();
    std::uint64_t getTotalFrames() const { return m_state.totalFrames; }
    /// As the last step was given them. Input that came meanwhile was heard all at once.
    double getFrameSeconds() const { return m_state.frameSeconds; }

    /// The seconds that the host's loop should leave between frames.
    double getAnimationInterval() const { return m_state.animationInterval; }
    void setAnimationInterval(double seconds) { m_state.animationInterval = seconds; }

    /// While paused, timers and actions stand still; the scene is still drawn.
    void pause() { m_state.paused = true; }
    void resume() { m_state.paused = false; }
    bool isPaused() const { return m_state.paused; }

    /// While stopped, a step only takes input and runs posted functions.
    void stopAnimation() { m_state.animating = false; }
    void startAnimation() { m_state.animating = true; }
    bool isAnimating() const { return m_state.animating; }

    /// Asks the host's loop to finish. Safe from any callback.
    void requestEnd() { m_state.endRequested = true; }
    bool isEndRequested() const { return m_state.endRequested; }
    /// For the host, between frames: takes the scene down, calls the end-of-run hook, lets the view
    /// go and returns to the state before the launch.
    void end();
    /// Called once by end(), while timers, events and the view still work.
    static void setEndOfRunHook(std::function<void()> hook);

    // Scenes

    /// The transition itself while one runs; null before the first frame.
    Scene* getRunningScene() const;
    /// Takes effect just before the next drawing, never inside this call; the last call wins. The
    /// old scene exits and is cleaned up, unless it is also the new one. A transition that is still
    /// running is cut short.
    void replaceScene(Scene* scene);
    void runWithScene(Scene* scene) { replaceScene(scene); }
    /// From `replaceScene` until it takes effect.
    bool hasNextScene() const { return m_nextScene != nullptr; }

    // The world on the screen. The settings take effect with updateLogicalWorld().

    void setLogicalWorldSize(Size size) { m_state.worldSize = size; }
    void setWorldDisplayMode(DisplayMode mode) { m_state.displayMode = mode; }
    DisplayMode getWorldDisplayMode() const { return m_state.displayMode; }
    /// Screens wider than this width / height get black bars; 0 sets no limit.
    void setWorldDisplayMaxRatio(float ratio) { m_state.maxRatio = ratio; }
    /// Fits the world to the view's frame (without a view: to a screen of the world's size) and
    /// sets the 2-D projection, the only one there is.
    void updateLogicalWorld();

    /// The size that screens are designed for, whatever the device. The world, the window and the
    /// logical window are the same rectangle at (0, 0).
    Size getWorldSize() const { return m_state.worldSize; }
    Size getWinSize() const { return m_state.worldSize; }
    Size getLogicalWinSize() const { return m_state.worldSize; }
    /// All that the screen shows, in world units. On a screen of another shape it reaches beyond
    /// the world, equally on both sides, so its origin is negative.
    Rect getLogicalRect() const { return m_state.fit.logical; }
    /// The logical rectangle without what a notch or a system bar covers.
    Rect getSafeAreaRect() const { return m_state.safeArea; }
    /// The part of the world that is on the screen.
    Rect getVisibleRect() const;
    const WorldFit& getWorldFit() const { return m_state.fit; }
    /// The screen in pixels.
    Size getDeviceScreenSize() const { return m_state.fit.frame; }

    /// Between pixels from the screen's top left corner and world points.
    Vec2 deviceScreenToGL(Vec2 devicePoint) const { return m_state.fit.toWorld(devicePoint); }
    Vec2 glToDeviceScreen(Vec2 worldPoint) const { return m_state.fit.toDevice(worldPoint); }

    // Drawing

    /// Off at first; applies to the frames drawn from now on.
    void setDepthTest(bool on) { m_state.depthTest = on; }

    /// The running scene and all below it.
    int getSceneNodeCount() const;
    /// Of the last frame drawn, with what the hooks report.
    int getDrawCalls() const;
    int getDrawnVertices() const;
    void setStatisticsHooks(StatisticsHooks hooks) { m_state.statistics = std::move(hooks); }

private:
    /// All that end() sets back.
    struct State {
        Size worldSize{480, 880};
        DisplayMode displayMode = DisplayMode::ShowAll;
        float maxRatio = 0;
        WorldFit fit;
        Rect safeArea;
        double animationInterval = 1.0 / 60;
        std::uint64_t totalFrames = 0;
        double frameSeconds = 0;
        bool paused = false;
        bool animating = true;
        bool endRequested = false;
        bool depthTest = false;
        StatisticsHooks statistics;
        std::function<void()> endOfRunHook;
    };

    Director();
    ~Director();

    void leaveTransition(const Scene* destination);
    void leaveScene(const Scene* destination);
    void changeScene();
    void fitWorld();

    State m_state;
    std::unique_ptr<Scheduler> m_scheduler;
    std::unique_ptr<ActionManager> m_actionManager;
    std::unique_ptr<EventDispatcher> m_eventDispatcher;
    RefPtr<GLView> m_view;
    RefPtr<Scene> m_runningScene;
    RefPtr<Scene> m_nextScene;
};

/// The director's scheduler, for whoever is no node.
inline Scheduler& scheduler() {
    return *Director::getInstance()->getScheduler();
}

} // namespace mirel2d
