/*
 * Plays sprite actors from the shared test file and checks what is left once time has passed. The
 * tests of playing show an actor, start its animation or actions, let the stage run and then look
 * at which actors remain and in what state. The first two follow the handover prepared by
 * addNextSpr, with the next actor present and with it taken away. The last test needs no running
 * time: it queries the file and asks a layer for its controls by type.
 */
#include "WidgetTest.h"
#include "mirel2d/actions/NodeActions.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/scene/Scene.h"
#include "ui/widgets/CCZ4SpriteACT.h"

using namespace mirel2d;

namespace {

using ActorTest = WidgetTest;

/// It plays for 0.2 seconds.
CCZ4SpriteACT* spark() {
    return CCZ4SpriteACT::spriteMultiSceneWithFile(kFile, "spark");
}

TEST_F(ActorTest, AVolatileActorHandsItsPlaceToTheNext) {
    CCZ4SpriteACT* first = spark();
    CCZ4SpriteACT* second = spark();
    CCZ4SpriteACT* current = first;
    // The successor loops, so it is still playing when the test looks at it 0.3 seconds after the
    // start.
    second->setAniPlayLoop(true);
    // The handover writes the successor into `current`, so that variable must outlive it.
    first->addNextSpr(second, &current, 1);
    first->setCopyPosition(true);
    first->setPosition(30, 40);
    first->setColor({1, 2, 3});
    stage.scene()->addChild(first, 5, 77);
    first->playAnimationVisible(true, false);
    // Halfway through the 0.2 seconds the successor must not be on the stage yet.
    stage.runFor(0.1);
    EXPECT_EQ(Stage::findAll<CCZ4SpriteACT>(), std::vector{first});

    stage.runFor(0.2);
    ASSERT_EQ(Stage::findAll<CCZ4SpriteACT>(), std::vector{second});
    EXPECT_EQ(current, second);
    EXPECT_EQ(stage.scene()->getChildByTag(77), second);
    EXPECT_EQ(second->getLocalZOrder(), 5);
    EXPECT_EQ(second->getPosition(), (Vec2{30, 40}));
    EXPECT_EQ(second->getColor(), (Color3B{1, 2, 3}));
    EXPECT_TRUE(second->aniIsPlaying() && second->getAniPlayLoop());
}

TEST_F(ActorTest, AnActorWhoseNextWasTakenAwayStays) {
    CCZ4SpriteACT* actor = stage.show(spark());
    CCZ4SpriteACT* next = spark();
    actor->addNextSpr(next, nullptr, 0);
    next->removeFromParent();
    actor->playAnimationVisible(true, false);
    // The clip has ended by now, but without a successor the actor is kept until it is told to go.
    stage.runFor(0.3);
    ASSERT_EQ(Stage::findAll<CCZ4SpriteACT>(), std::vector{actor});

    actor->timeToSayGoodbye(0.1f);
    stage.runFor(0.2);
    EXPECT_TRUE(Stage::findAll<CCZ4SpriteACT>().empty());
}

TEST_F(ActorTest, ItCountsEndsAndReportsTheEndOfItsActions) {
    CCZ4SpriteACT* actor = stage.show(spark());
    actor->playAnimationVisible();
    // The list runs as a sequence of 0.6 seconds in all, so at 0.5 it is unfinished. Run side by
    // side, both would have ended at 0.3.
    actor->setAction({DelayTime::create(0.3f), MoveTo::create(0.3f, {9, 9})});
    stage.runFor(0.5);
    EXPECT_EQ(actor->getAniLoopCount(), 0);
    EXPECT_FALSE(actor->getActionEnd());

    // Starting the animation afresh leaves the actions alone: the move's last 0.1 second still
    // runs out below.
    actor->initAni();
    actor->playAnimationVisible(false, true);
    stage.step(10);
    EXPECT_EQ(actor->getAniLoopCount(), 9);
    EXPECT_TRUE(actor->getActionEnd());

    actor->initAct();
    actor->setAction(MoveTo::create(0.1f, {1, 2}));
    stage.runFor(0.2);
    EXPECT_TRUE(actor->getActionEnd());
    // From (1, 2) where the move ended, the steps lead to (11, 2), (11, 22) and (111, 222); the
    // overload that takes a Vec2 moves both axes.
    actor->addPositionX(10);
    actor->addPositionY(20);
    actor->addPositionX(Vec2{100, 200});
    EXPECT_EQ(actor->getPosition(), (Vec2{111, 222}));
}

TEST_F(ActorTest, ATrackShowsTheLastSceneItWasGiven) {
    CCZ4SpriteACT* actor = stage.show(spark());
    actor->setPosition(100, 100);
    actor->SetTrackSceneChangeScene(0, actor->getSceneNo("letters"));
    // A second change on the same track replaces the first, and deleting it goes straight back to
    // the track's red art, not to "letters".
    actor->SetTrackSceneChangeScene(0, actor->getSceneNo("blue"));
    EXPECT_TRUE(isNear(stage.picture().at({90, 90}), kBlue));
    actor->deleteTrackChangeScene(0);
    EXPECT_TRUE(isNear(stage.picture().at({90, 90}), kRed));
}

TEST_F(ActorTest, ItAnswersForItsFileAndItsLayer) {
    EXPECT_EQ(CCZ4SpriteACT::getTrigerRectFromScriptTrack(kFile, "spark", "hit"), Rect(1, 2, 30, 40));
    // A trigger can be asked for by its name or by its track number; an unknown name gives a
    // default Rect.
    EXPECT_EQ(CCZ4SpriteACT::getTrigerRectFromScriptTrack(kFile, "spark", 2), Rect(1, 2, 30, 40));
    EXPECT_EQ(CCZ4SpriteACT::getTrigerRectFromScriptTrack(kFile, "spark", "miss"), Rect());
    EXPECT_FLOAT_EQ(CCZ4SpriteACT::getAniLengthZ4UILayer(kFile, "spark"), 0.2f);
    EXPECT_EQ(CCZ4SpriteACT::getAniLengthZ4UILayer(kFile, "nothing"), 0);

    const CCZ4SpriteACT* actor = CCZ4SpriteACT::spriteUILayerMultiSceneWithFile(kFile, "spark");
    EXPECT_TRUE(actor->isFrontEffect());
    EXPECT_FALSE(actor->isBackEffect() || actor->isBlockEffect());
    // The typed getters yield null when the control exists but is of another kind, so a plain
    // layer is not accepted as a scroll layer.
    EXPECT_TRUE(actor->getControlAsCCZ4Font("<text>points"));
    EXPECT_FALSE(actor->getControlAsCCZ4Sprite("<text>points"));
    EXPECT_TRUE(actor->getControlAsCCZ4Layer("<layer>ring"));
    EXPECT_FALSE(actor->getControlAsCCZ4ScrollLayer("<layer>ring"));
    EXPECT_TRUE(actor->getControlAsCCZ4ScrollLayer("<scroll>scores"));
    EXPECT_TRUE(actor->getControlAsCCZ4MenuItemSprite("<btn>again"));
    EXPECT_FALSE(actor->getControlAsCCZ4Layer("<btn>again"));
    EXPECT_FALSE(CCZ4SpriteACT::spriteUILayerMultiSceneWithFile(kFile, "framed")->getControl("<text>points"));
}

} // namespace
