/*
 * Drives menu buttons with a simulated finger and checks when they fire, what they tell their
 * targets and which picture they show. Each test gets a fresh "buttons" screen from the fixture,
 * with a plain button for the timing and one with four looks for the pictures. Commands land in
 * the log that all steps of a test share, so hold() empties it before counting. Looks are read
 * back from the drawn picture by colour rather than asked of the button.
 */
#include "tests/popups/PopupsTest.h"
#include "text/CCZ4FontEx.h"
#include "ui/widgets/CCZ4MenuItemSpriteEx.h"

using namespace mirel2d;

namespace {

// These are the fills of the four looks in the test images. They are compared exactly, so image
// and constant must change together.
constexpr Color4B kNormal{0, 0, 255, 255};
constexpr Color4B kPressed{0, 255, 255, 255};
constexpr Color4B kDisabled{136, 136, 136, 255};
constexpr Color4B kLocked{255, 0, 0, 255};

class ButtonTest : public PopupsTest {
protected:
    /// Holds the plain button; gives how often it fired before the finger was lifted, and how often then.
    std::pair<int, int> hold(double seconds) {
        // The log is cleared at the start and not at the end, so a test can still read what this
        // hold produced.
        heard.clear();
        stage.press(plain);
        // Steps of a millisecond keep the firing times exact enough to count repeats that are 50
        // ms apart.
        stage.runFor(seconds, 0.001);
        const int held = std::ssize(heard);
        stage.release();
        // The second after lifting the finger catches a button that goes on firing.
        stage.runFor(1, 0.1);
        return {held, std::ssize(heard) - held};
    }
    /// The colour that fills the stretched button with four looks.
    Color4B face() {
        const Picture picture = stage.picture().region({141, 276, 198, 48});
        const Color4B color = picture.at({240, 300});
        // The point is the middle of the region: 141 + 99 = 240 and 276 + 24 = 300. Unless the
        // whole region has that one colour the answer is transparent black, which matches none of
        // the four looks, so a half-covered or badly stretched button fails.
        return picture.shareOf(color) == 1 ? color : Color4B{0, 0, 0, 0};
    }

