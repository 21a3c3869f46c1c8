// The widgets and tools that no screen of the game uses.

#include "mirel2d/actions/Sequence.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/scene/Scene.h"
#include "mirel2d/view/GLView.h"
#include "tests/support/Stage.h"
#include "text/CCZ4FontEx.h"
#include "ui/TimedActions.h"
#include "ui/edit/EditTextBase.h"
#include "ui/layer/CCZ4AnimationUILayerEx.h"
#include "ui/layer/CCZ4UILayerEx.h"
#include "ui/picking/NodeInspection.h"
#include "ui/picking/NodePickingManager.h"
#include "ui/popup/ChatNoticeUI.h"
#include "ui/widgets/cTouchAdapterLayer.h"
#include "z4render/node/CCZ4NodeTree.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <gmock/gmock.h>

using namespace mirel2d;
using namespace testing;

namespace {

constexpr char kArt[] = "spr/spare_widgets.z4spr";

// One recorder serves several tests. Scroll deltas, action progress and delayed values all go into
// numbers in the order they arrive, so a test can check how calls interleave. Back keys and taps
// share the counter taps.
struct Listener : Node, cTouchAdapterLayerDelegate {
    void progress(float value) { numbers.push_back(value); }
    void value(std::int64_t value) { numbers.push_back(static_cast<double>(value)); }
    void onAdapterScrollMoved(Vec2 delta) override { numbers.push_back(delta.y); }
    void onAdapterScrollEnded(Vec2 velocity, float) override { fling = velocity; }
    void onAdapterTapEnded(Vec2) override { ++taps; }
    // A null touch means that the adapter has lost the touch to another taker. Adding !touch
    // counts 1 for null and 0 for a real touch.
    void onAdapterTouchEnded(Touch* touch, Event*) override { drops += !touch; }
    void pressBack() { ++taps; }

    std::vector<double> numbers;
    Vec2 fling;
    int taps = 0;
    int drops = 0;
};

// Supplies the least that EditTextBase asks for. The typed text appears in the control
// "<text>line" of the scene "line", which is where the test reads it.
struct SendBar : EditTextBase {
    const char* GetFontName() const override { return "font/NanumGothicBold.ttf"; }
    int GetUITouchPriority() const override { return 0; }
    CCZ4UILayerEx* GetTextViewClippingTarget() const override { return CCZ4UILayerEx::simpleUI(kArt, "line"); }
    const char* GetTextViewClippingTargetFontUIName() const override { return "<text>line"; }
    int GetTextInputBoxTag() const override { return 1; }
};

// Gives null when the control is absent or is not a CCZ4FontEx. Callers dereference the result at
// once, so the screen has to be on the stage first.
CCZ4FontEx* label(const char* name) {
    return dynamic_cast<CCZ4FontEx*>(Stage::find(name));
}

} // namespace

TEST(ChatBubble, CountsCutsAndHides) {
    Stage stage;
    ChatNoticeUI* bubble = stage.show(ChatNoticeUI::simpleUI(kArt, "bubble"));
    // After 99 calls the bubble still shows the exact number; the hundredth turns it into "99+".
    for (int count = 0; count < 99; ++count)
        bubble->IncreaseCount();
    EXPECT_EQ(label("<text>body")->getText(), "99");
    bubble->IncreaseCount();
    EXPECT_EQ(label("<text>body")->getText(), "99+");
    bubble->resizeWithText("mirae: that was a fine game, shall we play another one?");
    EXPECT_THAT(label("<text>body")->getText(), EndsWith("..."));
    EXPECT_LE(bubble->getUIRect().size.width, 300);
    stage.shot("spare_chat_bubble");
    bubble->ClearCount();
    EXPECT_FALSE(bubble->isVisible());
}

TEST(ResizablePopupEx, HearsTheBackKeyAndLeavesInTime) {
    Stage stage;
    CCZ4Popup::setIsKeypad_allPopupEnabled(true, CCZ4Popup::eKeypadProcessType::StopWhenClosing);
    // The art has no scene 99, so no popup is made and the result is null.
    EXPECT_FALSE(CCZ4ResizablePopupEx::simplePopup(kArt, 99, false, ePopupActionType::None));
    auto* popup = stage.show(CCZ4ResizablePopupEx::simplePopup(kArt, 0, false, ePopupActionType::None));
    // The listener is never added to the stage, so this reference is what keeps it alive while the
    // popup may call it.
    const auto listener = makeRef<Listener>();
    popup->setCommandClickBackKey(listener.get(), &Listener::pressBack);
    Node* slot = popup;
    // The popup clears the slot when it goes, so the variable must live that long. At 1.9 seconds
    // the slot is still set, which also shows that the back key alone did not close the popup; at
    // 2.1 it is null.
    popup->timeToSayGoodbye(2, &slot);
    stage.pressBack();
    stage.runFor(1.9);
    EXPECT_TRUE(slot);
    stage.runFor(0.2);
    EXPECT_EQ(std::pair(listener->taps, slot), (std::pair<int, Node*>(1, nullptr)));
    EXPECT_THAT(stage.scene()->getChildren(), IsEmpty());
}

