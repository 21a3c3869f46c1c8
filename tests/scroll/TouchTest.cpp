/*
 * Plays fingers and wheel turns into a scrolling list, then checks how far the list went and what
 * its delegate heard. show() puts a fresh list on the stage, at() turns a distance along the list
 * into a point to touch, and scrolled() reads the outcome from the first square. The listener's
 * log outlives a call to show(), so within a test it covers earlier lists too. Glides and returns
 * need time, which is moved on with runFor(), step() or longFrame().
 */
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Scheduler.h"
#include "mirel2d/input/Wheel.h"
#include "mirel2d/scene/Scene.h"
#include "mirel2d/view/GLView.h"
#include "tests/scroll/ScrollTest.h"

#include <algorithm>

using namespace mirel2d;

TEST_P(ScrollTest, ADragStartsAtTwentyUnitsAndARestingFingerDoesNotFling) {
    show(20);
    stage.press(at(300));
    stage.moveTo(at(281));
    EXPECT_EQ(scrolled(), 0);
    stage.moveTo(at(279));
    // The way counts from the press, not from where the drag began: 300 - 279 = 21.
    EXPECT_NEAR(scrolled(), 21, 0.01);

    // A second finger comes and goes during the drag. It must neither move the list nor end the
    // first finger's hold: 300 - 100 = 200 in the end.
    stage.press(at(20), 1);
    stage.moveTo(at(390), 1);
    stage.release(1);
    stage.moveTo(at(100));
    stage.runFor(0.2);
    stage.release();
    stage.runFor(1);
    EXPECT_NEAR(scrolled(), 200, 0.01);
    EXPECT_EQ(listener.heard, Log{"lifted 0"});
}

TEST_P(ScrollTest, TheWheelReadsOnAndBackBetweenTheEnds) {
    show(8);
    // Eight squares of 100 in a window of 400 leave 400 to scroll, so 150 + 1000 stops at 400 and
    // 350 - 1000 at 0.
    for (const auto& [distance, place] : {std::pair{150, 150}, {1000, 400}, {-50, 350}, {-1000, 0}}) {
        Wheel{at(100), static_cast<float>(distance)}.dispatch();
        EXPECT_EQ(scrolled(), place);
    }

    show(8, 20);
    // From 420 a column turned back by 5 lands on 395 and not on 415: the gap past the last square
    // is skipped, and the 5 count from 400.
    for (const auto& [distance, place] :
         {std::pair{5, 5}, {1000, vertical() ? 420 : 400}, {-5, 395}, {-1000, -20}}) {
        Wheel{at(100), static_cast<float>(distance)}.dispatch();
        EXPECT_EQ(scrolled(), place) << "the gap at an end holds no short turn back";
    }
}

TEST_P(ScrollTest, AFlingGlidesOnUntilAFingerCatchesIt) {
    show(100);
    stage.press(at(300));
    stage.runFor(1);
    stage.moveTo(at(250));
    stage.runFor(4 * Stage::kFrameSeconds);
    stage.moveTo(at(190));
    const std::int64_t now = Clock::monotonicMicros();
    // Entry 0 is the press, a second old and too early for 0.15 s; entry 1 is the move to 250.
    // Seen from a second later no entry is recent enough, hence -1.
    EXPECT_EQ(list->findTouchHistoryIndex(now, 0.15f), 1);
    EXPECT_EQ(list->findTouchHistoryIndex(now + 1'000'000, 0.15f), -1);
    stage.release();
    stage.runFor(1);
    // The last 60 units took 0.1 s: 60 x 1.7 x 0.15 / 0.1 = 153.
    EXPECT_NEAR(scrolled(), 110 + 153, 0.1);

    const size_t timers = Node::getScheduler()->getTimerCount();
    stage.drag(at(100), at(180), 0.1);
    stage.press(at(100));
    const float caught = scrolled();
    stage.runFor(1);
    EXPECT_EQ(scrolled(), caught);
    EXPECT_EQ(Node::getScheduler()->getTimerCount(), timers);
    // 2 is a lift that flings the list on, 1 a lift that flings it back. The finger that caught
    // the list is still down and adds nothing.
    EXPECT_EQ(listener.heard, (Log{"lifted 2", "lifted 1"}));
}

