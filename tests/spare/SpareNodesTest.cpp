// The framework's nodes and operations that no screen of the game uses.

#include "java/JavaSide.h"
#include "mirel2d/render/GLState.h"
#include "mirel2d/view/GLView.h"
#include "tests/support/Stage.h"
#include "ui/layer/CCZ4UILayerEx.h"
#include "ui/widgets/CCZ4ScrollLayerEx.h"
#include "z4render/drawing/CCZ4Render.h"
#include "z4render/layer/CCZ4AnimationUILayer.h"
#include "z4render/layer/CCZ4WebViewLayer.h"
#include "z4render/node/CCZ4Model.h"
#include "z4render/node/CCZ4TestNode.h"
#include "z4render/sprite/CCZ4Sprite.h"
#include "z4render/sprite/CCZ4Stretching.h"

#include <gmock/gmock.h>

using namespace mirel2d;

namespace {

constexpr char kArt[] = "spr/spare_widgets.z4spr";

} // namespace

// Each of these texts must be refused: an empty one, a face that names vertex 1 when only vertex 0
// exists, a face with two corners, and two keys that both say 5.
TEST(Model, AStoneTurnsAndLeavesTheEnginesStateAlone) {
    Stage stage;
    for (const char* text :
         {"", "v 0 0 0 f 0 0 1", "v 0 0 0 f 0 0", "v 0 0 0 f 0 0 0 key 5 0 0 0 0 0 0 key 5 0 0 0 0 0 0"})
        EXPECT_FALSE(CCZ4Model::modelWithFile(stage.home().write("bad.model", text).c_str())) << text;

    CCZ4Model* stone = stage.show(CCZ4Model::modelWithFile("samples/stone.model"));
    EXPECT_FALSE(stone->initWithFile("samples/stone.model"));
    stone->setPosition(240, 440);
    const Picture facing = stage.picture();
    facing.save("spare_model");
    // The point lies 85 units right of the stone's centre at x 240, so it is bright while the
    // broad side faces the viewer and black once only the edge does.
    EXPECT_GT(facing.at({325, 440}).r, 60);
    EXPECT_GT(facing.at({200, 480}).r, facing.at({280, 390}).r) << "the near side is lit from the upper left";
    stage.runFor(5, 0.25);
    EXPECT_EQ(stone->getFrame(), 30u);
    EXPECT_EQ(stage.picture().at({325, 440}).r, 0) << "it is seen from its edge";
    // Depth test and face culling belong to the whole GL context. Left on, they would also act on
    // the flat nodes drawn after the model.
    EXPECT_FALSE(glIsEnabled(GL_DEPTH_TEST) || glIsEnabled(GL_CULL_FACE));
}

TEST(WebPanel, ShowsItsAddressAndOpensItAtATap) {
    Stage stage;
    std::vector<std::string> opened;
    javaSide().Web.UrlLink.define([&](const std::string& url) {
        opened.push_back(url);
        return true;
    });
    auto* panel =
        stage.show(CCZ4WebViewLayer::createWebViewLayer("https://example.org/rules", {40, 340, 400, 200}));
    stage.shot("spare_web_panel");
    // Only the first tap may open something: (10, 10) is left of the panel, which starts at x 40,
    // and after the change to a file: address a tap opens neither that address nor the earlier
    // one.
    stage.tap(panel);
    stage.tap({10, 10});
    panel->updateURL("file:///etc/passwd");
    stage.tap(panel);
    EXPECT_THAT(opened, testing::ElementsAre("https://example.org/rules"));

    stage.view().setIMEKeyboardState(true);
    IMEKeyboardNotificationInfo keyboard;
    // The handler is called by hand while the keyboard is marked as open, and the panel must close
    // it.
    panel->keyboardWillShow(keyboard);
    EXPECT_FALSE(stage.view().isIMEKeyboardOpen());
}

