/*
 * Builds UI layers from the scenes of one test file and checks their controls, decoration, labels
 * and playback. A test shows a scene, looks up controls by their track names, lets stage time pass
 * where something moves, and compares bounds, states or drawn pixels with fixed values. Two
 * aliases of one fixture sort the tests into a suite for building and one for animated layers.
 */
#include "UITest.h"
#include "mirel2d/actions/Sequence.h"
#include "z4render/layer/CCZ4AnimationUILayer.h"
#include "z4render/layer/CCZ4WebViewLayer.h"

using namespace mirel2d;

namespace {

using Build = UITest;
using AnimatedUI = UITest;

std::pair<int, int> scopeOf(const CCZ4Sprite* sprite) {
    std::pair<int, int> scope;
    sprite->getMultiSceneDrawingTrackScope(&scope.first, &scope.second);
    return scope;
}

TEST_F(Build, ControlsStandWhereTheyWereDrawn) {
    CCZ4UILayer* ui = show("order");
    EXPECT_EQ(ui->getUIRect(), Rect(40, 100, 400, 300));
    EXPECT_PRED2(coincide, Stage::boundsOf(ui->getControl("<btn>ok")), Rect(90, 180, 100, 40));
    EXPECT_PRED2(coincide, Stage::boundsOf(ui->getControl("<_text>yes")), Rect(100, 185, 60, 30));
    EXPECT_PRED2(coincide, Stage::boundsOf(ui->getControl("<scene>half")),
                 ui->getControlProperty("<scene>half")->rect);
    EXPECT_EQ(ui->getControl("<scene>half")->getContentSize(), (Size{40, 30}));
    EXPECT_EQ(ui->getControl("<scene>half")->getOpacity(), 127);
    // Looks at the pixels as well, so art that is drawn away from its control's bounds fails here.
    EXPECT_EQ(stage.picture().boundsOf({0, 0, 255, 255}), Rect(90, 180, 100, 40));

    // Both names have an underscore, but only the first control hangs on a button; the orphan sits
    // directly on the UI node.
    EXPECT_EQ(ui->getControl("<_text>yes")->getParent(), ui->getControl("<btn>ok"));
    EXPECT_EQ(ui->getControl("<_scene>orphan")->getParent(), ui->getUINode());
    EXPECT_EQ(ui->getControl("<layer>twin")->getBoundingBox(), Rect(5, 6, 7, 8));
    // These tracks get a property record but no node, so code that looks up such a control must
    // expect null.
    for (const char* recordOnly : {"<custom>area", "<imgNum>digits"}) {
        EXPECT_FALSE(ui->getControl(recordOnly));
        EXPECT_TRUE(ui->getControlProperty(recordOnly));
    }
    EXPECT_FALSE(ui->getControlProperty("<bound>"));
}

TEST_F(Build, DecorationKeepsItsPlaceBetweenTheControls) {
    CCZ4UILayer* ui = show("order");
    const Node::Children& drawn = ui->getUINode()->getChildren();
    CCZ4Sprite* stripe = ui->getEffectSpriteContainingTrack("stripe");
    ASSERT_EQ(drawn[2], stripe);
    // The button is not itself a child of the UI node; its parent is, so that one holds the place
    // in the order.
    EXPECT_EQ(drawn[1], ui->getControl("<btn>ok")->getParent());
    EXPECT_EQ(drawn[3], ui->getControl("<scene>half"));
    EXPECT_EQ(scopeOf(stripe), std::pair(3, 4));
    EXPECT_EQ(drawn.back(), ui->getEffectSpriteContainingTrack("tail"));
    // A track that became a control must not be drawn a second time by a decoration sprite.
    EXPECT_FALSE(ui->getEffectSpriteContainingTrack("<btn>ok"));
    EXPECT_FALSE(ui->getEffectSpriteContainingTrack("absent"));

    ui = show("decoration");
    EXPECT_EQ(scopeOf(ui->getEffectSpriteContainingTrack("a")), std::pair(-1, 1));
    EXPECT_EQ(ui->getUIRect(), Rect(10, 10, 60, 30));
}

TEST_F(Build, FailsWithoutItsArtAndHappensOnce) {
    EXPECT_FALSE(CCZ4UILayer::simpleUI("spr/absent.z4spr", "order"));
    EXPECT_FALSE(CCZ4UILayer::simpleUI(kFile, "absent"));
    EXPECT_FALSE(CCZ4UILayer::simpleUI(nullptr, nullptr));
    CCZ4UILayer* ui = show("order");
    // A layer that is already built refuses another scene and keeps the name of its first.
    EXPECT_FALSE(ui->initWithMultiSceneOfFile(kFile, "meta"));
    EXPECT_EQ(ui->getMultiSceneName(), "order");
}

TEST_F(Build, PlacementMovesTheUIAsAWhole) {
    CCZ4UILayer* ui = show("order");
    // The node stands at (240, 250), the middle of the UI's rectangle. The button's corner is
    // (-150, -70) from there, and doubled to (-300, -140) it lands at (-60, 110).
    ui->getUINode()->setScale(2);
    EXPECT_PRED2(coincide, Stage::boundsOf(ui->getControl("<btn>ok")), Rect(-60, 110, 200, 80));
    ui->getUINode()->setScale(1);
    ui->adjustUINodeToCenter();
    EXPECT_PRED2(coincide, Stage::boundsOf(ui->getControl("<btn>ok")), Rect(90, 370, 100, 40));
    // Now the button's own rectangle counts as the UI, so the button itself is centred: its middle
    // comes to (240, 440).
    ui->updateUIRect({90, 180, 100, 40}, true);
    EXPECT_PRED2(coincide, Stage::boundsOf(ui->getControl("<btn>ok")), Rect(190, 420, 100, 40));
}

TEST_F(Build, AnotherMultiSceneMovesTheControlsOfTheSameNames) {
    CCZ4UILayer* ui = show("order");
    EXPECT_FALSE(ui->runTrackAction("absent", true));
    ASSERT_TRUE(ui->runTrackAction("nudge", true));
    stage.runFor(0.2);
    ui->runTrackAction("nudge", true);
    // Stops the second run before a frame has passed, so the control must stay where the first run
    // left it.
    ui->stopAllTrackAction();
    stage.runFor(0.2);
    EXPECT_PRED2(coincide, Stage::boundsOf(ui->getControl("<scene>half")), Rect(330, 150, 40, 30));

    // This layer is never put on the stage; it only supplies actions.
    const CCZ4UILayer* nudge = CCZ4UILayer::simpleUI(kFile, "nudge");
    EXPECT_FALSE(nudge->getTrackAction("", true) || nudge->getTrackAction("absent", true));
    Node* node = Node::create();
    node->setPosition(5, 7);
    node->runAction(nudge->getTrackAction("<scene>half", true));
    stage.add(node);
    stage.runFor(0.2);
    // The action is a shift and not a place: it takes this node from x 5 to 35, though the control
    // above ended at 330.
    EXPECT_EQ(node->getPosition(), (Vec2{35, 7}));
}

TEST_F(Build, MetaTracksHideLoopAndDelay) {
    CCZ4UILayer* ui = show("meta");
    for (const char* hidden : {"<btn>a", "<btn>b", "<btn>late", "<btn>linked"})
        EXPECT_FALSE(ui->getControl(hidden)->isVisible()) << hidden;
    stage.runFor(0.6);
    // Hiding and delay are separate: after 0.6 seconds this one is still hidden, while the next
    // two have appeared.
    EXPECT_FALSE(ui->getControl("<btn>b")->isVisible());
    EXPECT_TRUE(stage.find("<btn>late") && stage.find("<btn>linked"));
    EXPECT_TRUE(ui->getControlAs<CCZ4Sprite>("<scene>loops")->aniIsPlaying());
    EXPECT_FALSE(ui->getControlAs<CCZ4Sprite>("<scene>once")->aniIsPlaying());
}

TEST_F(Build, LinkedArtIsFittedAndLookedForInTheDefaultFolder) {
    CCZ4UILayer* ui = show("meta");
    // The linked button is hidden at first, so the picture has to wait for it.
    stage.runFor(0.6);
    EXPECT_EQ(ui->getControlProperty("<btn>linked")->scale, (Vec2{2, 1}));
    EXPECT_TRUE(button("<btn>linked")->getSelectedSprite());
    const Picture picture = stage.picture();
    // Both pieces of art have the same colour, so one search would give a rectangle around the
    // two. Each strip is searched alone, but bounds still count from the corner of the whole
    // picture: 200 to 280 lies within the strip from 180 to 290.
    EXPECT_EQ(picture.region({0, 0, 480, 180}).boundsOf({0, 0, 255, 255}), Rect(200, 100, 200, 40));
    EXPECT_EQ(picture.region({0, 180, 480, 110}).boundsOf({0, 0, 255, 255}), Rect(200, 200, 50, 80));
}

TEST_F(Build, LabelsTakeTheirLookFromTheTrackOrTheLayer) {
    auto ui = makeRef<CCZ4UILayer>();
    // Must come before the init that builds the labels. The size of 12 expected below is this one.
    ui->setFont("font/NanumGothic.ttf", 12, CCZ4Font::kQuality16);
    ASSERT_TRUE(ui->initWithMultiSceneOfFile(kFile, "labels"));
    stage.show(ui.get());

    const Rect ink = stage.picture().boundsOf({255, 0, 0, 255}, 60);
    // Only the far edges are compared, and with some leeway, as glyphs do not fill their box
    // exactly.
    EXPECT_NEAR(ink.maxX(), 210, 4);
    EXPECT_NEAR(ink.maxY(), 70, 8);
    const auto* script = ui->getControlAs<CCZ4Font>("<text>script");
    EXPECT_EQ(script->getText(), "From the script");
    EXPECT_EQ(script->getFontSize(), 12);
    // Gives whether a track has a script and whether it has text data. The two labels have one
    // each, and the web view has neither.
    const auto records = [&](const char* name) {
        const auto* property = ui->getControlProperty(name);
        return std::pair(ui->getTextScript(property) != nullptr, ui->getTextTrackData(property) != nullptr);
    };
    EXPECT_EQ(records("<text>script"), std::pair(true, false));
    EXPECT_EQ(records("<text>styled"), std::pair(false, true));
    EXPECT_EQ(records("<webview>page"), std::pair(false, false));
    EXPECT_PRED2(coincide, Stage::boundsOf(ui->getControl("<_text>scaled")), Rect(160, 420, 160, 40));
}

TEST_F(Build, AWebViewFollowsItsLayer) {
    using Frame = Z4WebView::Frame;
    CCZ4UILayer* ui = show("labels");
    auto* page = ui->getControlAs<CCZ4WebViewLayer>("<webview>page");
    EXPECT_EQ(page->webViewUrl(), "https://example.org/");
    EXPECT_EQ(page->webViewFrame(), (Frame{40, 80, 400, 200}));

    // Hidden for a frame, the layer has no web view, yet the address set meanwhile must be the one
    // in use when it shows again.
    page->setVisible(false);
    page->updateURL("https://example.org/next");
    stage.step();
    EXPECT_FALSE(page->isWebViewCreated());
    page->setVisible(true);
    stage.step();
    ui->setPositionY(-100);
    stage.step();
    EXPECT_EQ(page->webViewUrl(), "https://example.org/next");
    // The web view's y counts downwards, so moving the layer down by 100 turns 80 into 180.
    EXPECT_EQ(page->webViewFrame(), (Frame{40, 180, 400, 200}));
}

TEST_F(AnimatedUI, DrivesItsControlsAsTheTracksWouldBeDrawn) {
    auto* ui = stage.show(CCZ4AnimationUILayer::simpleUI(kFile, "motion", false));
    const Node* slide = ui->getControl("<scene>slide");
    // The scene lasts about a second, and a time beyond its end wraps round: 1.3 shows the same as
    // 0.3.
    for (const auto& [time, briefShows] : {std::pair{0.1f, false}, {0.3f, true}, {0.5f, false}, {1.3f, true}}) {
        ui->aniSetCurrentTime(time);
        EXPECT_EQ(ui->getControl("<scene>brief")->isVisible(), briefShows) << time;
    }

    ui->aniSetCurrentTime(0.5f);
    EXPECT_EQ(slide->getOpacity(), 191);
    // A sprite that draws the whole scene serves as the reference. At 0.5 the brief control is
    // hidden, so it does not widen the box.
    auto* drawn = CCZ4Sprite::spriteMultiSceneWithFile(kFile, "motion");
    EXPECT_PRED2(coincide, Stage::boundsOf(slide),
                 drawn->getBoundingRect(drawn->getDrawingType(), drawn->getDrawingNo(), 0.5f, false));
}

TEST_F(AnimatedUI, HoldsItsEndAndReportsItOnceUnlessItLoops) {
    auto* ui = stage.show(CCZ4AnimationUILayer::simpleUI(kFile, "motion", true));
    int ends = 0;
    ui->playEndTarget([&](Node*) { ++ends; });
    // Two plays of about a second each end between the checks at 1.5 and 2.5 seconds, and report
    // one end, not two.
    ui->setRepeatCount(2);
    stage.runFor(1.5);
    EXPECT_EQ(ends, 0);
    stage.runFor(1);
    EXPECT_EQ(ends, 1);
    EXPECT_FLOAT_EQ(ui->getControl("<scene>slide")->getScale(), 2);

    ui->aniSetPlayLoop(true);
    ui->playAnimation();
    stage.runFor(3, 0.1);
    // Three seconds of looping pass the end several times without a report.
    EXPECT_EQ(ends, 1);

    ui->aniSetPlayLoop(false);
    // The callback removes the very layer that is calling it, so the layer's update must withstand
    // that.
    ui->playEndTarget([](Node* layer) { layer->removeFromParent(); });
    stage.step();
    EXPECT_FALSE(stage.find("<scene>slide"));
}

TEST_F(AnimatedUI, GoesOnWhereItWasPausedAndBeyondItsEndOnlyIfItPausedThere) {
    struct Ends {
        void add(Node*) { ++count; }
        int count = 0;
    } ends;
    auto* ui = stage.show(CCZ4AnimationUILayer::simpleUI(kFile, "motion", true));
    ui->playEndTarget(&ends, &Ends::add);
    stage.runFor(0.5);
    ui->pauseAnimation();
    // The paused second must not count: 0.5 and 0.4 make 0.9, short of the end, and 0.2 more
    // passes it.
    stage.runFor(1);
    const auto endsAfter = [&](double seconds) {
        ui->resumeAnimation();
        stage.runFor(seconds);
        return ends.count;
    };
    EXPECT_EQ(endsAfter(0.4), 0);
    EXPECT_EQ(endsAfter(0.2), 1);
    // The layer paused at its end, so resuming runs it further and reports the end again. With
    // that pause switched off, the third report is the last, and another resume changes nothing.
    EXPECT_EQ(endsAfter(0.1), 2);
    ui->aniSetPauseOnEnd(false);
    EXPECT_EQ(endsAfter(0.1), 3);
    EXPECT_EQ(endsAfter(0.1), 3) << "its update has stopped";
}

} // namespace
