/*
 * Tests the actions that move, fade and time nodes, and the curves that ease them. The fixture
 * owns a node and an ActionManager, and step() plays one frame of a chosen length, so long and
 * uneven frames can be tried exactly. Callbacks made by note() write letters into a string, which
 * shows what ran and in which order.
 */
#include "mirel2d/actions/ActionManager.h"
#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/actions/Ease.h"
#include "mirel2d/actions/NodeActions.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/scene/Node.h"

#include <gtest/gtest.h>

#include <string>

using namespace mirel2d;

namespace {

class Actions : public testing::Test {
protected:
    void TearDown() override { drainAutoreleasePool(); }

    void run(Action* action) { manager.addAction(action, node, false); }
    // Emptying the pool after the update frees finished actions within the same step, which the
    // count of living objects depends on.
    void step(float seconds) {
        manager.update(seconds);
        drainAutoreleasePool();
    }
    CallFunc* note(char letter) {
        return CallFunc::create([this, letter] { notes += letter; });
    }

    RefPtr<Node> node = makeRef<Node>();
    ActionManager manager;
    std::string notes;
};

TEST_F(Actions, PropertiesPassTheMiddleAndEndExactly) {
    node->setPosition(10, 20);
    node->setScale(2);
    node->setRotation(350);
    // The tint lasts only half as long as the rest, so it must be complete at the first check.
    run(Spawn::create({MoveTo::create(1, {30, 0}), ScaleTo::create(1, 4, 1), RotateTo::create(1, 10),
                       FadeOut::create(1), makeAutoreleased<TintTo>(0.5f, Color3B{55, 255, 0})}));

    step(0.5f);
    EXPECT_EQ(node->getPosition(), (Vec2{20, 10}));
    EXPECT_EQ(node->getScaleX(), 3);
    // From 350 to 10 the short way is 20 degrees, and half of it reaches 360, which reads as 0.
    EXPECT_EQ(node->getRotation(), 0) << "the short way leads through 0";
    // Half of 255 is 127.5, cut down to 127.
    EXPECT_EQ(node->getOpacity(), 127);
    EXPECT_EQ(node->getColor(), (Color3B{55, 255, 0}));

    step(7);
    EXPECT_EQ(node->getPosition(), (Vec2{30, 0}));
    EXPECT_EQ(node->getScaleY(), 1);
    EXPECT_EQ(node->getRotation(), 10);
    EXPECT_EQ(node->getOpacity(), 0);
    EXPECT_EQ(manager.getNumberOfRunningActions(), 0u);
}

// Both moves change the same position, so each must add its own share and not write an absolute
// place. The shorter one ends inside the second step.
TEST_F(Actions, MovesAddUp) {
    run(MoveBy::create(1, {100, 0}));
    run(MoveBy::create(0.75f, {0, 30}));
    step(0.4f);
    step(0.6f);
    EXPECT_NEAR(node->getPositionX(), 100, 1e-3);
    EXPECT_NEAR(node->getPositionY(), 30, 1e-3);
}

TEST_F(Actions, SequenceSkipsNothingInALongFrameAndWaitsForNoEmptyStep) {
    // The negative delay, the null entry and the fade of length 0 take no time, so one step of 0
    // gets as far as the real delay after 'b'.
    run(Sequence::create({note('a'), DelayTime::create(-1), Hide::create(), nullptr, FadeTo::create(0, 9),
                          note('b'), DelayTime::create(1), note('c'), MoveBy::create(1, {8, 0}), Show::create(),
                          note('d')}));
    EXPECT_EQ(notes, "") << "nothing is called inside runAction";
    step(0);
    EXPECT_EQ(notes, "ab");
    EXPECT_FALSE(node->isVisible());
    EXPECT_EQ(node->getOpacity(), 9);
    step(60);
    EXPECT_EQ(notes, "abcd");
    EXPECT_TRUE(node->isVisible());
    EXPECT_EQ(node->getPositionX(), 8);
}

TEST_F(Actions, OwnActionIsDoneInItsLastUpdateAlsoWhenNested) {
    struct Probe : ActionInterval {
        using ActionInterval::ActionInterval;
        // Notes the progress if isDone() already holds during the update, otherwise -1.
        void update(float progress) override { doneAt.push_back(isDone() ? progress : -1); }
        std::vector<float> doneAt;
    };
    const auto probe = makeRef<Probe>(0.3f);
    run(Sequence::create(
        {DelayTime::create(0.1f), Ease::create(Curve::ExponentialOut, probe), DelayTime::create(1)}));
    for (int i = 0; i < 4; ++i)
        step(0.25f);
    // The probe runs from 0.1 s to 0.4 s. The frame at 0.25 s finds it unfinished, the one at 0.5
    // s ends it, and later frames do not reach it.
    EXPECT_EQ(probe->doneAt, (std::vector<float>{-1, 1}));
}

TEST_F(Actions, CallbackThatStopsItsSequenceEndsIt) {
    // This removes the running sequence and also the waiting 'z', so of all the letters only 'n'
    // may appear.
    const auto replace = [this](Node* target) {
        manager.removeAllActionsFromTarget(target);
        run(note('n'));
    };
    run(Sequence::create({Spawn::create({CallFunc::create(replace), note('x')}), note('y')}));
    run(note('z'));
    step(1);
    EXPECT_EQ(notes, "") << "an action started by a callback waits for the next frame";
    step(1);
    EXPECT_EQ(notes, "n");
}

// The callback drops the fixture's only reference while the sequence still has a Hide to run on
// that node. Afterwards one object fewer lives than before the sequence was made, so the actions
// are gone too.
TEST_F(Actions, CallbackMayReleaseItsNode) {
    const int living = Ref::livingCount();
    run(Sequence::create({CallFunc::create([this] { node.reset(); }), Hide::create()}));
    step(1);
    EXPECT_EQ(Ref::livingCount(), living - 1);
}

TEST_F(Actions, TagsAndPause) {
    for (const char letter : {'a', 'b', 'c'}) {
        Action* action = note(letter);
        action->setTag(letter == 'c' ? 7 : -1061138429);
        manager.addAction(action, node, true);
    }
    // 'a' and 'b' share this tag and only the first is removed. The tag 8 belongs to no action and
    // must change nothing.
    manager.removeActionByTag(-1061138429, node);
    manager.removeActionByTag(8, node);
    step(1);
    EXPECT_EQ(notes, "");
    EXPECT_NE(manager.getActionByTag(7, node), nullptr);
    manager.resumeTarget(node);
    step(0);
    EXPECT_EQ(notes, "bc");
    EXPECT_EQ(manager.getActionByTag(7, node), nullptr);
}

TEST_F(Actions, RepeatForeverLosesNoTimeBetweenRounds) {
    run(RepeatForever::create(RotateBy::create(2, 160)));
    for (int i = 0; i < 10; ++i)
        step(0.7f);
    // Ten steps of 0.7 s are 7 s, at 160 degrees in 2 s. A round ends in the middle of a step, and
    // its remainder must count for the next round.
    EXPECT_NEAR(node->getRotation(), 7 * 80, 0.01);
}

// The points are easy to work out by hand: ExponentialOut at 0.2 is 1 - 2^-2 = 0.75, and
// QuarticOut at 0.5 is 1 - 0.5^4 = 0.9375. An empty parameter tests the curve's default.
TEST(Easing, CurvesPassThroughKnownPoints) {
    const struct {
        Curve curve;
        std::optional<float> parameter;
        float progress, expected;
    } cases[] = {
        {Curve::SineIn, {}, 2.f / 3, 0.5f},     {Curve::SineOut, {}, 1.f / 3, 0.5f},
        {Curve::ExponentialIn, {}, 0.9f, 0.5f}, {Curve::ExponentialOut, {}, 0.2f, 0.75f},
        {Curve::QuarticOut, {}, 0.5f, 0.9375f}, {Curve::RateOut, 1.f, 0.3f, 0.3f},
        {Curve::RateOut, {}, 0.25f, 0.5f},      {Curve::ElasticIn, 0.4f, 0.8f, -0.25f},
        {Curve::ElasticOut, 0.4f, 0.2f, 1.25f}, {Curve::ElasticOut, {}, 0.3f, 0.875f},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(static_cast<int>(c.curve));
        EXPECT_NEAR(ease(c.curve, c.progress, c.parameter), c.expected, 1e-4);
        // The ends must be exact, not near, or an eased action would stop beside its target.
        EXPECT_EQ(ease(c.curve, 0, c.parameter), 0);
        EXPECT_EQ(ease(c.curve, 1, c.parameter), 1);
    }
}

} // namespace
