/*
 * Launches the program in this process and drives it one frame at a time. Touches, text and keys
 * enter through the view as a device would send them, and the frames that follow let the game
 * react. Nodes, control names and points all become a Spot, whose place comes from boundsOf in
 * world units and is turned into pixels only when a finger uses it. The surroundings are set up
 * before the host exists and undone after it has gone, and what cannot be done throws through
 * require.
 */
#include "tests/support/Stage.h"

#include "AppHost.h"
#include "java/JavaSide.h"
#include "mirel2d/base/Application.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Missing.h"
#include "mirel2d/base/Scheduler.h"
#include "mirel2d/input/EventDispatcher.h"
#include "mirel2d/render/Renderer.h"
#include "mirel2d/scene/LayerColor.h"
#include "mirel2d/scene/Scene.h"
#include "mirel2d/storage/FileUtils.h"
#include "mirel2d/view/OffscreenView.h"
#include "mirel2d/view/WindowView.h"
#include "tests/support/ScreenFlaws.h"
#include "ui/layout/cLayout.h"
#include "ui/popup/BaseZ4Popup.h"
#include "z4/file/Z4FileUtils.h"
#include "z4render/layer/CCZ4UILayer.h"
#include "z4render/node/CCZ4NodeTree.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <ctime>
#include <set>
#include <sstream>
#include <stdexcept>
#include <thread>

using namespace mirel2d;

namespace {

/// How long `waitUntil` sleeps between frames, and so the length of its frames.
constexpr std::chrono::duration<double> kRealTimeFrame{0.002};

/// Its name as a control of the UI that it lies in; empty when it is none.
std::string controlName(const Node& node) {
    const CCZ4UILayer* layer = ccz4GetCCZ4UILayerFromAncestor(&node);
    return layer ? layer->getCommand(&node) : std::string();
}

// A node that is no control has an empty control name, so without the check an empty name would
// match all of those. With it, an empty name matches only nodes that have no name of their own.
bool isCalled(const Node& node, std::string_view name) {
    return node.getName() == name || (!name.empty() && controlName(node) == name);
}

Director& director() {
    return *Director::getInstance();
}

void require(bool holds, const std::string& complaint) {
    if (!holds)
        throw std::runtime_error("stage: " + complaint);
}

/// Stands in for the game when only the engine is wanted.
class EmptyApplication : public Application {
public:
    bool applicationDidFinishLaunching() override {
        FileUtils::setExistenceLookup([](const std::string& name) { return Z4FileUtils::IsFileExist(name); });
        FileUtils::setFullPathLookup(
            [](const std::string& name) { return Z4FileUtils::FindFileBySearchPath(name); });
        director().setWorldDisplayMaxRatio(0.6f);
        director().updateLogicalWorld();
        // The layout takes its design size from the world, so the world's size has to be worked
        // out first.
        cLayout::setDesignSize(director().getWorldSize().width, director().getWorldSize().height);
        cLayout::updateSizeValues();
        director().runWithScene(Scene::create());
        return true;
    }
    void applicationDidEnterBackground() override { director().stopAnimation(); }
    void applicationWillEnterForeground() override { director().startAnimation(); }
};

// False while the dispatcher would count a press here as a second tap, or while the point lies on
// a running popup that is still locked. tap runs frames until neither holds.
bool takesTap(Vec2 point) {
    const auto holdsBack = [point](const BaseZ4Popup* popup) {
        return popup->isRunning() && popup->isLockedForNow() && Stage::boundsOf(popup->getUINode()).contains(point);
    };
    return !director().getEventDispatcher()->isSecondTap(point) &&
           std::ranges::none_of(BaseZ4Popup::s_listOpenBasePopup, holdsBack);
}

// Rounds up to whole frames, but first takes off a millionth of a frame, so that a quotient a hair
// above a whole number does not cost one more. With frames of 1/60 second, 0.25 seconds give 15
// frames and 0.26 seconds, which are 15.6, give 16.
int framesIn(double seconds, double frameSeconds) {
    constexpr double kRounding = 1e-6;
    return static_cast<int>(std::ceil(seconds / frameSeconds - kRounding));
}

// Lists nodes in the order they are drawn: children with a negative z-order, then the node, then
// the other children. Children at -1, 0 and 2 give -1, the node, 0, 2. A hidden node leaves out
// everything below it.
void collectVisible(Node* node, std::vector<Node*>& found) {
    if (!node->isVisible())
        return;
    // The first loop stops at the first child that is not below zero, so the children must be in
    // order by then.
    node->sortAllChildren();
    const Node::Children& children = node->getChildren();
    auto child = children.begin();
    for (; child != children.end() && (*child)->getLocalZOrder() < 0; ++child)
        collectVisible(*child, found);
    found.push_back(node);
    for (; child != children.end(); ++child)
        collectVisible(*child, found);
}

// Goes into hidden nodes as well, unlike collectVisible, so the tree printed for a failed search
// also shows a node that is there but hidden.
void describe(const Node& node, int depth, std::ostream& out) {
    out << std::string(2 * depth, ' ') << node.getDescription();
    if (!node.getName().empty())
        out << " \"" << node.getName() << '"';
    out << ", ";
    PrintTo(Stage::boundsOf(&node), &out);
    out << (node.isVisible() ? "\n" : ", hidden\n");
    for (const auto& child : node.getChildren())
        describe(*child, depth + 1, out);
}

} // namespace