    // Members are initialised in the order they are declared, so the layer must stay above the
    // buttons that are looked up in it.
    CCZ4UILayerEx* layer = show("buttons");
    CCZ4MenuItemSpriteEx* plain = layer->getControlAsCCZ4MenuItemSpriteEx("<btn>plain");
    CCZ4MenuItemSpriteEx* states = layer->getControlAsCCZ4MenuItemSpriteEx("<btn>states");
};

// The gaps shrink from 0.1 to 0.065 to 0.05 s. Lifting the finger fires once more, and a hold that
// ends before the first repeat is an ordinary tap. The second hold of 0.28 s gives 4 again, so the
// pace starts afresh with each press.
TEST_F(ButtonTest, RepeatsFasterWhileHeldAndStartsSlowAgain) {
    plain->setTouchMode(_BUTTON_CLICKMODE::Repeat);
    EXPECT_EQ(hold(0.05), std::pair(0, 1));
    EXPECT_EQ(hold(0.28), std::pair(4, 1)); // At 0.1, 0.165, 0.215 and 0.265 s.
    EXPECT_EQ(hold(0.28), std::pair(4, 1));
    // The first repeat now waits for 0.5 s, and a second does not fit into 0.7 s.
    plain->setReleaseCheckTime(0.5f);
    EXPECT_EQ(hold(0.7), std::pair(1, 1));
}

TEST_F(ButtonTest, ALongPressFiresOnce) {
    plain->setTouchMode(_BUTTON_CLICKMODE::LongPress);
    // The callback can tell a long press from a tap while it runs, as both arrive through it.
    plain->setCallback([&](Ref*) { heard.push_back(plain->isLongPressFiring() ? "long" : "tap"); });
    EXPECT_EQ(hold(1), std::pair(1, 0));
    EXPECT_EQ(heard, Log{"long"});
    EXPECT_EQ(hold(0.3), std::pair(0, 1));
    EXPECT_EQ(heard, Log{"tap"});
    // With long presses off, a hold of 1 s fires nothing, not even on release, while a short tap
    // still works. The flag is static and outlives the test, so it has to be put back.
    CCZ4MenuItemSpriteEx::DisableLongTouchMode = true;
    EXPECT_EQ(hold(1), std::pair(0, 0));
    EXPECT_EQ(hold(0.3), std::pair(0, 1));
    CCZ4MenuItemSpriteEx::DisableLongTouchMode = false;
}

TEST_F(ButtonTest, AHeldButtonMayDestroyItsScreen) {
    for (const auto mode : {_BUTTON_CLICKMODE::Repeat, _BUTTON_CLICKMODE::LongPress}) {
        // The pass before destroyed its screen, so the layer and the button are fetched anew.
        layer = show("buttons");
        plain = layer->getControlAsCCZ4MenuItemSpriteEx("<btn>plain");
        plain->setTouchMode(mode);
        layer->setCommandTarget([&](Node*, const char* command) {
            heard.push_back(command);
            // The screen goes while its button is still handling the press. A repeating button
            // would fire many times in a second; the single command shows that it stopped, and the
            // release must find nothing left to fire.
            layer->destroyUI();
        });
        EXPECT_EQ(hold(1), std::pair(1, 0));
    }
}

TEST_F(ButtonTest, DisablingEndsTheRepeatingAndTheSwelling) {
    plain->setTouchMode(_BUTTON_CLICKMODE::Repeat);
    stage.press(plain);
    // 0.05 s is before the first repeat, so nothing has fired when the button is disabled. The
    // finger is lifted while it is off, and enabling it again must not make up for the lost tap.
    stage.runFor(0.05);
    plain->setEnabled(false);
    stage.release();
    plain->setEnabled(true);
    stage.runFor(1, 0.05);
    EXPECT_EQ(heard, Log{});
    EXPECT_FLOAT_EQ(plain->getScale(), 1);
}

TEST_F(ButtonTest, SwellsAndTellsItsTargetsWhenTheFingerComesAndGoes) {
    Witness down{heard, "down"}, up{heard, "up"};
    plain->setSelectedTarget(&down, &Witness::hear);
    plain->setCanceledTarget(&up, &Witness::hear);
    stage.press(plain);
    stage.runFor(0.7, 0.1);
    EXPECT_FLOAT_EQ(plain->getScale(), 1.02f);
    // Sliding off the button cancels the press: it shrinks back and tells the "up" target, but no
    // command follows. In a full tap the command comes last, after "up".
    stage.moveTo({10, 10});
    stage.release();
    stage.runFor(0.2, 0.1);
    EXPECT_FLOAT_EQ(plain->getScale(), 1);
    stage.tap(plain);
    EXPECT_EQ(heard, (Log{"down", "up", "down", "up", "<btn>plain"}));
}

TEST_F(ButtonTest, ShowsTheImageOfItsState) {
    EXPECT_EQ(face(), kNormal);
    states->ToggleSelected();
    EXPECT_EQ(face(), kPressed);
    states->ToggleUnSelected();
    states->locked();
    EXPECT_EQ(face(), kLocked);
    states->unlocked();
    EXPECT_EQ(face(), kNormal);

    states->setEnabled(false);
    EXPECT_EQ(face(), kDisabled);
    // The button was disabled just before, and this lock makes it pressable again. Locking twice
    // must be the same as locking once.
    states->setIsLocked(true, true);
    states->setIsLocked(true, true);
    stage.tap(states);
    EXPECT_EQ(heard, Log{"<btn>states"}) << "a locked button can be pressed, to say why it is locked";
    // The lock goes before the disabled look. With the lock sprite hidden the normal image shows,
    // not the disabled one, and unlocking leaves it so until the button is disabled again.
    states->setEnabled(false);
    EXPECT_EQ(face(), kLocked);
    states->getLockedSprite()->setVisible(false);
    EXPECT_EQ(face(), kNormal);
    states->setIsLocked(false, true);
    EXPECT_EQ(face(), kNormal);
    states->setEnabled(false);
    EXPECT_EQ(face(), kDisabled);
}

TEST_F(ButtonTest, ALockSpriteCoversAButtonThatWasMadeFromSprites) {
    const auto art = [](const char* scene) { return CCZ4Sprite::spriteSceneWithFile(kFile, scene); };
    auto* button = CCZ4MenuItemSpriteEx::itemWithSprite(art("states"), nullptr, nullptr, art("states_l"), {});
    button->setPosition(240, 100);
    // The lock is set before the button is on the stage. An image of 100 by 50 centred on (240,
    // 100) begins at (190, 75).
    button->locked();
    stage.add(button);
    EXPECT_EQ(stage.picture().boundsOf(kLocked), Rect(190, 75, 100, 50));
}

TEST_F(ButtonTest, ALockImageLiesElsewhereOrIsTakenFromTheFile) {
    // The padlock is added to the stage itself, not to the button. It is hidden until the button
    // is locked, and the button stays visible beside it.
    CCZ4Sprite* padlock = stage.add(CCZ4Sprite::spriteSceneWithFile(kFile, "states_l"));
    plain->setLockSprite(padlock);
    EXPECT_FALSE(padlock->isVisible());
    plain->locked();
    EXPECT_TRUE(padlock->isVisible() && plain->isVisible());

    using Button = CCZ4MenuItemSpriteEx;
    const auto faceOf = [&](Button* button) {
        button->setPosition(240, 100);
        return stage.picture().at({240, 100});
    };
    Button* button = stage.show(Button::itemWithSheetOfFile(kFile, 0, -1, -1, 1, {}));
    EXPECT_EQ(faceOf(button), kNormal);
    button->locked();
    EXPECT_EQ(faceOf(button), kLocked);

    button = stage.show(Button::itemWithMultiSceneOfFile(kFile, "face", "", "", "", {}));
    EXPECT_EQ(faceOf(button), kNormal);
    button->locked();
    EXPECT_EQ(faceOf(button), kLocked);
    button->setLockedScene("states_d");
    EXPECT_EQ(faceOf(button), kDisabled);
    // The button is still locked here, so the normal colour comes from the new lock image.
    button->setLockedMScene("face");
    EXPECT_EQ(faceOf(button), kNormal);
    // After sheet 1, asking for sheet 2 and for a scene named "absent" still leaves the locked
    // colour.
    button->setLockedSheet(1);
    button->setLockedSheet(2);
    button->setLockedScene("absent");
    EXPECT_EQ(faceOf(button), kLocked);
}

TEST_F(ButtonTest, LabelsAndTintFollowTheState) {
    const auto label = [&](const std::string& name) { return layer->getControlAsCCZ4FontEx("<_text>" + name); };
    // Joins the texts of the labels found on the button, so a single name means that no second
    // label shows.
    const auto shown = [&] {
        std::string names;
        for (const CCZ4Font* each : Stage::findAll<CCZ4Font>(plain))
            names += each->getText();
        return names;
    };
    plain->setNormalText(label("normal"));
    plain->setSelectText(label("select"));
    plain->setLockText(label("lock"));
    EXPECT_EQ(shown(), "normal");
    plain->setEnabled(false);
    EXPECT_EQ(shown(), "select");
    EXPECT_EQ(plain->getNormalImage()->getColor(), (Color3B{190, 190, 190}));
    plain->setEnabled(true);
    // The tint is applied at the moment of disabling, so the switch has to be set before that.
    plain->setIsSetDisableColor(false);
    plain->setEnabled(false);
    EXPECT_EQ(plain->getNormalImage()->getColor(), (Color3B{255, 255, 255}));

    plain->locked();
    // Without a lock image the button itself disappears, but its lock label must remain.
    EXPECT_FALSE(plain->isVisible()) << "it has no lock image";
    EXPECT_TRUE(label("lock")->isVisible());
    plain->unlocked();
    EXPECT_EQ(shown(), "normal");
    plain->SetButtonTextState(3);
    EXPECT_EQ(shown(), "");
}

TEST_F(ButtonTest, TheThemesButtonLooksDifferentInEachState) {
    layer->getControlAsCCZ4MenuItemSpriteEx("<btn>Disabled")->setEnabled(false);
    layer->getControlAsCCZ4MenuItemSpriteEx("<btn>Locked")->locked();
    layer->getControlAsCCZ4MenuItemSpriteEx("<btn>Premium")->setIsLocked(true, false);
    // The finger stays down while the picture is taken, which keeps this button in its pressed
    // look.
    stage.press("<btn>Pressed");
    const Picture picture = stage.picture().region({0, 410, 480, 440}).save("popups_buttons");
    // The points compared lie 80 apart in the same column, on the same spot of different buttons.
    EXPECT_FALSE(isNear(picture.at({80, 788}), picture.at({80, 708})));
    EXPECT_FALSE(isNear(picture.at({80, 788}), picture.at({80, 628})));
    EXPECT_FALSE(isNear(picture.at({433, 649}), picture.at({433, 569}))) << "the padlock";
}

} // namespace
