/*
 * Checks the free functions and small actions that work on whole trees of nodes, on rectangles and
 * on perspective, and two helpers that need no stage. The stage tests build a few nodes or load a
 * screen, apply a helper, and then read back either the nodes' own values or a picture of the
 * stage. Expected numbers are chosen so that a skipped ancestor, a flipped axis or a value taken
 * twice gives a different result. The last two tests watch what reaches a callback or the log.
 */
#include "UITest.h"
#include "java/JavaSide.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/scene/RenderTexture.h"
#include "mirel2d/scene/Scene.h"
#include "tests/support/LogCapture.h"
#include "z4render/CCZ4Util.h"
#include "z4render/drawing/CCZ4Capture.h"
#include "z4render/menu/CCZ4MenuItemSpriteUtil.h"
#include "z4render/node/CCZ4NodeTree.h"
#include "z4render/node/CCZ4Rects.h"
#include "z4render/node/CCZ4RecurseActions.h"
#include "z4render/node/CCZ4RotateActions.h"

using namespace mirel2d;

namespace {

using Helpers = UITest;

TEST_F(Helpers, RectanglesReachTheWorldAndTheWindow) {
    Node* node = stage.show(Node::create());
    node->setPosition(100, 200);
    node->setScale(2);
    stage.resize(960, 1760);
    // The node maps x to 100 + 2 * 10 = 120 and y to 200 + 2 * 10 = 220, and doubles the size.
    EXPECT_EQ(ccz4ConvertToWorldSpaceRect(node, {10, 10, 20, 30}), Rect(120, 220, 40, 60));
    // The window has twice the logical size and its y runs downwards, so the top edge is 1760 - 2
    // * (220 + 60) = 1200.
    EXPECT_EQ(ccz4ConvertToWorldRectToFrameRect(node, {10, 10, 20, 30}), Rect(240, 1200, 80, 120));
    // The two only share the edge at x = 10, which counts as no intersection.
    EXPECT_EQ(ccz4GetIntersectsRect({0, 0, 10, 10}, {10, 5, 10, 10}), Rect());
    // The centre's x, 10 + 20 / 2 = 20, over the width of 20 gives 1. A height of zero gives 0
    // instead of a division by it.
    EXPECT_EQ(ccz4AnchorPointOfRectCenter({10, 5, 20, 0}), (Vec2{1, 0}));
    EXPECT_EQ(ccz4UnionRect({0, 0, 10, 10}, {20, -5, 10, 10}), Rect(0, -5, 30, 15));
    EXPECT_EQ(ccz4SumPoint(ccz4CenterOfRect({10, 20, 30, 40}), {1, 2}), (Vec2{26, 42}));
}

TEST_F(Helpers, AncestorsScaleAndHideWhatIsBelowThem) {
    Node* top = stage.show(Node::create());
    Node* middle = Node::create();
    Node* bottom = Node::create();
    top->addChild(middle);
    middle->addChild(bottom);
    top->setScale(2, 3);
    middle->setScale(5, 7);
    // The factors differ on every level and axis, so 2 * 5 and 3 * 7 come out only if both
    // ancestors count on the right axis.
    EXPECT_EQ(ccz4GetScaleXFromAncestor(bottom), 10);
    EXPECT_EQ(ccz4GetScaleYFromAncestor(bottom), 21);

    EXPECT_TRUE(ccz4GetIsVisibleFromAncestor(bottom));
    middle->setVisible(false);
    EXPECT_FALSE(ccz4GetIsVisibleFromAncestor(bottom));
    // The function adds to the number it is given: 4 plus the one visible node below the hidden
    // `middle` makes 5. The root is not counted.
    int count = 4;
    ccz4RecursiveGetChildrenCount(top, &count);
    EXPECT_EQ(count, 5) << "only those that are hidden themselves are left out";
}

TEST_F(Helpers, RecursiveFadesAndTintsSkipOnlyTheItemsOfMenus) {
    CCZ4UILayer* ui = show("order");
    const Node* ok = ui->getControl("<btn>ok");
    const Node* label = ui->getControl("<_text>yes");
    ccz4RecursiveSetOpacity(ui, 128, true, true);
    // The control ends at 63 and not at the 128 passed in, so with these flags the value is not
    // simply copied to it.
    EXPECT_EQ(ui->getControl("<scene>half")->getOpacity(), 63);

    ui->runAction(Spawn::create(
        {CCZ4RecurseFadeTo::create(0.1f, 40, false), CCZ4RecurseTintTo::create(0.1f, 1, 2, 3, false)}));
    stage.runFor(0.2);
    EXPECT_EQ(Color4B::from(label->getColor(), label->getOpacity()), (Color4B{1, 2, 3, 40}));
    // Still fully opaque and white, so neither the direct call nor the two actions reached the
    // button.
    EXPECT_EQ(Color4B::from(ok->getColor(), ok->getOpacity()), (Color4B{255, 255, 255, 255}));

    auto* tint = CCZ4RecurseTintTo::actionWithDuration(1, 0, 0, 200, false);
    tint->startWithTarget(ui);
    // Has to follow startWithTarget, so that the fade begins at this colour. Halfway from (200,
    // 100, 0) to (0, 0, 200) is (100, 50, 100).
    tint->setFromColor(200, 100, 0);
    tint->update(0.5f);
    EXPECT_EQ(label->getColor(), (Color3B{100, 50, 100}));
}

TEST_F(Helpers, MenusThatDoNotSwallowShareTheirTouches) {
    showListening("commands");
    // The same screen again, exactly on top and without a target, so that only a touch that gets
    // through to the lower one is heard.
    CCZ4UILayer* upper = stage.add(CCZ4UILayer::simpleUI(kFile, "commands"));
    stage.tap("<btn>ok");
    EXPECT_EQ(heard, Log{});
    ccz4RecursiveSwallowsTouches(upper, false);
    stage.tap("<btn>ok");
    EXPECT_EQ(heard, Log{"<btn>ok"});
}

TEST_F(Helpers, ACaptureOfTheScreenCoversIt) {
    stage.resize(480, 1000);
    CCZ4UILayer* ui = show("commands");
    const Picture before = stage.picture();
    RenderTexture* capture = ccz4CreateCaptureImageFromScreen(stage.scene());
    // Hidden before the capture is shown, so the second picture can match only through the capture
    // itself. The screen is higher than the usual 880, and that part must be covered, too.
    ui->setVisible(false);
    stage.add(capture);
    EXPECT_EQ(stage.picture().differenceFrom(before), 0);
}

TEST_F(Helpers, NewRadiansShowOnlyOnceThePerspectiveIsRebuilt) {
    CCZ4Node* node = stage.show(CCZ4Node::node());
    const auto project = [node](Vec2 point) { return node->multipleParentTransform({}).transform(point); };
    node->setFovy(60);
    const Vec2 unturned = project({0.5f, 0});
    node->runAction(CCZ4ActRotateTo::actionWithDuration(0.1f, {0, 0, std::numbers::pi_v<float> / 2}));
    stage.runFor(0.2);
    // The action has changed the radians, but the matrix in use is still the one that setFovy
    // built.
    EXPECT_EQ(project({0.5f, 0}), unturned);

    // Passing true rebuilds the perspective. The quarter turn about z now carries the point from
    // the x axis to the y axis.
    node->runAction(CCZ4InstRotateSetAxis::actionWithPosition({0, 0}, true));
    EXPECT_NEAR(project({0.5f, 0}).x, 0, 0.001);
    EXPECT_NEAR(project({0.5f, 0}).y, unturned.x, 0.001);

    node->runAction(CCZ4InstRotateSetRadian::actionWithRadian({1, 0, 0}));
    // The duration does not divide the amount: four frames add 4 * 0.25 = 1, although 60 seconds
    // are asked for.
    node->runAction(CCZ4ActRotateBy::actionWithDuration(60, {0, 0.25f, 0}));
    stage.step(4);
    EXPECT_EQ(std::pair(node->getRadian().x, node->getRadian().y), std::pair(1.f, 1.f))
        << "all of it in each frame";

    node->setRotate(90, 0, 180, 60);
    EXPECT_NEAR(project({0.5f, 0}).x, -unturned.x, 0.001) << "degrees come with a perspective";
    node->setRadian(0, 0, 0);
    node->setFovy(60);
    EXPECT_EQ(project({0.5f, 0}), unturned);
}

TEST(AppIcon, AnAnswerShorterThanItsStatedSizeCountsAsNone) {
    // The callback has to run before GetAndroidIcon returns, as `icon` is read right after it.
    // Pixels are added only if there are some, so a bare "0 x 0" also proves a null pointer.
    const auto iconOf = [](JavaSide::Bytes answer) {
        javaSide().AppInfo.getAppIcon.define([answer](auto) { return answer; });
        std::string icon;
        CCZ4Util::GetAndroidIcon("app", [&](const char* pixels, int width, int height) {
            icon = std::to_string(width) + " x " + std::to_string(height);
            if (pixels)
                icon += ": " + std::string(pixels, 4u * width * height);
        });
        return icon;
    };
    // Width and height come first, four bytes each with the lowest byte first, then four bytes for
    // each pixel.
    EXPECT_EQ(iconOf({2, 0, 0, 0, 1, 0, 0, 0, 'r', 'g', 'b', 'a', 'R', 'G', 'B', 'A'}), "2 x 1: rgbaRGBA");
    EXPECT_EQ(iconOf({2, 0, 0, 0, 1, 0, 0, 0, 9, 9, 9, 9}), "0 x 0");
    // Each side is 65536, so the pixels would need 2^34 bytes. That is 0 in 32 bits, and a check
    // done in such a width would accept the answer.
    EXPECT_EQ(iconOf({0, 0, 1, 0, 0, 0, 1, 0, 9, 9, 9, 9}), "0 x 0");
    EXPECT_EQ(iconOf({1, 0, 0}), "0 x 0");
}

TEST(ArtAssertion, ReportsOnlyAFailureThatHasAText) {
    const LogCapture log;
    EXPECT_TRUE(CCZ4MenuItemSpriteUtil::_AssertMsgBox(true, "Art", "fine"));
    EXPECT_FALSE(CCZ4MenuItemSpriteUtil::_AssertMsgBox(false, "Art", ""));
    EXPECT_FALSE(CCZ4MenuItemSpriteUtil::_AssertMsgBox(false, "Art", "no sheet %d", 7));
    // Of the three calls only the last one may write: the first holds and the second has no text.
    EXPECT_EQ(log.count("[Art]"), 1);
    EXPECT_EQ(log.count("no sheet 7"), 1);
}

} // namespace