/// The clock, the time zone, the silence and the search path that the program finds around itself.
class Stage::Surroundings {
public:
    explicit Surroundings(const StageOptions& options) {
        setenv("SDL_AUDIODRIVER", "dummy", 1);
        setenv("ZURIV_BASE_URL", "nowhere", 0); // never the server that somebody is playing on
        setenv("TZ", options.timeZone.c_str(), 1);
        tzset();
        Clock::set(options.wallSeconds);
        Z4FileUtils::AddSearchPath(ZURIV_TEST_DATA);
        // Ordinary frames draw no pixels; picture turns this on for the one drawing it needs.
        Renderer::instance().setScreenRasterised(false);
        if (options.strict && options.launchGame) {
            // The set lives as long as the listener, so a name that is asked for in every frame
            // fails the test once. The kind is not part of the key.
            setMissingListener([told = std::set<std::string>()](auto kind, auto name) mutable {
                if (told.emplace(name).second)
                    ADD_FAILURE() << "missing " << kind << ": " << name;
            });
        }
    }
    // These settings belong to the whole process and would otherwise reach the next stage. m_host
    // is declared after m_surroundings and so is destroyed before this runs.
    ~Surroundings() {
        setMissingListener({});
        javaSide() = JavaSide::ofDesktop();
        Renderer::instance().setScreenRasterised(true);
        Z4FileUtils::RemoveSearchPath(ZURIV_TEST_DATA);
        Clock::followSystem();
    }
};

Stage::Spot::Spot(const Node* node)
    : m_point(boundsOf(node).center()), m_node(const_cast<Node*>(node)) {} // which is only held

Stage::Spot::Spot(const std::string& name) {
    Node* node = find(name);
    // The text for require is built even when the condition holds, so the tree is described only
    // after the search has failed.
    if (!node)
        require(false, "nothing visible is named \"" + name + "\" in\n" + tree());
    m_node = node;
    lookAgain();
}

// A spot made from bare coordinates has no node and stays where it is, and a node that is no
// longer running keeps the last place it was seen at.
void Stage::Spot::lookAgain() {
    if (m_node && m_node->isRunning())
        m_point = boundsOf(m_node).center();
}

Stage::Stage(StageOptions options) : m_options(options), m_surroundings(std::make_unique<Surroundings>(options)) {
    require(!Application::getInstance(), "another application is running");
    // The surroundings are in place by now but the program has not started, so it finds the files
    // put here from its first moment.
    if (options.beforeLaunch)
        options.beforeLaunch(m_home);
    launch();
}

void Stage::relaunch() {
    // The old host has to go first: launch would otherwise build the new one while the old one
    // still lives. The home folder and the surroundings stay as they are.
    m_host.reset();
    m_fingers.clear();
    launch();
}

void Stage::launch() {
    m_host = std::make_unique<AppHost>();
    if (!m_options.launchGame)
        new EmptyApplication; // the host finds it and deletes it
    // A test that asks for this driver plays in a real window, which nobody sees and which takes SDL's events.
    const char* driver = std::getenv("SDL_VIDEODRIVER");
    const bool inWindow = driver && std::string_view(driver) == "offscreen";
    const auto openView = [&]() -> GLView* {
        if (inWindow)
            return WindowView::create("stage", m_options.width, m_options.height);
        return OffscreenView::create(m_options.width, m_options.height);
    };
    require(m_host->launch(openView), "the launch failed");
    step();
    if (!m_options.leavesLogo) {
        // findAll sees only visible nodes of the running scene, so the first frame comes before
        // this.
        for (CCZ4Sprite* logo : findAll<CCZ4Sprite>()) {
            logo->playEndTarget({});
            logo->stopAllActions();
        }
    }
}

