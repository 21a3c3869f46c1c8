/*
 * Drives the director one fixed frame at a time and checks the order in which scenes enter, are
 * shown, exit and are cleaned up. Scenes carry a probe layer whose calls land in a shared journal:
 * a test requests a change, steps some frames and compares the text. A frame lasts 0.02 s, so
 * frame counts stand for transition times. Reading the journal empties it, so a note missed by one
 * check turns up in the next.
 */
#include "mirel2d/base/Director.h"

#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/audio/AudioEngine.h"
#include "mirel2d/base/Application.h"
#include "mirel2d/scene/TransitionFade.h"
#include "mirel2d/scene/TransitionSlideIn.h"
#include "mirel2d/script/ScriptEngine.h"
#include "mirel2d/storage/FileUtils.h"
#include "mirel2d/storage/UserDefault.h"
#include "tests/engine/EngineTest.h"
#include "tests/support/TempDir.h"

namespace mirel2d::test {
namespace {

Scene* slideIn(float seconds, Scene* incoming) {
    return makeInitialized<TransitionSlideIn>(&TransitionSlideIn::initWithDuration, seconds, incoming);
}

constexpr Size kWorld{480, 880};

void expectNear(const Rect& actual, const Rect& expected) {
    EXPECT_NEAR(actual.minX(), expected.minX(), 0.01);
    EXPECT_NEAR(actual.minY(), expected.minY(), 0.01);
    EXPECT_NEAR(actual.size.width, expected.size.width, 0.01);
    EXPECT_NEAR(actual.size.height, expected.size.height, 0.01);
}

TEST(WorldFitTest, TheWorldIsCentredOnEveryScreen) {
    using enum DisplayMode;
    // ShowAll scales by the tighter side, and the other side shows more than the world. For 360 x
    // 640 the scale is min(360/480, 640/880) = 0.727, so 360 pixels span 495 units, 7.5 extra on
    // either side. At 1920 x 1080 the 0.6 passed below caps width against height: 1080 * 0.6 = 648
    // pixels, starting at 636. Crop takes the larger scale, so 1080 x 2400 shows 396 units of
    // width and loses 42 at either edge. An empty frame counts as one of the world's size.
    const struct {
        Size frame;
        DisplayMode mode;
        Rect viewport;
        Rect logical;
    } cases[] = {
        {{480, 880}, ShowAll, {0, 0, 480, 880}, {0, 0, 480, 880}},
        {{360, 640}, ShowAll, {0, 0, 360, 640}, {-7.5, 0, 495, 880}},
        {{1080, 2400}, ShowAll, {0, 0, 1080, 2400}, {0, -93.33, 480, 1066.67}},
        {{1920, 1080}, ShowAll, {636, 0, 648, 1080}, {-24, 0, 528, 880}},
        {{0, 0}, ShowAll, {0, 0, 480, 880}, {0, 0, 480, 880}},
        {{1080, 2400}, Stretch, {0, 0, 1080, 2400}, {0, 0, 480, 880}},
        {{1080, 2400}, Crop, {0, 0, 1080, 2400}, {42, 0, 396, 880}},
        {{1080, 2400}, FitHeight, {0, 0, 1080, 2400}, {42, 0, 396, 880}},
        {{360, 640}, FitWidth, {0, 0, 360, 640}, {0, 13.33, 480, 853.33}},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(testing::Message()
                     << each.frame.width << " x " << each.frame.height << ", mode " << int(each.mode));
        const WorldFit fit = WorldFit::compute(each.frame, kWorld, each.mode, 0.6f);
        expectNear(fit.viewport, each.viewport);
        expectNear(fit.logical, each.logical);

        // Device y runs down from the top while world y runs up, so device y 0 belongs to maxY.
        const Vec2 deviceTopLeft{each.viewport.minX(), 0};
        const Vec2 worldTopLeft{each.logical.minX(), each.logical.maxY()};
        EXPECT_LT((fit.toWorld(deviceTopLeft) - worldTopLeft).length(), 0.05);
        EXPECT_LT((fit.toDevice(kWorld.center()) - fit.frame.center()).length(), 0.05);
    }
}

class DirectorTest : public EngineTest {
protected:
    /// A scene that its owner keeps, with one layer that notes its life.
    RefPtr<Scene> makeScene(const std::string& name) {
        auto made = makeRef<Scene>();
        // Cleanup removes the timer while a mere exit leaves it, so hasTimer can tell the two
        // apart later. The updates themselves stay out of the journal.
        add(made, name)->on("enter")->on("shown")->on("exit")->scheduleUpdate();
        return made;
    }

