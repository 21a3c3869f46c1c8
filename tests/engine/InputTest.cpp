/*
 * Sends touches, keys, custom events and text straight to the dispatchers and compares the journal
 * with the expected order of calls. A touch is offered to one listener after another until a claim
 * swallows it, and a claimant then gets the rest of that finger's calls; the tests change the
 * tree, the claims or the menu in between. The menu tests use two buttons whose callbacks note
 * their names. Several handlers remove their own node, so the expected text also tells how long an
 * object lives.
 */
#include "mirel2d/base/Clock.h"
#include "mirel2d/input/IMEDelegate.h"
#include "mirel2d/input/IMEDispatcher.h"
#include "mirel2d/scene/Menu.h"
#include "mirel2d/scene/MenuItemSprite.h"
#include "tests/engine/EngineTest.h"

namespace mirel2d::test {
namespace {

using enum TouchPhase;

class InputTest : public EngineTest {
protected:
    // Claims nothing until claims is set, so by default such a probe hears began and no more.
    Probe* touchable(Node* parent, std::string name, int zOrder = 0) {
        Probe* probe = add(parent, std::move(name), zOrder);
        probe->on("began")->on("moved")->on("ended")->on("cancelled")->setTouchEnabled(true);
        return probe;
    }

    void addFixed(std::string name, int priority) {
        TouchListener* listener = TouchListener::create();
        // Returning false leaves the touch to those that follow. The name is captured by value
        // because the listener outlives this call.
        listener->onTouchBegan = [this, name](Touch*, Event*) {
            journal.note(name);
            return false;
        };
        events.addEventListenerWithFixedPriority(listener, priority);
    }

