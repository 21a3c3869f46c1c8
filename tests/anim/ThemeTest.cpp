/*
 * Shows the game's theme files on a stage and checks the pictures: draw calls, button states,
 * popups and the logo. The screens are built by the game's own layer classes from named scenes in
 * the gallery, and controls are then found by name. Checks compare parts of one picture, or
 * pictures of two moments or sizes, so there are no stored images to match. Each test makes a
 * stage of its own, and time passes on it only when the test runs it.
 */
#include "tests/support/Stage.h"
#include "ui/layer/CCZ4UILayerEx.h"
#include "ui/widgets/CCZ4MenuItemSpriteEx.h"
#include "ui/widgets/cImgNumber.h"
#include "z4/anim/Z4XSprAni.h"
#include "z4render/popup/CCZ4ResizablePopup.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <gtest/gtest.h>

using namespace mirel2d;

namespace {

constexpr const char* kGallery = "spr/theme_gallery.z4spr";

// Puts the lobby together as a screen of separate parts. The six rows are 80 apart, from y = 548
// down to 148. The result has no parent yet, so the caller has to show it.
CCZ4UILayer* lobby() {
    CCZ4UILayer* screen = CCZ4UILayer::simpleUI(kGallery, "lobby");
    for (int i = 0; i < 6; ++i) {
        CCZ4UILayer* row = CCZ4UILayer::simpleUI(kGallery, "room");
        row->setPosition({0, 548 - 80.f * i});
        screen->addChild(row);
    }
    CCZ4UILayer* more = CCZ4UILayer::simpleUI(kGallery, "more");
    more->setPosition({0, 92});
    screen->addChild(more);
    return screen;
}

// Adds a number in one of the digit styles. The style is a name inside the digits file, not a file
// of its own.
void addNumber(Node* parent, const char* digits, const char* text, Vec2 at) {
    cImgNumber* number = cImgNumber::ImgNumberWithFile("spr/digits.z4spr", digits);
    number->setPosition(at);
    number->SetText(text, false);
    parent->addChild(number);
}

TEST(Theme, AScreenOfPartsTakesFewDrawCallsAtAnySize) {
    Stage stage({.launchGame = false});
    stage.show(lobby());
    const Picture small = stage.picture().save("theme_lobby");
    // Counts the frame that was just drawn, so it has to follow the picture.
    EXPECT_LE(stage.drawCalls(), 4);
    EXPECT_EQ(Stage::boundsOf(Stage::find("<btn>play")), Rect(12, 702, 286, 72));

    // 2.25 times as wide as 480 by 880 but 2.7 times as high, so the shape of the screen changes
    // too.
    stage.resize(1080, 2400);
    const Picture large = stage.picture().save("theme_lobby_large");
    EXPECT_LE(stage.drawCalls(), 4);
    // The points are in the game's units and not in pixels, which is why the same ones fit both
    // pictures.
    for (const Vec2 point : {Vec2{40, 760}, Vec2{40, 715}, Vec2{30, 660}, Vec2{280, 590}, Vec2{300, 850}})
        EXPECT_TRUE(isNear(large.at(point), small.at(point))) << point.x << ", " << point.y;
}

TEST(Theme, EveryButtonHasFourDifferentStates) {
    Stage stage; // The extended labels need the game's string table.
    auto* screen = stage.show(CCZ4UILayerEx::simpleUI(kGallery, "controls"));
    const std::vector<std::string> styles = {"amber", "green", "red", "quiet", "icon"};
    // The gallery has a button for each style and state, such as "<btn>amberPressed".
    const auto button = [&](const std::string& name) {
        return screen->getControlAs<CCZ4MenuItemSpriteEx>("<btn>" + name);
    };
    // The "Normal" buttons are left alone, to compare the others with.
    for (const std::string& style : styles) {
        button(style + "Pressed")->selected();
        button(style + "Disabled")->setEnabled(false);
        button(style + "Locked")->locked();
    }
    auto* gauge = stage.add(CCZ4Sprite::spriteMultiSceneWithFile(kGallery, "progress"));
    gauge->setPosition({12, 322});
    gauge->aniSetProgressRatio(0.6f);
    screen->getControlAsImgNumber("<imgNum>score")->SetText("12:08", false);
    addNumber(screen, "amber", "1,240K", {130, 270});
    addNumber(screen, "green", "+35", {270, 270});
    addNumber(screen, "red", "-6.5%", {360, 270});

    // One picture, taken after all the changes, serves all the checks below.
    const Picture picture = stage.picture().save("theme_controls");
    for (const std::string& style : styles) {
        // Begins anew for each style, so a state is compared with the others of its own style: six
        // pairs for four states.
        std::vector<Picture> seen;
        for (const char* state : {"Normal", "Pressed", "Disabled", "Locked"}) {
            // The upper right corner: clear of the caption, and where the lock hangs.
            const Rect bounds = Stage::boundsOf(button(style + state));
            const Picture corner = picture.region({bounds.maxX() - 20, bounds.maxY() - 14, 20, 14});
            for (const Picture& other : seen)
                EXPECT_GT(corner.differenceFrom(other, 6), 0.2) << style << state;
            seen.push_back(corner);
        }
        for (const char* state : {"Disabled", "Locked"}) {
            // Half of 40 by 16 is taken off the middle, which puts the checked box in the centre
            // of the button.
            const Vec2 middle = Stage::boundsOf(button(style + state)).center();
            EXPECT_EQ(picture.region({middle - Vec2{20, 8}, Size{40, 16}}).shareOf({}, 110), 0) << style << state;
        }
    }
    // A strip 4 high through the gauge, which begins at y = 322. The colour is that of the filled
    // part.
    const Rect filled = picture.region({0, 326, 480, 4}).boundsOf({205, 142, 44}, 24);
    // The gauge begins at 12 and is 456 wide, so at 0.6 the filling ends at 285.6.
    EXPECT_NEAR(filled.maxX(), 12 + 456 * 0.6, 2);
}

TEST(Theme, PopupsOpenAndGrow) {
    Stage stage({.launchGame = false});
    stage.show(lobby());
    auto* popup = stage.add(CCZ4Popup::simplePopup(kGallery, "popup", true, ePopupOpenActionType{1}));
    // Lets the opening end, so that the picture shows the popup at rest and the tap finds the
    // button in its place.
    stage.runFor(0.5);
    popup->getControlAs<CCZ4MenuItemSprite>("<btn>Master")->setEnabled(false);
    stage.picture().save("theme_popup");
    stage.tap("<btn>cancel");
    // The first popup must be gone before the next one opens, as the checks below search the whole
    // stage by name.
    ASSERT_TRUE(stage.runUntil([] { return !Stage::find("<btn>cancel"); }));

    auto* message = stage.add(CCZ4ResizablePopup::simplePopup(kGallery, "message", true, {}));
    std::string text;
    for (int i = 0; i < 5; ++i)
        text += "The server rests tonight from two to four. Games that run then are kept for you. ";
    // Five copies of the text are more than the popup has room for at first, so the frame has to
    // grow.
    message->resizeWithText(text);
    stage.runFor(0.5);
    stage.picture().save("theme_message");
    const Rect frame = Stage::boundsOf(Stage::find("<scene>resize"));
    EXPECT_GT(frame.size.height, 300);
    // After growing, the button must keep its distance of 22 from the lower edge, and the rule
    // below its 66 from the upper one. Either would be off if it had stayed where it was.
    EXPECT_NEAR(Stage::boundsOf(Stage::find("<btn>ok")).minY(), frame.minY() + 22, 1);
    EXPECT_NEAR(Stage::boundsOf(Stage::find("<scene>rule")).minY(), frame.maxY() - 66, 1);
}

TEST(Theme, TheLogoCoversTheScreenAndPlacesItsStones) {
    Stage stage({.launchGame = false});
    auto* logo = stage.show(CCZ4Sprite::spriteMultiSceneWithFile("spr/IntroBack2.z4spr", "CI"));
    // Taken before the animation starts, as the moment to compare the end with.
    const Picture first = stage.picture();
    logo->playAnimation();
    stage.runFor(logo->aniGetLength());
    EXPECT_GT(stage.picture().save("theme_logo").differenceFrom(first), 0.01);
    // Where nothing is drawn the stage stays black, so a single pure black pixel would mean a gap
    // in the background.
    EXPECT_EQ(first.shareOf({0, 0, 0, 255}, 0), 0);
}

} // namespace