    // Meant for scenes from makeScene, whose first child is a Probe: the cast is unchecked and
    // front() needs a child.
    static Probe* layerOf(Scene* scene) { return static_cast<Probe*>(scene->getChildren().front().get()); }
    static bool hasTimer(Scene* scene) { return layerOf(scene)->isScheduled(&Node::update); }

    // The scene changes in the first step, not in the request. The check before stepping also
    // fails on notes left from earlier, so the journal must be empty on entry.
    std::string change(Scene* next, int frames = 1) {
        director.replaceScene(next);
        EXPECT_EQ(journal.take(), "") << "nothing happens inside the call";
        step(frames);
        return journal.take();
    }
};

TEST_F(DirectorTest, AFrameRunsItsStagesInOrder) {
    Probe* probe = add(scene, "a")->on("update")->on("draw");
    probe->scheduleUpdate();
    probe->runAction(CallFunc::create([&] { journal.note("action"); }));
    director.getScheduler()->runOnMainThread([&] { journal.note("posted"); });
    // Nothing but the autorelease pool holds this probe, so its death marks the point where the
    // frame drains the pool.
    makeAutoreleased<Probe>(journal, "loose")->on("died");
    step();
    EXPECT_EQ(journal.take(), "posted a.update action a.draw loose.died");

    director.stopAnimation();
    step();
    EXPECT_EQ(journal.take(), "");
}

TEST_F(DirectorTest, TheSafeAreaLeavesOutTheMargins) {
    struct Phone : Application {
        bool applicationDidFinishLaunching() override { return true; }
    } phone;
    EXPECT_EQ(director.getSafeAreaRect(), director.getLogicalRect());
    phone.changeDisplayMargins(1, 40, 2, 10);
    director.updateLogicalWorld();
    // 480 x 880 less 1 at the left, 40 at the top, 2 at the right and 10 at the bottom leaves 477
    // x 830 from (1, 10).
    expectNear(director.getSafeAreaRect(), {1, 10, 477, 830});
}

TEST_F(DirectorTest, AReplacedSceneIsCleanedUpUnlessItIsRunAgain) {
    const auto a = makeScene("a");
    const auto b = makeScene("b");
    // The next request replaces this one before a frame has run, so b does not enter.
    director.replaceScene(b);
    EXPECT_EQ(change(a), "a.enter a.shown");
    EXPECT_EQ(change(a), "a.exit a.enter a.shown");
    // Here a is both the outgoing and the incoming scene. It must exit and enter once and keep its
    // timer, as the end of the slide would otherwise clean up the scene it has just shown.
    EXPECT_EQ(change(slideIn(0.1f, a), 10), "a.exit a.enter a.shown");
    EXPECT_TRUE(hasTimer(a));
    EXPECT_EQ(change(b), "a.exit b.enter b.shown");
    EXPECT_FALSE(hasTimer(a));
}

TEST_F(DirectorTest, ASlideShowsBothScenesAndHoldsInputBack) {
    const auto a = makeScene("a");
    const auto b = makeScene("b");
    change(a);
    KeyListener* keys = KeyListener::create();
    keys->onKeyReleased = [&](KeyCode, Event*) { journal.note("key"); };
    events.addEventListenerWithFixedPriority(keys, -1);
    Scene* slide = slideIn(0.1f, b);
    // Two frames leave the slide under way: b has entered but is not shown, and a has not exited.
    // b moves in from the left, from -480 towards 0.
    EXPECT_EQ(change(slide, 2), "b.enter");
    EXPECT_EQ(director.getRunningScene(), slide);
    EXPECT_GT(b->getPositionX(), -480);
    EXPECT_LT(b->getPositionX(), 0);

    layerOf(a)->on("draw");
    layerOf(b)->on("draw");
    events.dispatchKeyReleased(KeyCode::Back);
    step();
    EXPECT_EQ(journal.take(), "a.draw b.draw");

    // Hidden layers are not drawn, which keeps draw notes out of the closing frames. With the five
    // below, eight frames or 0.16 s have passed, beyond the 0.1 s of the slide.
    layerOf(a)->setVisible(false);
    layerOf(b)->setVisible(false);
    step(5);
    events.dispatchKeyReleased(KeyCode::Back);
    EXPECT_EQ(journal.take(), "a.exit b.shown key");
    EXPECT_EQ(director.getRunningScene(), b);
    EXPECT_EQ(b->getPosition(), Vec2());
    EXPECT_FALSE(hasTimer(a));
}

TEST_F(DirectorTest, AFingerLiftedDuringATransitionPressesNothing) {
    Probe* button = add(scene, "button")->on("ended")->on("cancelled");
    button->claims = true;
    button->setTouchEnabled(true);
    touch(TouchPhase::Began);
    director.replaceScene(slideIn(1, Scene::create()));
    // The claim is cancelled with the scene change, so the Ended that follows finds no claimant.
    step();
    touch(TouchPhase::Ended);
    EXPECT_EQ(journal.take(), "button.cancelled");
}

TEST_F(DirectorTest, AFadeSwapsTheScenesAtItsMidpoint) {
    const auto a = makeScene("a");
    const auto b = makeScene("b");
    change(a);
    // 25 frames make at most 0.5 s, the edge of the swap: the veil is nearly opaque and a is still
    // the visible scene. Two more cross the midpoint, and the last 25 bring the total to 1.04 s,
    // past the end.
    EXPECT_EQ(
        change(makeInitialized<TransitionFade>(&TransitionFade::initWithDuration, 1.f, b.get(), Color3B{}), 25),
        "b.enter");
    EXPECT_TRUE(a->isVisible() && !b->isVisible());
    EXPECT_GT(director.getRunningScene()->getChildByTag(TransitionFade::kVeilTag)->getOpacity(), 240);
    step(2);
    EXPECT_TRUE(!a->isVisible() && b->isVisible());
    step(25);
    EXPECT_EQ(journal.take(), "a.exit b.shown");
    EXPECT_TRUE(a->isVisible()) << "it will be run again";
}

TEST_F(DirectorTest, ATransitionMayBeCutShortByAnother) {
    const auto a = makeScene("a");
    const auto b = makeScene("b");
    change(a);
    EXPECT_EQ(change(slideIn(0.1f, b), 2), "b.enter");
    // The first slide is ended early: a exits as its outgoing scene and enters again as the
    // incoming one. b is never noted as shown; it stays entered, moves back to the origin and
    // becomes the outgoing scene.
    EXPECT_EQ(change(slideIn(1, a), 20), "a.exit a.enter");
    EXPECT_EQ(b->getPosition(), Vec2());
    step(40);
    EXPECT_EQ(journal.take(), "b.exit a.shown");
    EXPECT_TRUE(hasTimer(a));
    EXPECT_FALSE(hasTimer(b));
}

TEST_F(DirectorTest, EndTakesEverythingDownAndAllowsANewStart) {
    change(makeScene("a"));
    change(slideIn(1, makeScene("b")));
    events.addCustomEventListener("event", [&](CustomEvent*) { journal.note("event"); });
    // The hook runs after both scenes have exited but while listeners are still registered, so its
    // note comes last.
    Director::setEndOfRunHook([&] { events.dispatchCustomEvent("event"); });
    director.pause();
    director.requestEnd();
    director.end();
    EXPECT_EQ(journal.take(), "a.exit b.exit event");
    EXPECT_EQ(director.getRunningScene(), nullptr);
    EXPECT_FALSE(director.isPaused() || director.isEndRequested());

    // A listener that outlived end would leave a note here, and change would fail on it before
    // stepping.
    events.dispatchCustomEvent("event");
    EXPECT_EQ(change(makeScene("c")), "c.enter c.shown");
}

TEST_F(DirectorTest, EndLeavesNoServiceBehind) {
    struct Interpreter : ScriptEngine {
        ScriptType getScriptType() const override { return ScriptType::Lua; }
        int executeString(const char*) override { return 0; }
        int executeScriptFile(const char*) override { return 0; }
        int executeGlobalFunction(const char*) override { return 0; }
    };
    const TempHome home;
    ScriptEngineManager::setScriptEngine(std::make_unique<Interpreter>());
    FileUtils::setExistenceLookup([](const std::string&) { return true; });
    AudioEngine::getInstance()->setEffectsVolume(0.5f);
    // A value set this late must still reach the file, so the preferences have to be written after
    // the hook has run.
    Director::setEndOfRunHook([] { UserDefault::getInstance()->setBool("late", true); });
    // Still waiting when end comes; the step afterwards shows that it was dropped.
    director.getScheduler()->runOnMainThread([&] { journal.note("posted"); });
    director.end();
    step();

    EXPECT_EQ(journal.take(), "");
    EXPECT_EQ(ScriptEngineManager::getScriptEngine(), nullptr);
    EXPECT_FALSE(FileUtils::isFileExist("nothing.png"));
    EXPECT_EQ(AudioEngine::getInstance()->getEffectsVolume(), 1);
    EXPECT_NE(home.read("preferences.ini").find("late"), std::string::npos);
}

} // namespace
} // namespace mirel2d::test