TEST(AnimationLayerEx, KeepsChosenControlsAndVanishesAtItsEnd) {
    Stage stage;
    auto* layer = stage.show(CCZ4AnimationUILayerEx::simpleUI(kArt, "effect"));
    EXPECT_FLOAT_EQ(layer->getScriptDelay("cue"), 0.5f);
    layer->SetColor({255, 0, 0});
    EXPECT_EQ(layer->getControl("<scene>dot")->getColor(), (Color3B{255, 0, 0}));
    const auto* menu = static_cast<Layer*>(layer->getControl("<btn>ok")->getParent());
    // Hiding the layer disables its menu only when touch follows visibility; without that the menu
    // stays enabled while unseen. Showing the layer leaves the menu enabled in both cases.
    for (const bool touchFollows : {false, true}) {
        layer->setRecursiveTouchEnabled(touchFollows);
        layer->setVisible(false);
        EXPECT_EQ(menu->isTouchEnabled(), !touchFollows);
        layer->setVisible(true);
        EXPECT_TRUE(menu->isTouchEnabled());
    }
    layer->setUseControl({"<btn>ok"});
    layer->setVolatilize(true);
    // At double speed 0.9 seconds play 1.8 seconds of the animation, and the layer is still there.
    // Another 0.15 bring it to 2.1, past its end, and the volatile layer has removed itself.
    layer->setSpeed(2);
    stage.runFor(0.9);
    EXPECT_FALSE(layer->hasControl("<scene>dot") || stage.find("<scene>dot"));
    EXPECT_TRUE(stage.find("<btn>ok"));
    stage.runFor(0.15);
    EXPECT_THAT(stage.scene()->getChildren(), IsEmpty());
}