// Defaulted here and not in the header, because unique_ptr needs the complete types of
// Surroundings and AppHost to delete them.
Stage::~Stage() = default;

// A scene is shown as it is; any other node becomes the child of a new scene.
void Stage::showNode(Node* node) {
    require(node, "null cannot be shown");
    auto* scene = dynamic_cast<Scene*>(node);
    if (!scene) {
        scene = Scene::create();
        scene->addChild(node);
    }
    director().replaceScene(scene);
    step();
}

void Stage::addNode(Node* node) {
    require(node && scene(), "adding needs a node and a running scene");
    scene()->addChild(node);
    step();
}

void Stage::step(int frames) {
    for (int frame = 0; frame < frames; ++frame)
        director().step(kFrameSeconds);
}

void Stage::runFor(double seconds, double frameSeconds) {
    for (int frame = framesIn(seconds, frameSeconds); frame > 0; --frame)
        director().step(frameSeconds);
}

// The condition is tested before the first frame and again after the last, so one that already
// holds costs no time. Ten seconds allow 600 frames and 601 tests.
bool Stage::runUntil(const std::function<bool()>& condition, double seconds) {
    for (int framesLeft = framesIn(seconds, kFrameSeconds); !condition(); --framesLeft) {
        if (framesLeft <= 0)
            return false;
        step();
    }
    return true;
}

bool Stage::waitUntil(const std::function<bool()>& condition, double seconds) {
    for (int framesLeft = framesIn(seconds, kRealTimeFrame.count()); !condition(); --framesLeft) {
        if (framesLeft <= 0)
            return false;
        // Sleeping as long as the frame lasts keeps the game's time near real time, so other
        // threads and sockets get their turn. Ten seconds are 5000 frames.
        std::this_thread::sleep_for(kRealTimeFrame);
        director().step(kRealTimeFrame.count());
    }
    return true;
}

void Stage::tap(Spot spot) {
    while (!takesTap(spot.point())) {
        step();
        // The node may have moved during that frame, and the press must land where it is now.
        spot.lookAgain();
    }
    tapAtOnce(spot);
}

// Does not wait, so two calls in a row can make a double tap. Each call takes two frames, one for
// the press and one for the release.
void Stage::tapAtOnce(Spot spot) {
    press(spot);
    release();
}

void Stage::press(Spot spot, int finger) {
    require(!m_fingers.contains(finger), "the finger is down already");
    const Vec2 pixel = director().glToDeviceScreen(spot.point());
    // Checked before the finger is recorded, so a refused press leaves no finger down. moveTo has
    // no such check, and a drag may leave the screen.
    require(Rect({}, view().getFrameSize()).contains(pixel), "the place to press is not on the screen");
    m_fingers[finger] = pixel;
    view().handleTouch(TouchPhase::Began, finger, pixel);
    step();
}

void Stage::moveTo(Spot spot, int finger) {
    require(m_fingers.contains(finger), "the finger is not down");
    m_fingers[finger] = director().glToDeviceScreen(spot.point());
    view().handleTouch(TouchPhase::Moved, finger, m_fingers[finger]);
    step();
}

void Stage::release(int finger) {
    require(m_fingers.contains(finger), "the finger is not down");
    // Taking the finger out of the map also yields its last place, so a release needs no spot.
    view().handleTouch(TouchPhase::Ended, finger, m_fingers.extract(finger).mapped());
    step();
}

void Stage::drag(Spot from, Spot to, double seconds) {
    press(from);
    // At least one move is made, however short the time, and the last one lands on the target
    // because its fraction is 1. A drag of 300 units in 0.25 seconds moves 20 units in each of 15
    // frames.
    const int frames = std::max(framesIn(seconds, kFrameSeconds), 1);
    for (int frame = 1; frame <= frames; ++frame)
        moveTo(from.point() + (to.point() - from.point()) * (static_cast<float>(frame) / frames));
    release();
}

// The touches are queued, not sent, so that all of them arrive within the one long frame. Their
// pixels are worked out now, before that frame moves anything. A stroke must not be empty, and its
// first place is heard both as the press and as a move.
void Stage::longFrame(double seconds, const std::vector<std::vector<Spot>>& strokes) {
    const auto hear = [this](TouchPhase phase, const Spot& spot) {
        scheduler().runOnMainThread([this, phase, pixel = director().glToDeviceScreen(spot.point())] {
            view().handleTouch(phase, 0, pixel);
        });
    };
    for (const std::vector<Spot>& stroke : strokes) {
        hear(TouchPhase::Began, stroke.front());
        for (const Spot& spot : stroke)
            hear(TouchPhase::Moved, spot);
        hear(TouchPhase::Ended, stroke.back());
    }
    director().step(seconds);
}

