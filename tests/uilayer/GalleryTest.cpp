// Screens made of the theme's parts. The pictures are for people to look at.

#include "UITest.h"
#include "z4render/CCZ4ResizablePopup.h"
#include "z4render/CCZ4ScrollLayer.h"
#include "z4render/CCZ4WebViewLayer.h"

using namespace mirel2d;

namespace {

constexpr const char* kGallery = "spr/ui_gallery.z4spr";

class Gallery : public UITest {
protected:
    void SetUp() override {
        screen = stage.show(CCZ4UILayer::simpleUI(kGallery, "controls"));
        screen->setCommandTarget(this, &Gallery::hear);
        auto* list = screen->getControlAs<CCZ4ScrollLayer>("<scroll>games");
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
    for (const char* name : {"<_handler>sound", "<custom>area", "<loopscene>unused", "<spine>mascot"})
        EXPECT_TRUE(screen->getControlProperty(name) && !screen->getControl(name)) << name;

    button("<btn>pass")->setEnabled(false);
    const Picture picture = stage.picture();
    picture.save("ui_controls");
    screen->getControl("<_scene>board")->setVisible(false);
    EXPECT_GT(stage.picture().region({28, 684, 108, 108}).differenceFrom(picture.region({28, 684, 108, 108})), 0.9);
    EXPECT_EQ(stage.picture().region({137, 600, 60, 280}).differenceFrom(picture.region({137, 600, 60, 280})), 0);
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
        EXPECT_EQ(popup->getUIRect().size.height == 232, name == "short");
        EXPECT_LE(body->getTextBounding().size.height, body->getContentSize().height + 0.01f);
        EXPECT_GT(Stage::boundsOf(body).minY(), Stage::boundsOf(stage.find("<btn>ok")).maxY());

        stage.tap("<btn>lobby");
        stage.tap("<btn>cancel");
        stage.runFor(0.3);
        EXPECT_FALSE(stage.find("<text>body"));
    }
    EXPECT_EQ(heard, Log{});
}

} // namespace
