// Screens made of the theme's parts. The pictures are for people to look at.

#include "UITest.h"
#include "text/CCZ4FontEx.h"
#include "z4render/layer/CCZ4WebViewLayer.h"
#include "z4render/popup/CCZ4ResizablePopup.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

using namespace mirel2d;

namespace {

constexpr const char* kGallery = "spr/ui_gallery.z4spr";

// The fixture's screen reports its commands to `heard`; the four rows are separate copies of one
// scene, and each gets its text before it goes into the list.
class Gallery : public UITest {
protected:
    void SetUp() override {
        screen = stage.show(CCZ4UILayer::simpleUI(kGallery, "controls"));
        screen->setCommandTarget(this, &Gallery::hear);
        auto* list = screen->getControlAs<CCZ4ScrollLayer>("<scroll>games");
        // A fatal failure here leaves only SetUp, but GoogleTest then skips the test's body, so no
        // test works on a screen without its list.
        ASSERT_TRUE(list);
        for (const char* players : {"haejin 9p  -  jialing 9p", "dolsori 9d  -  haneul 9d", "baram 6d  -  yun7 6d",
                                    "kumo 3d  -  hwan 3d"}) {
            CCZ4UILayer* row = CCZ4UILayer::simpleUI(kGallery, "row");
            row->getControlAs<CCZ4Font>("<text>players")->setText(players);
            list->addItem(row);
        }
        stage.runFor(0.5);
    }