void Stage::type(std::string_view text) {
    // In UTF-8 the bytes after a character's first have 10 as their top bits. Of EB AF B8 the last
    // two match, so the three bytes are sent together as one character.
    const auto continuesCharacter = [](char byte) { return (byte & 0xC0) == 0x80; };
    while (!text.empty()) {
        size_t length = 1;
        while (length < text.size() && continuesCharacter(text[length]))
            ++length;
        if (text.front() == '\b')
            view().handleDeleteBackward();
        else
            view().handleText(std::string(text.substr(0, length)));
        text.remove_prefix(length);
    }
    step();
}

void Stage::pressBack() {
    // The topmost popup is asked for again after each frame, since another may have come to the
    // top.
    for (const BaseZ4Popup* top = BaseZ4Popup::topmost(); top && top->isLockedForNow();
         top = BaseZ4Popup::topmost())
        step();
    view().handleBackKey();
    step();
}

void Stage::enterBackground() {
    view().handleBackground(true);
    step();
}

void Stage::enterForeground() {
    view().handleBackground(false);
    step();
}

void Stage::resize(int width, int height) {
    view().handleResize(width, height);
    step();
}

void Stage::setNotch(int top, int bottom) {
    view().handleSafeAreaInsets(0, top, 0, bottom);
    step();
}

void Stage::loseSurface() {
    require(view().recreateSurface(), "no new surface could be made");
    step();
}

Scene* Stage::scene() const {
    return director().getRunningScene();
}

std::vector<Node*> Stage::visibleNodes(Node* root) {
    std::vector<Node*> found;
    if (Node* top = root ? root : director().getRunningScene())
        collectVisible(top, found);
    return found;
}

// Searches from the end of the drawing order, so of several nodes with the name the one on top is
// found.
Node* Stage::find(std::string_view name, Node* root) {
    const std::vector<Node*> nodes = visibleNodes(root);
    const auto last = std::find_if(nodes.rbegin(), nodes.rend(), [&](Node* node) { return isCalled(*node, name); });
    return last == nodes.rend() ? nullptr : *last;
}

Rect Stage::boundsOf(const Node* node) {
    require(node, "null has no place on the screen");
    const Node* parent = node->getParent();
    // A bounding box is given in the parent's coordinates, so the parent's transform leads to the
    // world, not the node's own. A node without a parent is there already.
    return parent ? parent->getNodeToWorldTransform().transform(node->getBoundingBox()) : node->getBoundingBox();
}

std::string Stage::tree(Node* root) {
    std::ostringstream out;
    if (const Node* top = root ? root : director().getRunningScene())
        describe(*top, 0, out);
    return out.str();
}

Picture Stage::picture() {
    Renderer& renderer = Renderer::instance();
    const bool wasRasterised = renderer.isScreenRasterised();
    renderer.setScreenRasterised(true);
    director().drawScene();
    // The pixels have to be read before the old setting returns, and after a drawing with
    // rasterising on, since earlier frames may have left none.
    Picture picture(view().readPixels(), director().getWorldFit());
    renderer.setScreenRasterised(wasRasterised);
    return picture;
}

Picture Stage::shot(const std::string& name) {
    // Without a popup the screen is ready at once. With one, its opening action and the fading of
    // the layer behind it must both be over; that layer may be missing.
    const auto hasOpened = [] {
        const BaseZ4Popup* popup = BaseZ4Popup::topmost();
        const mirel2d::LayerColor* dimming = popup ? popup->getBackColorLayer() : nullptr;
        return !popup || (!popup->isPlayingOpenAction() && (!dimming || dimming->getNumberOfRunningActions() == 0));
    };
    require(runUntil(hasOpened), "the popup never finishes opening");
    Picture taken = picture();
    taken.save(name);
    // The picture is saved first, so it can be looked at when a flaw fails the test. These
    // failures do not stop the test.
    for (const std::string& flaw : screenFlaws())
        ADD_FAILURE() << name << ": " << flaw;
    return taken;
}

int Stage::drawCalls() const {
    return Renderer::instance().getDrawCalls();
}

GLView& Stage::view() const {
    return *director().getGLView();
}
