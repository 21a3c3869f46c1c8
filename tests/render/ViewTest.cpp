/*
 * Tests the way between the window and the scene: input, the soft keyboard, the notch, time, and
 * the picture after resizing or losing the surface. No game is launched; a Stage stands for the
 * device, and Witness or an observer writes down what arrives. The world is 480 x 880 units,
 * scaled evenly to fit the frame and centred, and most expected numbers follow from that scale.
 */
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/input/EventDispatcher.h"
#include "mirel2d/input/IMEDelegate.h"
#include "mirel2d/input/KeyboardheightUpdateObserver.h"
#include "mirel2d/render/Texture.h"
#include "mirel2d/scene/Sprite.h"
#include "mirel2d/view/GLView.h"
#include "tests/render/Swatches.h"
#include "tests/support/Stage.h"

#include <gmock/gmock.h>

using namespace mirel2d;

namespace {

/// Writes down the input that reaches it.
class Witness : public Layer, public IMEDelegate {
public:
    Witness() {
        setTouchEnabled(true);
        setKeypadEnabled(true);
    }
    // Returning true claims the touch, so that its end or its cancelling is reported here too.
    bool onTouchBegan(Touch* touch, Event*) override {
        note("began", touch);
        return true;
    }
    void onTouchEnded(Touch* touch, Event*) override { note("ended", touch); }
    void onTouchCancelled(Touch*, Event*) override { heard.push_back("cancelled"); }
    void onKeyReleased(KeyCode, Event*) override { heard.push_back("back"); }
    void insertText(std::string_view text) override { heard.emplace_back(text); }
    void deleteBackward() override { heard.push_back("delete"); }
    void keyboardWillShowAndroid(float height) override { heard.push_back("keyboard " + whole(height)); }

    std::vector<std::string> heard;

private:
    // Rounds, because scaling to pixels and back can leave a small error in the coordinates.
    static std::string whole(float value) { return std::to_string(std::lround(value)); }
    void note(const std::string& what, const Touch* touch) {
        heard.push_back(what + " " + whole(touch->getLocation().x) + "," + whole(touch->getLocation().y));
    }
};

TEST(View, InputArrivesInWorldUnitsAtAnyFrameSize) {
    Stage stage({.width = 1080, .height = 2400, .launchGame = false});
    auto* witness = stage.show(makeAutoreleased<Witness>());
    for (const float x : {0.f, 100.f, 200.f}) {
        Node* button = swatch(kRed, {x, 700, 60, 40});
        button->setName("<btn>ok");
        // Three buttons share one name and the last is hidden. The tap lands at 130,720, the
        // middle of the second, so among equals the last visible one is chosen.
        button->setVisible(x < 200);
        witness->addChild(button);
    }

    stage.tap("<btn>ok");
    // Starts below the world: at 2.25 pixels per unit the frame shows about 93 more units under 0.
    stage.drag({10, -50}, {400, 300});
    stage.pressBack();
    stage.view().setSoftKeyboardHeight(600);
    witness->attachWithIME();
    // The step lets the keyboard's height arrive before any text is typed. This delegate hears the
    // 600 as it was set, unscaled.
    stage.step();
    // The backspace arrives as deleteBackward, the line break as text, and the Korean syllable
    // whole, though it is several bytes long.
    stage.type("a돌\b\n");
    stage.press({1, 2});
    // The finger is still down, so going to the background must cancel its touch.
    stage.enterBackground();
    EXPECT_THAT(witness->heard,
                testing::ElementsAre("began 130,720", "ended 130,720", "began 10,-50", "ended 400,300", "back",
                                     "keyboard 600", "a", "돌", "delete", "\n", "began 1,2", "cancelled"));
    EXPECT_THROW(stage.tap("<btn>absent"), std::runtime_error);
}

TEST(View, ObserversHearEachChangeOfTheKeyboardsHeightInWorldUnits) {
    struct Observer : KeyboardheightUpdateObserver {
        void CallBack_UpdateKeyboardHeight(int height) override { heard.push_back(height); }
        std::vector<int> heard;
    } observer;
    Stage stage({.width = 960, .height = 1760, .launchGame = false});
    stage.view().setSoftKeyboardHeight(600);
    IMEDelegate first, second;
    // The second field takes over at the same height, which is no change, so 300 is heard once.
    for (IMEDelegate* field : {&first, &second}) {
        field->attachWithIME();
        stage.step();
    }
    stage.view().setSoftKeyboardHeight(700);
    second.detachWithIME();
    stage.step();
    // At 2 pixels per unit 600 becomes 300 and 700 becomes 350. The 0 comes when no field is
    // attached any more.
    EXPECT_THAT(observer.heard, testing::ElementsAre(300, 350, 0));
}

TEST(View, ANotchShrinksTheSafeArea) {
    Stage stage({.width = 960, .height = 1760, .launchGame = false});
    stage.setNotch(80, 40);
    // 80 pixels at the top and 40 at the bottom are 40 and 20 units, which leaves 880 - 60 = 820
    // from 20 upwards.
    EXPECT_EQ(Director::getInstance()->getSafeAreaRect(), Rect(0, 20, 480, 820));
}

TEST(View, TimeMovesOnlyWithFrames) {
    Stage stage({.launchGame = false});
    const int64_t start = Clock::wallSeconds();
    stage.runFor(600, 1.0);
    EXPECT_EQ(Clock::wallSeconds(), start + 600);
    // The limit of 2 seconds ends at 602, one short of the target. The second call goes on from
    // there and reaches 603.
    EXPECT_FALSE(stage.runUntil([&] { return Clock::wallSeconds() == start + 603; }, 2));
    EXPECT_TRUE(stage.runUntil([&] { return Clock::wallSeconds() == start + 603; }, 2));
}

TEST(View, ThePictureSurvivesBackgroundResizingAndALostSurface) {
    Stage stage({.launchGame = false});
    Image green(1, 1);
    green.setPixel(0, 0, kGreen);
    Sprite* sprite = Sprite::createWithTexture(std::make_shared<Texture>(green));
    sprite->setPosition(240, 440);
    sprite->setScale(480, 880);
    stage.add(sprite);
    // Red in the upper left corner only, so a picture that is mirrored or shifted would differ.
    stage.add(swatch(kRed, {0, 660, 240, 220}));
    const Picture first = stage.picture();
    int recreations = 0;
    Director::getInstance()->getEventDispatcher()->addCustomEventListener(kEventRendererRecreated,
                                                                          [&](auto*) { ++recreations; });

    stage.enterBackground();
    stage.loseSurface();
    stage.enterForeground();
    EXPECT_EQ(recreations, 1);
    EXPECT_EQ(stage.picture().differenceFrom(first), 0);

    stage.resize(360, 640);
    const Image small = stage.picture().image();
    // The height limits the scale here: 640 / 880 makes the world 349 pixels wide, with black bars
    // of about 5.5 on either side.
    EXPECT_EQ(small.pixel(2, 0), kBlack);
    EXPECT_EQ(small.pixel(7, 0), kRed);
    EXPECT_EQ(small.pixel(352, 639), kGreen);

    stage.resize(1080, 2400);
    const Image tall = stage.picture().image();
    // Now the width limits it: 2.25 x 880 = 1980 pixels of 2400, so the world begins at row 210
    // and ends at 2190.
    EXPECT_EQ(tall.pixel(0, 208), kBlack);
    EXPECT_EQ(tall.pixel(0, 211), kRed);
    EXPECT_EQ(tall.pixel(1079, 2188), kGreen);

    stage.resize(480, 880);
    EXPECT_EQ(stage.picture().differenceFrom(first), 0);
}

} // namespace