TEST(TimedActions, FadeAWholeTreeAndCallTheirNode) {
    Stage stage({.launchGame = false});
    Listener* node = stage.show(makeAutoreleased<Listener>());
    node->addChild(makeAutoreleased<Node>());
    // The reverse of a fade-out is a fade-in, so the sequence rises for one second and then falls
    // for one. The child's opacity is checked because the action has to reach the whole tree: 255
    // * 0.5 gives 127, and a quarter into the fall 255 * 0.75 gives 191.
    CCZ4FadeInEx* in = CCZ4FadeOutEx::create(1, false)->reverse();
    node->runAction(mirel2d::Sequence::create({in, in->reverse()}));
    node->runAction(CCIntervalCallFunc::create(1, &Listener::progress)->reverse());
    // Nine thousand million does not fit in 32 bits, so a narrowed value would show. It arrives at
    // 0.5 seconds, after the progress call of the same step, whose action was started earlier. The
    // step at 1.25 adds nothing, as the one-second interval is over.
    node->runAction(DelayCallFuncInt64::create(0.5f, &Listener::value, 9'000'000'000));
    stage.runFor(0.5, 0.25);
    EXPECT_EQ(node->getChildren().front()->getOpacity(), 127);
    stage.runFor(0.75, 0.25);
    EXPECT_EQ(node->getChildren().front()->getOpacity(), 191);
    EXPECT_THAT(node->numbers, ElementsAre(0.25, 0.5, 9e9, 0.75, 1));
}

TEST(TouchAdapter, LetsATapThroughAndTakesADragFromTheButtonBelow) {
    Stage stage;
    Listener* owner = stage.show(makeAutoreleased<Listener>());
    auto* adapter = makeAutoreleased<cTouchScrollAdapterLayer>();
    ASSERT_TRUE(adapter->initTouchScrollAdapterLayer(owner));
    adapter->setTouchRect({0, 0, 480, 880});
    CCZ4UILayerEx* screen = CCZ4UILayerEx::simpleUI(kArt, "effect");
    int presses = 0;
    screen->setCommandTarget([&](Node*, const char*) { ++presses; });
    // The button must not swallow the touch, or the adapter around it would not see the same
    // finger.
    ccz4RecursiveSwallowsTouches(screen, false);
    adapter->addChild(screen);
    stage.add(adapter);

    // The finger travels 180 units sideways but only 29 upwards. The scroll adapter counts the
    // vertical way alone and needs 30, so both the button and the owner still get a tap.
    stage.drag({110, 105}, {290, 134});
    EXPECT_EQ(std::pair(presses, owner->taps), std::pair(1, 1));
    stage.press({200, 105});
    // At y 135 the finger has risen 30 units and the drag begins with a delta of 0. The next 10
    // units are reported as -10, and the button, now without its touch, is not pressed at the end.
    for (const float y : {135.f, 145.f})
        stage.moveTo({200, y});
    stage.release();
    EXPECT_EQ(presses, 1);
    EXPECT_THAT(owner->numbers, ElementsAre(0, DoubleNear(-10, 0.01)));
    // The expected speed is 40 * 0.15 / 0.05 * 1.7 = 204, where 40 is the whole way from 105 to
    // 145, including the 30 units before the drag began.
    EXPECT_NEAR(owner->fling.y, 40 * 0.15 / 0.05 * 1.7, 1);
}

TEST(TouchAdapter, ADragTakesTheTouchFromTheAdapterBelow) {
    Stage stage({.launchGame = false});
    Listener* owner = stage.show(makeAutoreleased<Listener>());
    Listener* innerOwner = stage.add(makeAutoreleased<Listener>());
    auto* adapter = makeAutoreleased<cTouchAdapterLayer>();
    auto* inner = makeAutoreleased<cTouchScrollAdapterLayer>();
    ASSERT_TRUE(adapter->initTouchAdapterLayer(owner, SwallowMode::PassOn) &&
                inner->initTouchScrollAdapterLayer(innerOwner));
    // The cast gives both list elements one type, which a braced list in a range-for needs.
    for (cTouchAdapterLayer* each : {adapter, static_cast<cTouchAdapterLayer*>(inner)})
        each->setTouchRect({0, 0, 480, 880});
    adapter->addChild(inner);
    stage.add(adapter);

    stage.press({200, 200});
    stage.moveTo({217, 223});
    EXPECT_EQ(innerOwner->drops, 0) << "the finger has come 28.6 units";
    // At (218, 224) the finger is 18 across and 24 up from its start, exactly 30 in a straight
    // line. The outer adapter measures that line and takes the touch, while the inner one,
    // counting only the 24 upwards, has not yet started. It gets a null touch and reports no tap.
    for (const Vec2 point : {Vec2{218, 224}, {218, 234}})
        stage.moveTo(point);
    stage.release();
    EXPECT_THAT(owner->numbers, ElementsAre(0, DoubleNear(-10, 0.01)));
    EXPECT_EQ(std::pair(innerOwner->drops, innerOwner->taps), std::pair(1, 0));
}

TEST(SendBar, ShowsItsPlaceHolderThenTheEndOfWhatIsTyped) {
    Stage stage;
    CCZ4UILayerEx* screen = stage.show(CCZ4UILayerEx::simpleUI(kArt, "bar"));
    const auto bar = makeRef<SendBar>();
    bar->Initialize(screen->getControlAs<CCZ4Font>("<text>send"), screen->getUINode(), "Say something");
    // The bar is held by a reference and not added to the stage, so the test calls onEnter and
    // onExit itself.
    bar->onEnter();
    EXPECT_EQ(label("<text>line")->getText(), "Say something");
    EXPECT_EQ(label("<text>line")->getTextColor(), (Color4B{126, 124, 121, 255}));

    stage.tap("<text>send");
    stage.type("WHAT A WONDERFUL MOVE THAT WAS");
    stage.picture().save("spare_text_box");
    // The 30 typed characters are cut to the first 20.
    EXPECT_EQ(label("<text>line")->getText(), "WHAT A WONDERFUL MOV");
    const float end =
        Stage::boundsOf(label("<text>line")).minX() + label("<text>line")->getTextBounding().size.width;
    // The text's right end is its label's left edge plus the text's width. It must come to 184, so
    // the end of a long line stays in view.
    EXPECT_NEAR(end, 204 - 20, 1);
    bar->SetText("GG");
    EXPECT_EQ(label("<text>line")->getText(), "GG");
    bar->onExit();
    EXPECT_FALSE(stage.view().isIMEKeyboardOpen());
    bar->SetTrackMode(true);
    EXPECT_TRUE(stage.view().isIMEKeyboardOpen());
}

TEST(NodePicking, PicksTheWantedKindMovesItPutsItBackAndForgetsIt) {
    Stage stage;
    CCZ4UILayerEx* screen = stage.show(CCZ4UILayerEx::simpleUI(kArt, "effect"));
    NodePickingManager& picker = *NodePickingManager::sharedClass();
    const std::pair<FIND_PICKING_CHECK_TYPE, const char*> cases[] = {
        {FIND_PICKING_CHECK_TYPE::Sprite, "mirel2d::CCZ4Sprite[NormalImage] (0x"},
        {FIND_PICKING_CHECK_TYPE::Label, "CCZ4FontEx : <_text>ok (0x"},
        {FIND_PICKING_CHECK_TYPE::Button, "CCZ4MenuItemSpriteEx : <btn>ok (0x"}};
    for (const auto& [type, name] : cases) {
        // Mouse positions count y downwards from the top of a view 880 high, so 880 - 128 is the
        // point 128 above the bottom. The same point gives a different node for each wanted kind.
        // Names end in an address, hence the comparison by prefix.
        ASSERT_TRUE(picker.FindPickingNodeStart(200, 880 - 128, type));
        EXPECT_THAT(NodeInspection::GetNodeName(picker.GetPickingNode()), StartsWith(name));
    }
    // Still picked from the last case of the loop, so the Button case has to stay last.
    Node* button = picker.GetPickingNode();
    EXPECT_EQ(NodeInspection::GetPickingNodeBgRect(button->getParent()), Rect(0, 0, 200, 56));
    picker.m_dragMoveEnabled = true;
    picker.OnMouseMove(230, 880 - 128);
    EXPECT_EQ(picker.GetDistanceToOriginPosition(button), (Vec2{30, 0}));
    picker.RevertPickingNodePosition();
    EXPECT_EQ(picker.GetDistanceToOriginPosition(button), Vec2());
    EXPECT_FALSE(picker.OnMouseRButtonDown(200, NodePickingManager::kNoDrag));
    EXPECT_TRUE(picker.OnMouseRButtonDown(200, 880 - 128));
    // The mouse goes from 752 to 772, which is 20 downwards, and since nodes count y upwards the
    // button moves by -20.
    picker.OnMouseMove(200, 880 - 108);
    EXPECT_EQ(picker.GetDistanceToOriginPosition(button), (Vec2{0, -20}));
    picker.SwitchVisiblePickingNode(screen);
    // Switching to another node shows the one hidden before, so the screen is visible again and
    // only the button is hidden.
    picker.SwitchVisiblePickingNode(button);
    EXPECT_TRUE(screen->isVisible() && !button->isVisible());
    picker.SwitchVisiblePickingNode(button);
    picker.RevertPickingNodePosition();
    EXPECT_EQ(picker.GetCustomNodeInfo(button), "");
    picker.m_nodeInfo = [](Node* node) { return std::to_string(node->getContentSize().width); };
    EXPECT_THAT(picker.GetCustomNodeInfo(button), StartsWith("200"));

    picker.SetPickingNode(stage.scene(), {});
    picker.OnMouseMove(200, 880 - 128); // a scene has no parent to move in

    // The callback takes the node off the stage in the middle of the pick. The search must then
    // report failure, and m_onPicked, if it is called, must see a node that is no longer running.
    picker.m_onSet = [](Node* node) { node->removeFromParent(); };
    picker.m_onPicked = [](Node* node) { EXPECT_FALSE(node->isRunning()); };
    EXPECT_FALSE(picker.FindPickingNodeStart(200, 880 - 128, FIND_PICKING_CHECK_TYPE::Button));
    screen->removeFromParent();
    // The picker is shared by the whole process, so it is purged with the callbacks set here. The
    // reference picker must not be used after this; the remaining checks need only NodeInspection.
    NodePickingManager::purgeSharedClass();

    EXPECT_THAT(NodeInspection::GetNodeName(CCZ4Sprite::spriteSceneWithFile(kArt, "dot")),
                StartsWith("mirel2d::CCZ4Sprite : dot (0x"));
    EXPECT_THAT(NodeInspection::GetNodeName(CCZ4Sprite::spriteMultiSceneWithFile(kArt, "line")),
                StartsWith("mirel2d::CCZ4Sprite : line (0x"));
    const Vec2 triangle[] = {{0, 0}, {10, 0}, {0, 10}};
    EXPECT_TRUE(NodeInspection::InsidePolygon(triangle, {4, 4}));
    // The slanted side is the line x + y = 10. (4, 4) adds up to 8 and is inside; (6, 6) adds up
    // to 12 and is outside, although it lies within the triangle's bounding box.
    EXPECT_FALSE(NodeInspection::InsidePolygon(triangle, {6, 6}));
}