TEST(SheetEffect, TintsAndBlends) {
    Stage stage;
    stage.show(ccz4CreateNode<CCZ4TestNode>());
    auto* dot = stage.add(CCZ4Sprite::spriteSceneWithFile(kArt, "dot"));
    dot->setPosition(300, 300);
    dot->setTexEnvType(Z4SheetEffect::kModulate, {255, 0, 0, 255});
    EXPECT_EQ(stage.picture().at({300, 300}), (Color4B{255, 0, 0, 255}));
    // Modulating has multiplied the picture by pure red. With GL_ONE for both factors the red is
    // added to what lies below instead: 255 + 255 stops at 255, and the square's own green and
    // blue make the sum white.
    dot->setBlendOption(GL_ONE, GL_ONE);
    EXPECT_EQ(stage.picture().at({300, 300}), (Color4B{255, 255, 255, 255})) << "light on the white test square";
}

TEST(Framework, DecorationObeysItsControlsAndSurvivesTheDevicesLoss) {
    Stage stage;
    CCZ4UILayerEx* screen = stage.show(CCZ4UILayerEx::simpleUI(kArt, "effect"));
    const CCZ4Sprite* glow = screen->getEffectSpriteContainingTrack("glow");
    screen->pauseEffectSpriteAnimation();
    EXPECT_TRUE(glow->aniIsPaused());
    screen->resumeEffectSpriteAnimation();
    EXPECT_TRUE(glow->aniIsPlaying());
    screen->stopEffectSpriteAnimation();
    // Stopped is a state of its own, neither playing nor paused.
    EXPECT_FALSE(glow->aniIsPlaying() || glow->aniIsPaused());
    screen->playEffectSpriteAnimation();
    EXPECT_TRUE(glow->aniIsPlaying());

    const Picture before = stage.picture();
    CCZ4Render::sharedZ4Render()->processDeviceLost();
    CCZ4Render::sharedZ4Render()->processDeviceRestore();
    CCZ4Render::sharedZ4Render()->restoreResource();
    EXPECT_EQ(stage.picture().differenceFrom(before), 0);
}

TEST(Framework, AMovedControlKeepsItsOffsetAndPlayEndsAreTold) {
    Stage stage;
    auto* layer = stage.show(CCZ4AnimationUILayer::simpleUI(kArt, "effect", true));
    int ends = 0;
    layer->playEndTarget([&](Node*) { ++ends; });
    layer->setEnableMoveCtrl(true);
    stage.step();
    Node* dot = layer->getControl("<scene>dot");
    const Vec2 moved = dot->getPosition() + Vec2{30, 0};
    dot->setPosition(moved);
    stage.runFor(3, 0.1);
    // With setEnableMoveCtrl on, the 30 units added by hand survive three seconds of playing
    // instead of being overwritten by the control's track.
    EXPECT_EQ(dot->getPosition(), moved);
    EXPECT_EQ(ends, 1);
}

TEST(Framework, AWrappedTextCanKeepItsWidthAndAListSortsItsItemsAgain) {
    Stage stage;
    CCZ4UILayerEx* screen = stage.show(CCZ4UILayerEx::simpleUI("spr/flawed.z4spr", "entry"));
    CCZ4Font& label = *screen->getControlAs<CCZ4Font>("<text>name");
    // With false the result is the width the broken lines really take; with true it is the full
    // 100 that was allowed.
    EXPECT_LT(CCZ4Stretching::measureWrapped(label, 100, "joseki tesuji hane fuseki", false).width, 100);
    EXPECT_EQ(CCZ4Stretching::measureWrapped(label, 100, "joseki tesuji hane fuseki", true).width, 100);

    CCZ4ScrollLayerEx* list = screen->getControlAsCCZ4ScrollLayerEx("<scroll>rows");
    Node* first = CCZ4UILayerEx::simpleUI("spr/flawed.z4spr", "row");
    list->addItem(first);
    list->addItem(CCZ4UILayerEx::simpleUI("spr/flawed.z4spr", "row"));
    // An order of 9 puts the first row behind the second, so sorting again moves it from index 0
    // to 1.
    first->setLocalZOrder(9);
    list->wholeItemReorderChild();
    stage.step();
    EXPECT_EQ(list->getItemByIndex(1), first);
}
