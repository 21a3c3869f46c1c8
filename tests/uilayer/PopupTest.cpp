/*
 * Follows popups from opening to removal, above a screen whose buttons report to the same log. A
 * popup tells its close target as it starts to close and its destroy target once it is done, so
 * the order of entries in `heard` shows how far it got. Time passes only when the stage is run,
 * which lets a test act in the middle of an animation. The second fixture covers popups that lay
 * themselves out around their texts, measured by the distances of controls from the frame.
 */
#include "UITest.h"
#include "mirel2d/actions/ActionManager.h"
#include "mirel2d/actions/NodeActions.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/scene/LayerColor.h"
#include "mirel2d/scene/RenderTexture.h"
#include "mirel2d/scene/Scene.h"
#include "tests/support/Meanwhile.h"
#include "z4render/popup/CCZ4ResizablePopup.h"

using namespace mirel2d;

namespace {

using Type = ePopupActionType;
using Keypad = CCZ4Popup::eKeypadProcessType;

constexpr Color4B kPaper{255, 255, 255, 255};
constexpr Rect kWindow{90, 340, 300, 200};
constexpr Vec2 kInside{120, 500};
// Outside the window and on a button of the screen below, so a touch here tells whether the popup
// lets it through.
constexpr Vec2 kButtonBelow{340, 200};

class Popup : public UITest {
protected:
    // Each test starts with this screen under its popups; its commands go to `heard` among the
    // popups' own entries.
    Popup() { showListening("commands"); }