    CCZ4UILayer* screen = nullptr;
};

TEST_F(Gallery, EveryTypeOfControlBecomesItsNode) {
    EXPECT_TRUE(screen->getControlAs<CCZ4MenuItemSprite>("<btn>play"));
    EXPECT_TRUE(screen->getControlAs<CCZ4Sprite>("<scene>thinking"));
    EXPECT_TRUE(screen->getControlAs<CCZ4Sprite>("<scene>linked"));
    EXPECT_TRUE(screen->getControlAs<CCZ4Font>("<text>plain"));
    EXPECT_TRUE(screen->getControlAs<CCZ4Layer>("<layer>badge"));
    EXPECT_TRUE(screen->getControlAs<CCZ4ClippingLayer>("<clip>corner"));
    EXPECT_TRUE(screen->getControlAs<CCZ4WebViewLayer>("<webview>news"));
    // These four are known to the file as controls, so they have a property, yet they get no node.
    for (const char* name : {"<_handler>sound", "<custom>area", "<loopscene>unused", "<spine>mascot"})
        EXPECT_TRUE(screen->getControlProperty(name) && !screen->getControl(name)) << name;

    // Disabled before the reference picture is taken, so that hiding the board is the only change
    // between the two pictures.
    button("<btn>pass")->setEnabled(false);
    const Picture picture = stage.picture();
    picture.save("ui_controls");
    screen->getControl("<_scene>board")->setVisible(false);
    EXPECT_GT(stage.picture().region({28, 684, 108, 108}).differenceFrom(picture.region({28, 684, 108, 108})), 0.9);
    // The first region ends at x = 28 + 108 = 136 and this strip begins at 137, so the board may
    // not spill over its right edge by even a unit.
    EXPECT_EQ(stage.picture().region({137, 600, 60, 280}).differenceFrom(picture.region({137, 600, 60, 280})), 0);
}

TEST_F(Gallery, ADisabledButtonDimsEveryKindOfLabelUntilItIsEnabled) {
    CCZ4MenuItemSprite* play = button("<btn>play");
    // The second is drawn letter by letter and the third, for its shadow, from a cached picture.
    for (const bool cached : {false, true}) {
        CCZ4FontEx* label = CCZ4FontEx::fontWithFile(CCZ4UILayer::s_defaultFontName, 24);
        label->setText("Hint");
        label->enableShadow(cached);
        label->setPosition({cached ? 380.f : 30.f, 24});
        play->addChild(label);
    }
    // Takes a new picture at each call and cuts it to the button's present bounds.
    const auto look = [&] { return stage.picture().region(Stage::boundsOf(play)); };
    const Picture enabled = look();
    // Makes sure that the labels at both ends are drawn in this colour. Without it, the zero share
    // expected below would also hold for labels that are missing.
    ASSERT_GT(enabled.boundsOf({}, 16).size.width, 380);

    play->setEnabled(false);
    // Catches any label that stayed dark; the next line shows that the outer ones were recoloured
    // and did not vanish.
    EXPECT_EQ(look().shareOf({}, 110), 0);
    EXPECT_GT(look().boundsOf({0x6c, 0x80, 0x7e}, 8).size.width, 380);
    play->setEnabled(true);
    EXPECT_EQ(look().differenceFrom(enabled), 0);
}

TEST_F(Gallery, AMessageTooLargeForTheScreenShrinksItsTexts) {
    // The notch takes 30 off the top of the 880 high screen. World y runs upwards, so 0 to 850
    // remains for the popup.
    stage.setNotch(30);
    auto* popup = stage.add(CCZ4ResizablePopup::simplePopup(kGallery, "message", true, ePopupActionType::None));
    auto* body = popup->getControlAs<CCZ4Font>("<text>body");
    std::string rules;
    for (int i = 1; i <= 14; ++i) {
        rules += std::to_string(i) + ". A game that is still running when the server goes down is saved and can be "
                                     "continued afterwards, with the clocks as they stood.\n\n";
    }

    // One text is tall through its line breaks alone, the other through long paragraphs that have
    // to wrap.
    for (const std::string& text : {"Far" + std::string(2000, '\n') + "apart", rules}) {
        popup->resizeWithText(text, "The rules of this server, as of the first of June");
        const Rect frame = Stage::boundsOf(stage.find("<scene>resize"));
        // A rectangle equals its intersection with another only if it lies wholly inside it.
        EXPECT_PRED2(coincide, frame.intersection({0, 0, 480, 850}), frame);
        EXPECT_GT(frame.size.height, 700) << "no smaller than it has to be";
        EXPECT_LE(body->getTextBounding().size.height, body->getContentSize().height + 0.01f);
    }
    stage.runFor(0.2);
    stage.picture().save("ui_message_too_long");

    // Shrinking must not stick: after two oversized messages a short one has to be back at the
    // full sizes of 16 and 22.
    popup->resizeWithText("Leave the room?", "Notice");
    EXPECT_EQ(body->getFontSize(), 16);
    EXPECT_EQ(popup->getControlAs<CCZ4Font>("<text>title")->getFontSize(), 22);
}

TEST_F(Gallery, AMessageFitsAShortAndAVeryLongText) {
    std::string rules;
    for (int i = 0; i < 3; ++i) {
        rules += "The server will be down for maintenance tonight. Games that are still running at that time are "
                 "saved and can be continued afterwards, with the clocks as they stood.\n\n";
    }
    rules += "점검 중에는 대국을 시작할 수 없습니다. 이용에 불편을 드려 죄송합니다.";

    for (const auto& [name, text] :
         {std::pair<std::string, std::string>{"short", "Leave the room?"}, {"long", rules}}) {
        auto* popup = CCZ4ResizablePopup::simplePopup(kGallery, "message", true, ePopupActionType::Default);
        popup->setClaimTouchesOutside(true);
        popup->resizeWithText(text);
        stage.add(popup);
        stage.runFor(0.5);
        stage.picture().save("ui_message_" + name);

        auto* body = popup->getControlAs<CCZ4Font>("<text>body");
        EXPECT_EQ(popup->getUIRect().size.width, 432);
        // Compares two truths, so it demands both that the short text keeps the height of 232 and
        // that the long one does not.
        EXPECT_EQ(popup->getUIRect().size.height == 232, name == "short");
        EXPECT_LE(body->getTextBounding().size.height, body->getContentSize().height + 0.01f);
        // With y running upwards this puts the bottom of the text above the top of the button.
        EXPECT_GT(Stage::boundsOf(body).minY(), Stage::boundsOf(stage.find("<btn>ok")).maxY());

        stage.tap("<btn>lobby");
        stage.tap("<btn>cancel");
        stage.runFor(0.3);
        // Nothing of the popup may be left, as the next round looks its controls up by the same
        // names.
        EXPECT_FALSE(stage.find("<text>body"));
    }
    // Only the screen reports to `heard`, the popups were given no target, so an entry would mean
    // that a tap got past a popup.
    EXPECT_EQ(heard, Log{});
}

} // namespace