    std::string swipe() {
        for (const TouchPhase phase : {Began, Moved, Ended})
            touch(phase);
        return journal.take();
    }
};

TEST_F(InputTest, WhatIsDrawnOnTopIsAskedFirst) {
    addFixed("after", 1);
    addFixed("before", -1);
    addFixed("first", -2);
    touchable(scene, "floating")->setGlobalZOrder(1);
    Probe* popup = touchable(scene, "popup", 9);
    touchable(popup, "button");
    touchable(popup, "veil", -1);
    touchable(scene, "board");
    Layer* plain = Layer::create(); // it claims nothing
    plain->setTouchEnabled(true);
    scene->addChild(plain, 10);
    // Negative priorities come first, lowest leading, then nodes from front to back, then positive
    // priorities. A global z of 1 beats the popup's local 9. The button lies in front of its
    // parent and is asked before it; the veil at -1 lies behind and is asked after. The layer at
    // 10 is topmost, yet holds nothing back.
    EXPECT_EQ(swipe(), "first before floating.began button.began popup.began veil.began board.began after");
}

TEST_F(InputTest, TheSwallowModeIsReadAfterBegan) {
    const std::string shared = "top.began low.began top.moved low.moved top.ended low.ended";
    const std::pair<SwallowMode, std::string> cases[] = {
        {SwallowMode::PassOn, shared},
        {SwallowMode::Swallow, "top.began top.moved top.ended"},
        {SwallowMode::Share, shared},
    };
    touchable(scene, "low")->claims = true;
    Probe* top = touchable(scene, "top");
    top->claims = true;
    for (const auto& each : cases) {
        // The mode is set inside began, so a dispatcher that read it before the call would use
        // that of the previous round. Swallow keeps low from being asked at all.
        top->on("began", [&] { top->getTouchListener()->setSwallowMode(each.first); });
        EXPECT_EQ(swipe(), each.second);
    }
}

TEST_F(InputTest, AHandlerMayDestroyItsLayerAndOthers) {
    touchable(scene, "low");
    Probe* victim = touchable(scene, "victim")->on("died");
    Probe* top = touchable(scene, "top")->on("died");
    top->on("began", [&] {
        top->removeFromParent();
        victim->removeFromParent();
        touchable(scene, "new");
    });
    // The victim dies at once and is not asked, though it was next in line. top notes its call
    // after the reaction, so it has to outlive its own handler. The layer added meanwhile does not
    // take part in this touch.
    EXPECT_EQ(swipe(), "victim.died top.began top.died low.began");
}

TEST_F(InputTest, AClaimEndsInOneWayOnly) {
    // Held here because the last interruption takes the layer out of the scene; for the same
    // reason that row must stay last.
    const RefPtr<Probe> layer = touchable(scene, "a");
    layer->claims = true;
    // A cancelled claim gets neither moved nor ended afterwards. A second Began for the same
    // finger cancels the old claim before making a new one, and the end of an unknown finger
    // changes nothing. Switching touch off drops the claim without a call, and switching it on
    // again does not bring it back.
    const std::pair<std::function<void()>, std::string> interruptions[] = {
        {[&] { events.cancelAllTouches(); }, "a.cancelled"},
        {[&] { touch(Began); }, "a.cancelled a.began a.moved a.ended"},
        {[&] { touch(Ended, {}, 1); }, "a.moved a.ended"},
        {[&] { layer->setTouchEnabled(false), layer->setTouchEnabled(true); }, ""},
        {[&] { layer->removeFromParent(); }, "a.cancelled"},
    };
    for (const auto& [interrupt, expected] : interruptions) {
        touch(Began);
        // Drops the began of the setup, so that what remains was caused by the interruption or
        // came after it.
        journal.take();
        interrupt();
        touch(Moved);
        touch(Ended);
        EXPECT_EQ(journal.take(), expected);
    }
}

TEST_F(InputTest, TheSecondTapOfADoubleTapIsNotForWhatHasJustCome) {
    constexpr Vec2 kPlace{100, 100};
    enum class First { PressesNothing, PressesButton, IsForgotten };
    using enum First;
    // A tap is held back if a button was pressed shortly before and close by. A point 14 units
    // away is near and one 60 away is not. A change 0.25 s after the press puts the second tap at
    // 0.35 s, still held back; a change at 0.35 s puts it at 0.45 s, which is heard. Without a
    // noted press, or after reset, the tap goes through.
    const struct {
        First first;
        double changesAfter; ///< The second tap comes 0.1 s later.
        Vec2 second;
        bool isHeard;
    } cases[] = {
        {PressesButton, 0, {110, 90}, false}, {PressesButton, 0.25, kPlace, false},
        {PressesButton, 0.35, kPlace, true},  {PressesButton, 0, {160, 100}, true},
        {PressesNothing, 0, kPlace, true},    {IsForgotten, 0, kPlace, true},
    };
    Clock::set(0);
    touchable(scene, "layer")->claims = true;
    for (const auto& [first, changesAfter, second, isHeard] : cases) {
        touch(Began, kPlace);
        touch(Ended, kPlace);
        if (first != PressesNothing)
            events.notePress();
        if (first == IsForgotten)
            events.reset();
        Clock::advance(changesAfter);
        events.expectSecondTap();
        journal.take();
        Clock::advance(0.1);
        touch(Began, second);
        touch(Ended, second);
        EXPECT_EQ(journal.take(), isHeard ? "layer.began layer.ended" : "") << changesAfter;
        // Moves time on, so that the press of this round cannot hold back the first tap of the
        // next.
        Clock::advance(1);
    }
    // The clock is shared beyond this test and would otherwise stay under manual control.
    Clock::followSystem();
}

TEST_F(InputTest, APopupThatClosesOnAKeyLivesUntilAllHaveHeardIt) {
    add(scene, "scene")->on("key")->setKeypadEnabled(true);
    Probe* popup = add(scene, "popup")->on("died");
    popup->on("key", [&] { popup->removeFromParent(); })->setKeypadEnabled(true);
    events.dispatchKeyReleased(KeyCode::Back);
    // The popup is asked first and removes itself, yet dies after the scene's layer has heard the
    // key, so the dispatcher must keep its receivers alive until the round is over.
    EXPECT_EQ(journal.take(), "popup.key scene.key popup.died");

    KeyListener* field = KeyListener::create();
    field->onKeyReleased = [](KeyCode, Event* event) { event->stopPropagation(); };
    events.addEventListenerWithFixedPriority(field, -1);
    events.dispatchKeyReleased(KeyCode::Back);
    EXPECT_EQ(journal.take(), "");
}

TEST_F(InputTest, ACustomListenerMayRemoveItself) {
    // The callback reads once through a reference, which is set by the time an event is
    // dispatched. It goes on using its captures after removing the listener, so the function must
    // survive until it returns.
    CustomListener* once = events.addCustomEventListener("ready", [&](CustomEvent* event) {
        events.removeEventListener(once);
        journal.note(static_cast<const char*>(event->getUserData()));
    });
    char data[] = "data";
    char other[] = "other";
    events.dispatchCustomEvent("other", other);
    events.dispatchCustomEvent("ready", data);
    events.dispatchCustomEvent("ready", data);
    EXPECT_EQ(journal.take(), "data");
}

class MenuTest : public EngineTest {
protected:
    // The buttons are 44 wide and 100 apart, which leaves kOutside in the gap between them.
    static constexpr Vec2 kOnLeft{100, 100};
    static constexpr Vec2 kOnRight{200, 100};
    static constexpr Vec2 kOutside{150, 100};

