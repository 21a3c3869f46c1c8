/*
 * Runs sprite actions on real sprites and steps the stage's clock to see when they finish and what
 * they leave showing. The first two tests cover playing and winding, and the last two compare the
 * actions a multi-scene makes from its tracks with the movement of the track itself. Sequence and
 * CallFunc serve as probes: a counted call tells when the action before it has let the sequence go
 * on.
 */
#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/actions/Sequence.h"
#include "tests/sprite/SpriteStage.h"
#include "z4render/sprite/CCZ4SpriteActions.h"

using namespace mirel2d;

namespace {

using SpriteActions = SpriteStage;

TEST_F(SpriteActions, PlayWaitsForOnePlayOnlyWhenAsked) {
    Sprite* sprite = scene("white");
    sprite->setAniPlayLoop(true);
    sprite->setRepeatCount(2);
    int calls = 0;
    // Runs the action with a counter behind it, so that calls rises at the moment the action ends.
    const auto thenCall = [&](FiniteTimeAction* action) {
        sprite->runAction(Sequence::create({action, CallFunc::create([&] { ++calls; })}));
    };
    thenCall(CCZ4ActPlay::actionWithSceneName(sprite, "slide", true));
    // "slide" lasts 1 second and is to play twice, so the waiting action ends after 2 seconds
    // although the sprite loops: 1.9 is just short of that and 2.1 is past it.
    stage.runFor(1.9);
    EXPECT_EQ(calls, 0);
    stage.runFor(0.2);
    EXPECT_EQ(calls, 1);

    // Without waiting, one step is enough for the counter to rise, while the multi-scene has
    // barely begun.
    thenCall(CCZ4ActPlay::actionWithMultiSceneName(sprite, "events", false));
    stage.step();
    EXPECT_EQ(calls, 2);
    EXPECT_EQ(sprite->getDrawingType(), Sprite::DrawingType::MultiScene);
    EXPECT_TRUE(sprite->aniIsPlaying());
    EXPECT_LT(sprite->getCurrentTime(), 0.1f);

    const auto shownAfter = [&](CCZ4ActPlay* action) {
        sprite->runAction(action);
        stage.step();
        return std::pair(sprite->getDrawingType(), sprite->getDrawingNo());
    };
    EXPECT_EQ(shownAfter(CCZ4ActPlay::actionWithSheet(sprite, 1)), std::pair(Sprite::DrawingType::Sheet, 1));
    EXPECT_EQ(shownAfter(CCZ4ActPlay::actionWithMultiScene(sprite, 1, true)),
              std::pair(Sprite::DrawingType::MultiScene, 1));
    auto* sheet = makeAutoreleased<CCZ4ActPlay>();
    EXPECT_TRUE(sheet->initWithSheet(sprite, 2));
    EXPECT_EQ(shownAfter(sheet), std::pair(Sprite::DrawingType::Sheet, 2));

    // Without a sprite, choosing by name gives no action, while choosing by number still gives
    // one, which takes no time.
    EXPECT_FALSE(CCZ4ActPlay::actionWithSceneName(nullptr, "slide", true));
    EXPECT_EQ(CCZ4ActPlay::actionWithScene(nullptr, 2, true)->getDuration(), 0);
}

TEST_F(SpriteActions, RatioWindsAPausedSpriteAndOtherNodesAreLeftAlone) {
    Sprite* sprite = scene("slide");
    sprite->playAnimation();
    sprite->aniSetProgressRatio(0.8f);
    sprite->runAction(CCZ4ActPlayRatioTo::actionWithDuration(1, 0.2f));
    // These run on a plain node, so the sprite's progress below has to come from its own action
    // alone.
    stage.add(Node::create())
        ->runAction(
            Sequence::create({CCZ4ActPlay::actionWithSprite(sprite, false), CCZ4InstStop::create(),
                              CCZ4InstSetRepeatCount::actionWithRepeat(2), CCZ4ActPlayRatioTo::create(1, 1)}));
    // The way from 0.8 to 0.2 takes 1 second, and 29 steps bring it to about the middle, 0.5.
    stage.step(29);
    EXPECT_NEAR(sprite->aniGetProgressRatio(), 0.5f, 0.02f);
    stage.runFor(1);
    EXPECT_FLOAT_EQ(sprite->aniGetProgressRatio(), 0.2f);
    EXPECT_TRUE(sprite->aniIsPaused());
}

TEST_F(SpriteActions, ATrackActionMovesANodeAsTheTrackMovesItsScene) {
    Sprite* film = multiScene("flight");
    film->setMultiSceneDrawingTrackScope(0, 0);
    Sprite* actor = Sprite::spriteSceneWithFile(kArt, "arrow");
    Node* holder = Node::create();
    // The holder stands at the middle of the arrow's art and the actor's content is centred on it,
    // so both pictures start from the same place.
    holder->setPosition(
        actor->getBoundingRect(Sprite::DrawingType::Scene, actor->getDrawingNo(), 0, false).center());
    holder->addChild(actor);
    stage.add(holder);
    actor->aniMakeContentToCenter();
    actor->runAction(film->getTrackAction(film->aniGetTrack("arrow"), false));
    film->playAnimation();
    stage.step(6);
    EXPECT_FALSE(actor->isVisible());

    for (int frames : {18, 24, 40}) {
        stage.step(frames);
        // One of the two is hidden for each picture, because the bounds take in whatever is not
        // black.
        actor->setVisible(false);
        const Rect byTrack = stage.picture().save("sprite_track").boundsOfAllBut(kBlack);
        actor->setVisible(true);
        film->setVisible(false);
        const Rect byAction = stage.picture().save("sprite_track_action").boundsOfAllBut(kBlack);
        film->setVisible(true);
        EXPECT_LE((byAction.origin - byTrack.origin).length(), 2);
        EXPECT_EQ(byAction.size, byTrack.size);
    }
    EXPECT_EQ(actor->getRepeatCount(), 3);
}

TEST_F(SpriteActions, ARelativeTrackActionLeavesOutJumps) {
    Sprite* film = multiScene("flight");
    Node* node = stage.add(Node::create());
    // The last argument is the tag by which the child is found again below.
    node->addChild(Node::create(), 0, 1);
    node->setPosition(50, 50);
    node->runAction(film->getTrackAction(film->aniGetTrack("jumpy"), true));
    stage.runFor(1);
    // The track's movement of 15 is added to the node's own 50, while its scale stays 1.
    EXPECT_NEAR(node->getPositionX(), 65, 0.01f);
    EXPECT_EQ(node->getScale(), 1);
    EXPECT_EQ(node->getChildByTag(1)->getOpacity(), 127);
    // "first" is a script, which gives no action.
    EXPECT_FALSE(film->getTrackAction(film->getTrack("events", "first"), true));
}

} // namespace
