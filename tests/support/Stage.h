#pragma once

#include "mirel2d/base/Geometry.h"
#include "mirel2d/scene/Node.h"
#include "tests/support/Picture.h"
#include "tests/support/TempDir.h"

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class AppHost;

namespace mirel2d {
class GLView;
class Scene;
} // namespace mirel2d

struct StageOptions {
    /// The screen, in pixels.
    int width = 480;
    int height = 880;
    /// False leaves the game out: only the engine runs, with the game's world and an empty scene.
    bool launchGame = true;
    /// The set clock starts at 2025-06-15 12:00:00 in the stage's time zone.
    int64_t wallSeconds = 1'749'956'400;
    /// As the TZ variable takes it; this one is nine hours ahead of UTC.
    std::string timeZone = "KST-9";
    /// The test fails when the game asks for an art file, scene, control, text or sound that is not there.
    bool strict = true;
    /// False keeps the game on its logo, where it needs no server; see Journey.h for the way on.
    bool leavesLogo = false;
    /// Runs just before the launch, to put files into the player's folder.
    std::function<void(const TempDir& home)> beforeLaunch = {};
};

/// The real program on an offscreen surface, with a set clock, an empty player's folder and tests/data as a search
/// path. Time passes only when the test lets it. Points are in world units (480 x 880, y upwards).
///
///     Stage stage;
///     auto* form = stage.show(SignUpForm::create());
///     stage.tap("<input>name");
///     stage.type("mirae\n");
///     ASSERT_TRUE(stage.runUntil([&] { return stage.find("<btn>ok"); }));
///     stage.picture().save("sign_up");
///
/// What cannot be done (no such control, no surface) throws, which fails the test and says why. There is one stage
/// at a time; let go of nodes before it ends. Every frame frees the new nodes that nobody holds yet.
class Stage {
public:
    static constexpr double kFrameSeconds = 1.0 / 60;

    /// A place on the screen: a point, or the middle of a node or of the control that `find` gives for a name.
    class Spot {
    public:
        Spot(float x, float y) : m_point{x, y} {}
        Spot(mirel2d::Vec2 point) : m_point(point) {}
        Spot(const mirel2d::Node* node);
        Spot(const std::string& name);
        Spot(const char* name) : Spot(std::string(name)) {}
        mirel2d::Vec2 point() const { return m_point; }
        /// Follows a node that has moved since.
        void lookAgain();

    private:
        mirel2d::Vec2 m_point;
        mirel2d::RefPtr<mirel2d::Node> m_node;
    };

    /// Launches and runs the first frame.
    explicit Stage(StageOptions options = {});
    ~Stage();
    Stage(const Stage&) = delete;
    Stage& operator=(const Stage&) = delete;

    /// Makes a scene the running one, or puts any other node into a new empty scene; then runs a frame.
    template <class T>
    T* show(T* node) {
        showNode(node);
        return node;
    }
    /// Adds a node on top of the running scene; then runs a frame.
    template <class T>
    T* add(T* node) {
        addNode(node);
        return node;
    }

    // Time. These frames are visited and their commands played, but not rasterised, so they are cheap.

    void step(int frames = 1);
    /// Frames until that much time has passed. Longer frames make long waits cheaper: `runFor(600, 1.0)`.
    void runFor(double seconds, double frameSeconds = kFrameSeconds);
    /// Frames until the condition holds; false when it does not within that much of the game's time.
    [[nodiscard]] bool runUntil(const std::function<bool()>& condition, double seconds = 10);
    /// The same at the pace of real time, for what threads and sockets bring.
    [[nodiscard]] bool waitUntil(const std::function<bool()>& condition, double seconds = 10);

    // The player. Each of these is followed by a frame.

    /// Waits as a person does: until a question can be answered, and for more than a double tap where something
    /// else has come under the finger.
    void tap(Spot spot);
    void tapAtOnce(Spot spot);
    void press(Spot spot, int finger = 0);
    void moveTo(Spot spot, int finger = 0);
    /// Lifts the finger where it is.
    void release(int finger = 0);
    /// Presses, moves evenly for that long and releases at full speed: a fling. For a drag that comes to rest, use
    /// `press`, `moveTo`, `runFor` and `release`.
    void drag(Spot from, Spot to, double seconds = 0.25);
    /// One frame of that length, as on a busy machine. Each stroke is a finger's way from its press to its release,
    /// and a tap has one place. They are all heard when the frame begins.
    void longFrame(double seconds, const std::vector<std::vector<Spot>>& strokes);
    /// Types UTF-8 text, a character at a time; '\n' is the enter key and '\b' the backspace key.
    void type(std::string_view text);
    void pressBack();

    // The device. Each of these is followed by a frame.

    void enterBackground();
    void enterForeground();
    void resize(int width, int height);
    /// Pixels at the top and the bottom that a notch and a system bar cover.
    void setNotch(int top, int bottom = 0);
    /// Destroys the GL context and makes a new one.
    void loseSurface();
    /// Takes the program down and launches it again, with the same folder and the same clock.
    void relaunch();

    // What is there

    mirel2d::Scene* scene() const;
    /// The visible node or control of that name that is drawn last, in the running scene or below `root`; null when
    /// there is none.
    static mirel2d::Node* find(std::string_view name, mirel2d::Node* root = nullptr);
    /// The visible nodes of a class, in drawing order.
    template <class T>
    static std::vector<T*> findAll(mirel2d::Node* root = nullptr) {
        std::vector<T*> found;
        for (mirel2d::Node* node : visibleNodes(root)) {
            if (auto* match = dynamic_cast<T*>(node))
                found.push_back(match);
        }
        return found;
    }
    /// A node's bounding box in the world.
    static mirel2d::Rect boundsOf(const mirel2d::Node* node);
    /// One line for each node: class, tag, name, place in the world, and whether it is hidden.
    static std::string tree(mirel2d::Node* root = nullptr);

    /// Draws the scene as it is now, letting no time pass.
    Picture picture();
    /// Saves a picture of a screen, once its popup has finished opening. The test fails for each of its
    /// `screenFlaws`.
    Picture shot(const std::string& name);
    /// GL draw calls of the last frame or picture.
    int drawCalls() const;

    /// For the clipboard and the height of the soft keyboard.
    mirel2d::GLView& view() const;
    /// The player's folder.
    const TempDir& home() const { return m_home; }

private:
    class Surroundings;

    static std::vector<mirel2d::Node*> visibleNodes(mirel2d::Node* root);
    void launch();
    void showNode(mirel2d::Node* node);
    void addNode(mirel2d::Node* node);

    StageOptions m_options;
    TempHome m_home;
    std::unique_ptr<Surroundings> m_surroundings;
    std::unique_ptr<AppHost> m_host;
    std::map<int, mirel2d::Vec2> m_fingers; ///< where each one is, in pixels
};