    void SetUp() override {
        EngineTest::SetUp();
        menu = Menu::create();
        scene->addChild(menu);
        left = addButton("left", kOnLeft);
        addButton("right", kOnRight);
        step();
    }

    MenuItemSprite* addButton(std::string name, Vec2 position) {
        Node* normal = Node::create();
        normal->setContentSize({44, 44});
        auto* item = makeInitialized<MenuItemSprite>(&MenuItemSprite::initWithNormalSprite, normal, Node::create(),
                                                     nullptr, [this, name](Ref* sender) {
                                                         // The item must be back in its normal state before
                                                         // the callback runs, since the callback may destroy
                                                         // it.
                                                         EXPECT_FALSE(static_cast<MenuItem*>(sender)->isSelected());
                                                         journal.note(name);
                                                     });
        item->setPosition(position);
        menu->addChild(item);
        return item;
    }

    // Runs meanwhile between Began and Moved, when an item may already be selected.
    std::string press(
        Vec2 from, Vec2 to, const std::function<void()>& meanwhile = [] {}) {
        touch(Began, from);
        meanwhile();
        touch(Moved, to);
        touch(Ended, to);
        return journal.take();
    }

    Menu* menu = nullptr;
    MenuItemSprite* left = nullptr;
};

TEST_F(MenuTest, TheItemUnderTheLiftedFingerIsActivated) {
    EXPECT_EQ(press(kOnLeft, kOnLeft), "left");
    EXPECT_EQ(press(kOnLeft, kOnRight), "right");
    EXPECT_EQ(press(kOnLeft, kOutside), "");
    EXPECT_EQ(press(kOutside, kOnLeft), "");
    const auto secondTouch = [&] {
        touch(Began, kOnRight, 1);
        touch(Ended, kOnRight, 1);
    };
    // A second finger neither activates its own item nor disturbs the press of the first.
    EXPECT_EQ(press(kOnLeft, kOnLeft, secondTouch), "left");
    EXPECT_EQ(press(kOnLeft, kOnLeft, [&] { menu->onTouchCancelled(nullptr, nullptr); }), "");
    const auto switchOffAndOn = [&] {
        menu->setTouchEnabled(false);
        menu->setTouchEnabled(true);
    };
    EXPECT_EQ(press(kOnLeft, kOnLeft, switchOffAndOn), "");
    // Shows that the interrupted presses above left nothing stuck. The next line disables left for
    // good, so the last one has to use right.
    EXPECT_EQ(press(kOnLeft, kOnLeft), "left");
    EXPECT_EQ(press(kOnLeft, kOnLeft, [&] { left->setIsEnabled(false); }), "");
    EXPECT_EQ(press(kOnRight, kOnRight, [&] { scene->setVisible(false); }), "");
}

TEST_F(MenuTest, AnItemShowsTheImageOfItsState) {
    touch(Began, kOnLeft);
    EXPECT_TRUE(left->getSelectedImage()->isVisible());
    EXPECT_FALSE(left->getNormalImage()->isVisible());
    // The finger is still down here. Disabling ends the press, so enabling the item again shows
    // the normal image, not the selected one.
    left->setEnabled(false);
    EXPECT_TRUE(left->getNormalImage()->isVisible()) << "it has no disabled image";
    left->setDisabledImage(Node::create());
    EXPECT_FALSE(left->getNormalImage()->isVisible());
    left->setEnabled(true);
    EXPECT_TRUE(left->getNormalImage()->isVisible()) << "the press ended when it was disabled";
    EXPECT_FALSE(left->getDisabledImage()->isVisible());
}

TEST_F(MenuTest, TheCallbackMayDestroyTheMenu) {
    // 40 characters do not fit into the small buffer of common std::string implementations, so the
    // word lies on the heap and goes with the closure. It is read after the callback has been
    // replaced and the menu removed, so the running function must be kept alive until it returns.
    left->setCallback([this, word = std::string(40, 'x')](Ref*) {
        left->setCallback({});
        menu->removeFromParent();
        journal.note(word);
    });
    EXPECT_EQ(press(kOnLeft, kOnLeft), std::string(40, 'x'));
}

struct Field : Probe, IMEDelegate {
    Field(Journal& journal, std::string name) : Probe(journal, std::move(name)), journal(journal) {}

