/*
 * Drives one frame at a time and moves between scenes. A step goes through clock, input, posted
 * functions, timers and actions, then changes the scene, draws and drains the autorelease pool. A
 * requested scene waits in m_nextScene until changeScene() takes it; a transition is itself the
 * running scene and gives way to its incoming scene when it finishes or is replaced. What m_state
 * holds is put back by end(), which takes the scenes down first and lets the view go last.
 */
#include "mirel2d/base/Director.h"

#include "mirel2d/actions/ActionManager.h"
#include "mirel2d/audio/AudioEngine.h"
#include "mirel2d/base/Application.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/NotificationCenter.h"
#include "mirel2d/base/Scheduler.h"
#include "mirel2d/input/EventDispatcher.h"
#include "mirel2d/input/IMEDispatcher.h"
#include "mirel2d/render/GLState.h"
#include "mirel2d/render/MatrixStacks.h"
#include "mirel2d/render/Renderer.h"
#include "mirel2d/scene/TransitionScene.h"
#include "mirel2d/script/ScriptEngine.h"
#include "mirel2d/storage/FileUtils.h"
#include "mirel2d/storage/UserDefault.h"
#include "mirel2d/view/GLView.h"

#include <utility>

namespace mirel2d {
namespace {

int countNodes(const Node& node) {
    int count = 1;
    for (const Node* child : node.getChildren())
        count += countNodes(*child);
    return count;
}

Rect safeAreaOf(const WorldFit& fit, const DisplayMargins& margins) {
    if (margins == DisplayMargins())
        return fit.logical;
    // Pixels count down from the top of the screen, so the bottom margin is taken from the height:
    // with 1000 pixels and a margin of 40, the lower edge is at pixel 960.
    const Vec2 lowerLeft = fit.toWorld({float(margins.left), fit.frame.height - float(margins.bottom)});
    const Vec2 upperRight = fit.toWorld({fit.frame.width - float(margins.right), float(margins.top)});
    return fit.logical.intersection(Rect::fromEdges(lowerLeft.x, lowerLeft.y, upperRight.x, upperRight.y));
}

/// The scene that is running once `scene`, which may be a transition, has had its way.
const Scene* destinationOf(const Scene* scene) {
    const auto* transition = dynamic_cast<const TransitionScene*>(scene);
    return transition ? transition->getInScene() : scene;
}

} // namespace

Director::Director()
    : m_scheduler(std::make_unique<Scheduler>()), m_actionManager(std::make_unique<ActionManager>()),
      m_eventDispatcher(std::make_unique<EventDispatcher>()) {
    fitWorld();
}

Director::~Director() = default;

Director* Director::getInstance() {
    static auto* const instance = new Director;
    return instance;
}

GLView* Director::getGLView() const {
    return m_view;
}

void Director::setGLView(GLView* view) {
    m_view = view;
    updateLogicalWorld();
}

// Frames

void Director::step(double seconds) {
    Clock::advance(seconds);
    m_state.frameSeconds = seconds;
    if (m_view)
        m_view->pollEvents();
    m_scheduler->runPosted();

    if (m_state.animating) {
        if (!m_state.paused) {
            m_scheduler->update(static_cast<float>(seconds));
            m_actionManager->update(static_cast<float>(seconds));
        }
        // Comes after timers and actions, so a scene they ask for is entered in the same frame,
        // and outside the pause check, so scenes can change while paused.
        changeScene();
        if (m_view)
            m_view->present([this] { drawScene(); });
        else
            drawScene();
        ++m_state.totalFrames;
    }
    drainAutoreleasePool();
}

void Director::drawScene() {
    Renderer& renderer = Renderer::instance();
    if (m_state.statistics.clear)
        m_state.statistics.clear();
    renderer.beginFrame();
    gl::setDepthTest(m_state.depthTest);
    if (m_runningScene)
        m_runningScene->visit(&renderer, Mat4(), 0);
    renderer.endFrame();
}

void Director::end() {
    m_nextScene.reset();
    // A running transition first hands over to its incoming scene, which leaveScene() then exits;
    // with no destination, neither scene is spared the clean-up.
    leaveTransition(nullptr);
    leaveScene(nullptr);
    m_runningScene.reset();
    drainAutoreleasePool();

    // Emptied before the call, so a nested end() cannot call it again.
    if (const auto hook = std::exchange(m_state.endOfRunHook, {}))
        hook();

    // The hook may have asked for another scene.
    m_nextScene.reset();
    m_actionManager->removeAllActions();
    m_eventDispatcher->reset();
    drainAutoreleasePool();
    ScriptEngineManager::removeScriptEngine();
    AudioEngine::end();
    UserDefault::destroyInstance();
    FileUtils::reset();
    IMEDispatcher::getInstance()->reset();
    NotificationCenter::getInstance()->reset();
    m_scheduler->reset();
    MatrixStacks::instance().reset();
    drainAutoreleasePool();

    // The view goes last: whatever died above may have had textures in its context.
    m_state = State();
    // With the defaults restored, this fits the world to 480 by 880 again.
    setGLView(nullptr);
}

void Director::setEndOfRunHook(std::function<void()> hook) {
    getInstance()->m_state.endOfRunHook = std::move(hook);
}

// Scenes

Scene* Director::getRunningScene() const {
    return m_runningScene;
}

void Director::replaceScene(Scene* scene) {
    if (scene)
        m_nextScene = scene;
}

void Director::changeScene() {
    // Taken out before any callback runs: a replaceScene() from onEnter() or onExit() is kept for
    // the next step.
    const RefPtr<Scene> next = std::move(m_nextScene);
    if (!next) {
        const auto* running = dynamic_cast<TransitionScene*>(m_runningScene.get());
        if (running && running->isFinished()) {
            leaveTransition(nullptr);
            // The incoming scene is the running one by now, put there by leaveTransition(), and
            // gets no onEnter() here.
            m_runningScene->onEnterTransitionDidFinish();
        }
        return;
    }

    const Scene* destination = destinationOf(next);
    leaveTransition(destination);

    auto* transition = dynamic_cast<TransitionScene*>(next.get());
    // From A, a transition to B keeps A in view as its out scene, without an exit. A transition to
    // A itself, or a plain scene B, makes A exit now, and only in the latter case is it cleaned
    // up.
    const bool oldSceneStaysInView = transition && m_runningScene != destination;
    if (!oldSceneStaysInView)
        leaveScene(destination);
    if (transition)
        transition->setOutScene(oldSceneStaysInView ? m_runningScene.get() : nullptr);

    m_runningScene = next;
    next->onEnter();
    if (!transition)
        next->onEnterTransitionDidFinish();
}

// In both of the following the destination is spared the clean-up: whoever asked for it may already have
// started the timers and actions of its next visit.

void Director::leaveTransition(const Scene* destination) {
    // Holds the transition until the end, as the last line may drop the director's own reference.
    const RefPtr<TransitionScene> transition = dynamic_cast<TransitionScene*>(m_runningScene.get());
    if (!transition)
        return;
    transition->onExit();
    transition->cleanup();
    // changeScene() left the old scene without clean-up while it was in view, so its turn comes
    // here.
    if (transition->getOutScene() != destination)
        transition->getOutScene()->cleanup();
    m_runningScene = transition->getInScene();
}

void Director::leaveScene(const Scene* destination) {
    if (!m_runningScene)
        return;
    m_runningScene->onExit();
    if (m_runningScene != destination)
        m_runningScene->cleanup();
}

// The world on the screen

void Director::fitWorld() {
    const Size frame = m_view ? m_view->getFrameSize() : m_state.worldSize;
    m_state.fit = WorldFit::compute(frame, m_state.worldSize, m_state.displayMode, m_state.maxRatio);
    const Application* application = Application::getInstance();
    m_state.safeArea = safeAreaOf(m_state.fit, application ? application->getDisplayMargins() : DisplayMargins());
}

void Director::updateLogicalWorld() {
    fitWorld();
    Renderer::instance().setScreen(m_state.fit.viewport, m_state.fit.logical);
}

Rect Director::getVisibleRect() const {
    return m_state.fit.logical.intersection(Rect({}, m_state.worldSize));
}

// Drawing

int Director::getSceneNodeCount() const {
    return m_runningScene ? countNodes(*m_runningScene) : 0;
}

int Director::getDrawCalls() const {
    // An empty hook counts as 0, since calling an empty std::function throws.
    const auto& external = m_state.statistics.drawCalls;
    return Renderer::instance().getDrawCalls() + (external ? external() : 0);
}

int Director::getDrawnVertices() const {
    const auto& external = m_state.statistics.drawnVertices;
    return Renderer::instance().getDrawnVertices() + (external ? external() : 0);
}

} // namespace mirel2d