    /// The popup reports "closing" and "gone" to `heard`.
    CCZ4Popup* open(Type type = Type::None, bool dimmed = true) {
        CCZ4Popup* popup = CCZ4Popup::simplePopup(kFile, "popup", dimmed, type);
        popup->setOnClosePopupTarget(this, &Popup::hearClosing);
        popup->setOnDestroyTarget(this, &Popup::hearGone);
        return stage.add(popup);
    }
    void hearClosing(Node*) { heard.push_back("closing"); }
    void hearGone(Node*) { heard.push_back("gone"); }
    // Counts popups that are still in the tree, so one that is closing counts until it is removed.
    std::size_t openCount() { return stage.findAll<CCZ4Popup>().size(); }
};

TEST_F(Popup, EveryAnimationEndsWithTheWindowInPlaceAndThenGone) {
    for (int number = 0; number <= 8; ++number) {
        SCOPED_TRACE(number);
        // Types 0 and 8 open and close at once; 1 to 7 take time for both.
        const bool animated = number >= 1 && number <= 7;
        CCZ4Popup* popup = open(Type{number});
        // Looks before any time has passed: an animated window does not show its paper at this
        // point yet.
        EXPECT_EQ(stage.picture().at(kInside) != kPaper, animated);
        stage.runFor(0.5);
        EXPECT_EQ(stage.picture().boundsOf(kPaper), kWindow);

        popup->setPopupCloseActionType(Type{number});
        stage.tap("<btn>ok");
        // An animated popup outlives the tap, the others are gone as soon as it returns.
        EXPECT_EQ(openCount(), animated ? 1u : 0u);
        stage.runFor(0.8);
        EXPECT_EQ(openCount(), 0u);
        // Empties the log as well, so each type is judged by its own two entries.
        EXPECT_EQ(std::exchange(heard, {}), (Log{"closing", "gone"}));
    }
}

TEST_F(Popup, WhileClosingItHearsNothingAndLetsNoTouchThrough) {
    const Meanwhile enabled(CCZ4Popup::s_bKeypad_allPopupEnabled, true);
    const Meanwhile rule(CCZ4Popup::s_eKeypadProcessType, Keypad::StopAlways);
    CCZ4Popup* popup = open();
    popup->setClaimTouchesOutside(true);
    popup->setCloseOnTouchInside(true);
    popup->setPopupCloseActionType(Type::Fade);
    stage.tap(kButtonBelow);
    // This second finger stays down on the button while another closes the popup. Its release must
    // then count for nothing.
    stage.press("<btn>ok", 1);

    // Starts the one real closing. What follows, up to the run of the stage, falls into the fade,
    // and a second "closing" or a command from below would show in the log.
    stage.tap(kInside);
    stage.release(1);
    stage.tapAtOnce("<btn>ok");
    stage.tapAtOnce(kInside);
    stage.pressBack();
    popup->closePopup();
    stage.tapAtOnce(kButtonBelow);
    stage.runFor(0.5);
    EXPECT_EQ(heard, (Log{"closing", "gone"}));
}

TEST_F(Popup, TheBackKeyClosesAsManyAsItsRuleAllows) {
    const struct {
        bool enabled;
        Keypad rule;
        bool upperCloses;
        std::size_t left;
    } cases[] = {
        {false, Keypad::StopAlways, true, 2},      {true, Keypad::StopWhenClosing, true, 1},
        {true, Keypad::StopWhenClosing, false, 1}, {true, Keypad::StopAlways, true, 1},
        {true, Keypad::StopAlways, false, 2},      {true, Keypad::Propagate, true, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        const Meanwhile enabled(CCZ4Popup::s_bKeypad_allPopupEnabled, c.enabled);
        const Meanwhile rule(CCZ4Popup::s_eKeypadProcessType, c.rule);
        // Starts each case on a new screen, without the popups that the case before may have left
        // open.
        show("commands");
        open()->setIsKeypad_closePopupEnabled(true);
        // Holds the popup beyond its removal, because isClosing is asked after it may have left
        // the tree.
        const RefPtr<CCZ4Popup> upper = open();
        upper->setIsKeypad_closePopupEnabled(c.upperCloses);
        stage.pressBack();
        stage.runFor(0.2);
        // The lower popup would close in every case. It stays if the keys are switched off or the
        // upper one stops the key: StopWhenClosing does so only if the upper one closes,
        // StopAlways even if not.
        EXPECT_EQ(openCount(), c.left);
        EXPECT_EQ(upper->isClosing(), c.enabled && c.upperCloses);
    }
}

TEST_F(Popup, ATapOutsideClosesItOnlyWhenAskedAndADragMovesIt) {
    CCZ4Popup* popup = open();
    // Touches outside are not claimed yet, so this reaches the button below and gives the log's
    // first entry.
    stage.tap(kButtonBelow);
    popup->setMovable(true);
    stage.drag(kInside, kInside + Vec2{30, 100});
    // The window moved by exactly the drag: 90 + 30 = 120 and 340 + 100 = 440.
    EXPECT_EQ(stage.picture().boundsOf(kPaper), Rect(120, 440, 300, 200));

    popup->setClaimTouchesOutside(true);
    popup->setCloseOnTouchOutside(true);
    // Starts outside and ends in the moved window. It neither closes the popup nor reaches the
    // button, as only a tap counts.
    stage.drag(kButtonBelow, {240, 600});
    EXPECT_EQ(heard, Log{"<btn>plain"});
    stage.tap(kButtonBelow);
    EXPECT_EQ(heard, (Log{"<btn>plain", "closing"}));
}

TEST_F(Popup, ItsButtonsCanBeMadeToWaitUntilItIsOpen) {
    const Meanwhile waiting(CCZ4Popup::s_GlobalPopupUIState, CCZ4Popup::kUIDisabledWhileOpening);
    open(Type::Fade);
    // No time has passed since opening, so the fade is still under way and the button has to be
    // deaf.
    stage.tap("<btn>ok");
    EXPECT_EQ(heard, Log{});
    stage.runFor(0.2);
    stage.tap("<btn>ok");
    EXPECT_EQ(heard, Log{"closing"});
}

TEST_F(Popup, ItMayBeRemovedByItsOwnCloseTargetOrClosedWithAnEndlessAction) {
    CCZ4Popup* popup = open();
    // Replaces the fixture's target and takes the popup out of the tree while closePopup is still
    // running on it.
    popup->setOnClosePopupTarget([](Node* node) { node->removeFromParent(); });
    popup->closePopup();
    // An action without an end must not hold the popup back, so the count below is 0 at once.
    open()->closePopup(RepeatForever::create(RotateBy::create(1, 90)));
    EXPECT_EQ(openCount(), 0u);
    stage.runFor(0.2);
    // The first popup no longer has the target that notes "closing", so that entry is the second
    // one's.
    EXPECT_EQ(heard, (Log{"closing", "gone"}));
}

TEST_F(Popup, DimsTheWholeScreenInTheColourOfItsFile) {
    stage.resize(480, 1100);
    EXPECT_FALSE(open(Type::None, false)->getBackColorLayer());
    const std::pair<const char*, Color4B> cases[] = {{"tinted", {10, 20, 30, 200}},
                                                     {"alpha", {0, 0, 0, 80}},
                                                     {"tooDark", {0, 0, 0, 150}},
                                                     {"twoNumbers", {0, 0, 0, 150}}};
    for (const auto& [name, color] : cases) {
        // Dimming is switched off in the call, yet these scenes get a layer, because their file
        // asks for one. The last two end with the same black at 150.
        const LayerColor* dim =
            stage.add(CCZ4Popup::simplePopup(kFile, name, false, Type::None))->getBackColorLayer();
        stage.runFor(0.2);
        EXPECT_EQ(Color4B::from(dim->getColor(), dim->getOpacity()), color) << name;
        const Rect screen = Director::getInstance()->getLogicalRect();
        // The layer may be larger than the screen but has to cover all of it, including the part
        // above the usual 880.
        EXPECT_PRED2(coincide, Stage::boundsOf(dim).intersection(screen), screen);
    }
}

TEST_F(Popup, ItsCaptureLooksLikeIt) {
    CCZ4Popup* popup = open(Type::None, false);
    popup->getControl("<scene>busy")->setVisible(false);
    const Picture before = stage.picture();
    RenderTexture* capture = popup->createPopupCaptureImage(0, 0);
    // Taking the capture must leave the screen as it was.
    EXPECT_EQ(stage.picture().differenceFrom(before), 0);
    // The capture holds just the window, so it has to be put at the window's centre before it can
    // stand in for the hidden popup.
    capture->setPosition(kWindow.center());
    popup->setVisible(false);
    stage.add(capture);
    EXPECT_EQ(stage.picture().differenceFrom(before), 0);
}

TEST_F(Popup, AThousandLeaveNothingBehind) {
    const Director& director = *Director::getInstance();
    const auto census = [&] {
        // Lets closings that are still under way finish first; otherwise their nodes and actions
        // would be counted.
        stage.runFor(1, 0.5);
        // Listeners and actions are counted objects, too.
        return std::tuple(Ref::livingCount(), director.getSceneNodeCount(),
                          director.getScheduler()->getTimerCount(),
                          director.getActionManager()->getNumberOfRunningActions());
    };
    const auto before = census();
    for (int i = 0; i < 1000; ++i) {
        // The remainders by 8, 7 and 5 repeat together only after 280 rounds, so a thousand rounds
        // meet each pair of animations, both closed and removed.
        CCZ4Popup* popup = open(Type{i % 8});
        popup->setPopupCloseActionType(Type{i % 7});
        if (i % 5 == 0)
            popup->removeFromParent();
        else
            popup->sendCommand("<btn>ok");
        stage.runFor(0.2, 0.2);
    }
    EXPECT_EQ(census(), before);
    // Every fifth popup is removed by hand and reports nothing, which leaves 1000 - 200.
    EXPECT_EQ(std::ranges::count(heard, "gone"), 800);
}

class ResizablePopup : public UITest {
protected:
    /// The distances of a control from the frame's left, bottom, right and top edges, in whole units.
    std::array<long, 4> margins(const char* name) {
        const Rect frame = Stage::boundsOf(popup->getControl("<scene>resize"));
        const Rect box = Stage::boundsOf(popup->getControl(name));
        return {std::lround(box.minX() - frame.minX()), std::lround(box.minY() - frame.minY()),
                std::lround(frame.maxX() - box.maxX()), std::lround(frame.maxY() - box.maxY())};
    }
    Size size() const { return popup->getUIRect().size; }

    const std::string longText =
        "A group with two eyes lives, and a group with one eye dies, unless it shares its liberties.";
    CCZ4ResizablePopup* popup = stage.show(CCZ4ResizablePopup::simplePopup(kFile, "tail", false, Type::None));
};

TEST_F(ResizablePopup, GrowsAroundItsTextsAndShrinksAgain) {
    popup->resizeWithBodyTailText(longText, longText + longText, "Life");
    EXPECT_NEAR(size().width, 290, 10);
    EXPECT_GT(size().height, 280);
    const Rect frame = Stage::boundsOf(popup->getControl("<scene>resize"));
    // The popup grows evenly about the centre of the 480 by 880 screen.
    EXPECT_PRED2(coincide, frame, Rect(Vec2{240, 440} - size().center(), size()));

    enum { kLeft, kBottom, kRight, kTop };
    EXPECT_EQ(margins("<text>title")[kTop], 5);
    EXPECT_EQ(margins("<_text>body")[kTop], 40);
    EXPECT_EQ(margins("<text>tail")[kBottom], 55);
    // The tail follows the body at a distance of 5, however many lines the body takes.
    EXPECT_NEAR(Stage::boundsOf(popup->getControl("<_text>body")).minY(),
                Stage::boundsOf(popup->getControl("<text>tail")).maxY() + 5, 0.01);
    for (const char* name : {"<text>title", "<_text>body", "<text>tail"}) {
        auto* label = popup->getControlAs<CCZ4Font>(name);
        EXPECT_EQ(std::pair(margins(name)[kLeft], margins(name)[kRight]), std::pair(20L, 20L)) << name;
        EXPECT_LE(label->getTextBounding().size.height, label->getContentSize().height + 0.01f) << name;
    }
    EXPECT_EQ(std::pair(margins("<btn>ok")[kRight], margins("<btn>ok")[kBottom]), std::pair(10L, 5L));
    EXPECT_EQ(std::pair(margins("<layer>badge")[kLeft], margins("<layer>badge")[kTop]), std::pair(5L, 10L));

    popup->resizeWithBodyTailText("Yes", "No");
    // Both texts are short now, so the size falls back to the smallest instead of keeping what the
    // long ones needed.
    EXPECT_EQ(size(), (Size{200, 160}));
}

TEST_F(ResizablePopup, ALockedWidthYieldsOnlyToTheTitle) {
    popup->enableLockWidth();
    popup->resizeWithText(longText);
    // With the width locked, the long body can only wrap and add height.
    EXPECT_EQ(size().width, 200);
    popup->resizeWithText("Yes", "A title that is longer than the body may be");
    EXPECT_GT(size().width, 300);
    EXPECT_EQ(size().height, 160);
    popup->resizeByBodyTextContentSize({260, 50});
    // The width is the given 260 plus the margins of 20 on both sides. The lock does not hold back
    // a size that is asked for directly.
    EXPECT_EQ(size(), (Size{300, 180}));
}

TEST_F(ResizablePopup, FollowsALabelOnceItIsScheduled) {
    popup->scheduleUpdate();
    popup->getControlAs<CCZ4Font>("<_text>body")->setText(longText);
    // The label was changed behind the popup's back, and a single frame has to be enough to notice
    // it.
    stage.step();
    const Size grown = size();
    EXPECT_GT(grown.height, 200);
    stage.step(5);
    // Further frames must not change the size, so the layout does not feed on its own result.
    EXPECT_EQ(size(), grown);
}

} // namespace