TEST_P(ScrollTest, AStrokeThatWasHeardInOneLongFrameTookAllOfIt) {
    show(100);
    stage.longFrame(0.3, {{at(300), at(250), at(200)}});
    stage.runFor(1);
    EXPECT_NEAR(scrolled(), 100 + 100 * 1.7 * 0.15 / 0.3, 0.1);

    // The finger is lifted a frame later.
    show(100);
    stage.press(at(300));
    scheduler().runOnMainThread([&] {
        for (const float place : {250, 200})
            stage.view().handleTouch(TouchPhase::Moved, 0, Director::getInstance()->glToDeviceScreen(at(place)));
    });
    stage.longFrame(0.3, {});
    stage.moveTo(at(200));
    stage.release();
    stage.runFor(1);
    // Just the 50 units between the two moves feed the fling: 50 x 1.7 x 0.15 / 0.3 = 42.5, on top
    // of the 100 dragged.
    EXPECT_NEAR(scrolled(), 100 + 50 * 1.7 * 0.15 / 0.3, 0.1);
}

TEST_P(ScrollTest, AFlingOvershootsTheEndALittleAndComesBack) {
    show(8);
    stage.drag(at(390), at(90), 0.15);
    float furthest = 0;
    // The peak is passed during the movement, so it has to be sampled frame by frame.
    for (int frame = 0; frame < 60; ++frame, stage.step())
        furthest = std::max(furthest, scrolled());
    EXPECT_NEAR(furthest, 400 + 18, 2);
    EXPECT_NEAR(scrolled(), 400, 0.01);
    EXPECT_EQ(listener.heard, (Log{"lifted 2", vertical() ? "ends bottom" : "ends top"}));
}

TEST_P(ScrollTest, PullingBeyondTheStartIsDampedAndSpringsBack) {
    for (const int count : {2, 20}) {
        show(count, 6);
        stage.press(at(50));
        stage.moveTo(at(150));
        const float pulled = scrolled();
        stage.moveTo(at(200));
        // Beyond the start, 50 units of the finger move the list by 50 x 0.3 = 15. scrolled()
        // falls below zero there, hence the order of the difference.
        EXPECT_NEAR(pulled - scrolled(), 15, 0.01);
        stage.release();
        stage.runFor(0.1);
        EXPECT_NEAR(scrolled(), -6, 0.01) << count << " items";
    }
}

TEST_P(ScrollTest, AListThatShowsBothEndsComesBackExactly) {
    show(2);
    stage.press(at(50));
    stage.moveTo(at(100));
    stage.release();
    stage.runFor(0.1);
    EXPECT_NEAR(scrolled(), 0, 0.01);
}

TEST_P(ScrollTest, ATapReportsTheEndsUnlessToldNotTo) {
    show(2);
    for (const auto& [place, isOnItem] : {std::pair{150.f, true}, {250.f, false}}) {
        Touch touch(0, at(place));
        EXPECT_EQ(list->checkTouchScrollChild(&touch), isOnItem);
    }
    stage.tap(at(50));
    list->setIsEnableSimpleTouchScrolling(false);
    stage.tap(at(50));
    EXPECT_EQ(listener.heard, (Log{"ends top bottom", "lifted 0", "lifted 0"}));
}

TEST_P(ScrollTest, TakesNoTouchThatIsNotMeantForIt) {
    const std::function<void()> obstacles[] = {
        [&] { list->setTouchEnable(false); },      [&] { list->setIsTouchEnabled(false); },
        [&] { stage.scene()->setVisible(false); }, [&] { list->setClippingRect({0, 0, 20, 20}); },
        [&] { stage.show(Scene::create()); },
    };
    for (const auto& obstacle : obstacles) {
        show(20);
        // The last obstacle puts another scene on the stage; this reference keeps the list alive
        // through the drag in that case too.
        const RefPtr<Node> held(list);
        obstacle();
        stage.drag(at(300), at(100));
        EXPECT_EQ(listener.heard, Log()) << "case " << &obstacle - obstacles;
    }
}

TEST_P(ScrollTest, TheDelegateMayDestroyTheList) {
    stage.show(Scene::create());
    const int living = Ref::livingCount();
    // The first call is the lift, the second the arrival at the end. A call made after the list
    // was removed would raise the number heard.
    for (const size_t fatalCall : {1, 2}) {
        show(6);
        listener.heard.clear();
        listener.then = [&] {
            if (listener.heard.size() == fatalCall)
                list->removeFromParent();
        };
        stage.drag(at(390), at(290), 0.05);
        stage.runFor(1);
        EXPECT_EQ(listener.heard.size(), fatalCall);
        EXPECT_EQ(Ref::livingCount(), living);
    }
}