    bool canDetachWithIME() override { return mayDetach; }
    // A line break removes the field before the note is made, so the dispatcher must hold the
    // field during the call.
    void insertText(std::string_view text) override {
        if (text == "\n")
            removeFromParent();
        journal.note(getName() + ":" + std::string(text));
    }
    void keyboardWillShow(IMEKeyboardNotificationInfo&) override { journal.note(getName() + ".show"); }
    void keyboardWillHide(IMEKeyboardNotificationInfo&) override { journal.note(getName() + ".hide"); }

    Journal& journal;
    bool mayDetach = true;
};

TEST_F(InputTest, TextGoesToTheAttachedFieldAndAllHearTheKeyboard) {
    IMEDispatcher& keyboard = *IMEDispatcher::getInstance();
    auto* a = makeAutoreleased<Field>(journal, "a");
    auto* b = makeAutoreleased<Field>(journal, "b");
    scene->addChild(a);
    scene->addChild(b);
    keyboard.dispatchInsertText("lost");
    EXPECT_TRUE(a->attachWithIME());
    EXPECT_TRUE(a->attachWithIME());
    // Drains the autorelease pool, which leaves the scene as owner of both fields; a can then die
    // as soon as it is removed.
    step();
    EXPECT_EQ(journal.take(), "a.show b.show");

    a->mayDetach = false;
    // b cannot take over while a refuses to let go, and it has nothing to detach itself. The text
    // below still goes to a.
    EXPECT_FALSE(b->attachWithIME());
    EXPECT_FALSE(b->detachWithIME());
    keyboard.dispatchInsertText("go");
    // a dies here although mayDetach is false: refusing to detach does not keep the keyboard open.
    // b alone is left to hear it hide.
    keyboard.dispatchInsertText("\n");
    EXPECT_FALSE(keyboard.isKeyboardOpen()) << "its field has died";
    step();
    EXPECT_EQ(journal.take(), "a:go a:\n b.hide");
}

} // namespace
} // namespace mirel2d::test
