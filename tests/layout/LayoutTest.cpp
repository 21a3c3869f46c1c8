#include "mirel2d/base/Director.h"
#include "mirel2d/scene/LayerColor.h"
#include "mirel2d/scene/Scene.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Stage.h"
#include "ui/layer/CCZ4UILayerEx.h"
#include "ui/layout/cLayoutComponents.h"
#include "ui/layout/cLayoutLayerColor.h"
#include "ui/layout/cLayoutRestoreManager.h"
#include "ui/widgets/CCZ4ScrollLayerEx.h"
#include "ui/widgets/cImgNumber.h"
#include "ui/widgets/groupedButtonControl.h"
#include "z4render/menu/CCZ4MenuItemSprite.h"
#include "z4render/popup/CCZ4Popup.h"

#include <gtest/gtest.h>

using namespace mirel2d;
using Anchor = cLayout::eVerticalAnchor;

namespace {

constexpr const char* kArt = "spr/layout_test.z4spr";
constexpr Color4B kIvory{0xf4, 0xee, 0xe0};

void expectNear(const Rect& actual, const Rect& wanted, float tolerance = 0.01f) {
    EXPECT_NEAR(actual.minX(), wanted.minX(), tolerance);
    EXPECT_NEAR(actual.minY(), wanted.minY(), tolerance);
    EXPECT_NEAR(actual.maxX(), wanted.maxX(), tolerance);
    EXPECT_NEAR(actual.maxY(), wanted.maxY(), tolerance);
}

void expectAt(const Node* node, Vec2 wanted) {
    expectNear({node->getPosition(), {}}, {wanted, {}});
}

/// The real game, past its intro, so that a new screen size goes through the application.
class Layout : public testing::Test {
protected:
    void SetUp() override { stage.show(Scene::create()); }

    Node* nodeAt(Vec2 position) {
        Node* node = Node::create();
        node->setPosition(position);
        return stage.add(node);
    }

    /// Until the list rests and its scroll bar has faded.
    void settle() { stage.runFor(3, 0.5); }

    CCZ4UILayerEx* showLobby() {
        CCZ4UILayerEx* lobby = stage.show(CCZ4UILayerEx::simpleUI(kArt, "lobby"));
        const char* players[] = {"haejin 9p", "jialing 9p", "dolsori 9d", "haneul 9d", "baram 6d",
                                 "yun7 6d",   "mirae2 3d",  "okdol 3d",   "kumo 3d"};
        for (std::size_t game = 0; game < 16; ++game) {
            CCZ4UILayerEx* row = CCZ4UILayerEx::simpleUI(kArt, "game");
            row->getControlAs<CCZ4Font>("<text>black")->setText(players[2 * game % std::size(players)]);
            row->getControlAs<CCZ4Font>("<text>white")->setText(players[(2 * game + 1) % std::size(players)]);
            games(lobby)->addItem(row);
        }
        settle();
        return lobby;
    }

    static CCZ4ScrollLayerEx* games(CCZ4UILayer* lobby) {
        return lobby->getControlAs<CCZ4ScrollLayerEx>("<scroll>games");
    }

    LogCapture quiet;
    Stage stage;
};

TEST_F(Layout, OneScreenIsLaidOutAnewForEveryDevice) {
    CCZ4UILayerEx* lobby = showLobby();
    const Picture first = stage.picture();
    std::string pressed;
    lobby->setCommandTarget([&](Node*, const char* command) { pressed = command; });

    const struct {
        const char* name;
        int width, height, notch;
        float beyond; ///< how far the safe area reaches beyond the design, above and below
    } devices[] = {{"layout_360x800_notch", 360, 800, 30, 160.f / 3},
                   {"layout_800x1280", 800, 1280, 0, 0},
                   {"layout_480x880_notch", 480, 880, 30, -30},
                   {"layout_480x880", 480, 880, 0, 0}};
    for (const auto& device : devices) {
        SCOPED_TRACE(device.name);
        stage.resize(device.width, device.height);
        stage.setNotch(device.notch);
        settle();
        stage.picture().save(device.name);

        expectNear(Stage::boundsOf(Stage::find("<btn>play")), {12, 710 + device.beyond, 272, 68});
        expectNear(Stage::boundsOf(Stage::find("<btn>shop")), {240, 4 - device.beyond, 120, 68});
        expectNear(games(lobby)->getWorldClippingRect(), {0, 76 - device.beyond, 480, 620 + 2 * device.beyond});
        EXPECT_NEAR(Stage::boundsOf(games(lobby)->getContainer()).maxY(), 696 + device.beyond, 0.01);
        pressed.clear();
        stage.tap({300, 10 - device.beyond});
        EXPECT_EQ(pressed, "<btn>shop");
    }
    settle();
    EXPECT_EQ(stage.picture().differenceFrom(first), 0);
}

TEST_F(Layout, AScreenThatWasResizedLooksLikeOneBuiltAtThatSizeAndKeepsItsPlaceInTheList) {
    CCZ4UILayerEx* lobby = showLobby();
    games(lobby)->setScrollPos(1);
    stage.resize(360, 800);
    settle();
    const Picture resized = stage.picture();

    games(showLobby())->setScrollPos(1);
    settle();
    EXPECT_EQ(stage.picture().differenceFrom(resized), 0);
}

TEST_F(Layout, AnchorsShiftByTheSafeAreaAndDoNotDriftWithResizing) {
    const struct {
        Anchor anchor;
        Vec2 onTall; ///< 40 taller than the design
        Vec2 onWide; ///< 40 wider
    } cases[] = {{Anchor::None, {0, 0}, {0, 0}},        {Anchor::Top, {0, 40}, {0, 0}},
                 {Anchor::Middle, {0, 20}, {0, 0}},     {Anchor::Bottom, {0, 0}, {0, 0}},
                 {Anchor::Center, {0, 20}, {20, 0}},    {Anchor::Fixed, {0, 0}, {0, 0}},
                 {Anchor::SafeTop, {0, 900}, {0, 880}}, {Anchor::SafeMiddle, {0, 20}, {0, 0}},
                 {Anchor::SafeBottom, {0, -20}, {0, 0}}};
    const Vec2 designed{10, 100};
    for (const auto& [anchor, onTall, onWide] : cases) {
        SCOPED_TRACE(static_cast<int>(anchor));
        stage.resize(130, 220);
        Node* node = nodeAt(designed);
        cLayout::addPositionByAnchor(node, anchor);
        expectAt(node, designed + onWide);
        stage.resize(120, 230);
        expectAt(node, designed + onTall);
    }
}

TEST_F(Layout, MeasuresAndCentringFollowTheDevice) {
    stage.resize(480, 1100);
    stage.setNotch(110);
    EXPECT_FLOAT_EQ(cLayout::GetTopOffsetY(), 110);
    EXPECT_FLOAT_EQ(cLayout::GetScreenAreaScaleY(), 1.25f);
    EXPECT_FLOAT_EQ(cLayout::GetSafeAreaScaleY(), 1);

    stage.setNotch(0);
    stage.resize(528, 880);
    EXPECT_FLOAT_EQ(cLayout::GetSafeAreaScaleX(), 1.1f);
    EXPECT_FLOAT_EQ(cLayout::GetScreenAreaScaleX(), 1.1f);
    Node* node = nodeAt({});
    cLayout::setPositionToCenter(node);
    expectAt(node, {264, 440});
    EXPECT_EQ(cLayout::getScreenCenter(), (Vec2{240, 440}));
    cLayout::setPositionToCenterBySize(node, {80, 80});
    expectAt(node, {200, 400});
    CCZ4Sprite* art = CCZ4Sprite::spriteMultiSceneWithFile(kArt, "bubble");
    cLayout::setPositionToCenterByBoundingSize(art);
    expectAt(art, {203, 418});
    cLayout::setPositionToCenterByScriptSize(art, "<bound>");
    expectAt(art, {204, 408});
    Vec2 scale;
    Interface_customBackground::_convertScale(scale, true, false, {2, 3}, {5, 7});
    EXPECT_EQ(scale, (Vec2{10, 3}));

    Director::getInstance()->setWorldDisplayMode(DisplayMode::FitWidth);
    EXPECT_EQ(cLayout::GetSafeAreaScaleX(), 1);
}

TEST_F(Layout, ALayoutControlGivesAnchorAndRectangle) {
    CCZ4Sprite* art = CCZ4Sprite::spriteMultiSceneWithFile(kArt, "anchored");
    Anchor anchor = Anchor::Bottom;
    Rect rect;
    EXPECT_FALSE(cLayout::parserLayout("<btn>", art->aniGetTrack("<layout>top"), anchor, rect));
    EXPECT_FALSE(cLayout::parserLayout("<layout>", nullptr, anchor, rect));
    EXPECT_TRUE(cLayout::parserLayout("<LAYOUT>", art->aniGetTrack("<layout>top"), anchor, rect));
    EXPECT_EQ(rect, Rect(0, -60, 480, 60));
    EXPECT_TRUE(cLayout::parserLayout("<layout>", art->aniGetTrack("<layout>unknown"), anchor, rect));
    EXPECT_EQ(anchor, Anchor::SafeTop);
    EXPECT_EQ(rect, Rect(1, 2, 30, 40));
}

TEST_F(Layout, ArtStretchesDownwardsOrFillsTheScreenWhateverItsOriginAndScale) {
    const auto showBlock = [&](cLayout::eLayout layout) {
        stage.resize(480, 880);
        cLayout::setPositionByLayout(layout,
                                     stage.show(CCZ4UILayer::simpleUI(kArt, "blocks"))->getControl("<scene>block"));
        const Rect designed = stage.picture().boundsOf(kIvory);
        stage.resize(480, 980);
        return designed;
    };
    const Rect designed = showBlock(cLayout::eLayout::Stretch);
    EXPECT_NEAR(designed.size.height, 84, 1);
    expectNear(stage.picture().boundsOf(kIvory), {designed.origin - Vec2{0, 100}, {144, 184}}, 1);

    expectNear(showBlock(cLayout::eLayout::Fill), {0, 0, 480, 880}, 1);
    expectNear(stage.picture().boundsOf(kIvory), {0, -50, 480, 980}, 1);
}

TEST_F(Layout, APlainNodeStretchesAtBothEnds) {
    Node* node = stage.show(Node::create());
    node->setContentSize({100, 200});
    stage.resize(480, 980);
    EXPECT_FALSE(cLayoutComponent::getLayoutComponent(node));
    cLayout::setPositionByLayout(cLayout::eLayout::Stretch, node);
    EXPECT_TRUE(cLayoutComponent::getLayoutComponent(node));
    EXPECT_EQ(node->getContentSize(), (Size{100, 400}));
    EXPECT_EQ(node->getPosition(), (Vec2{0, -50}));
}

TEST_F(Layout, AMovedNumberStaysThereWhenItsTextChanges) {
    cImgNumber* number = cImgNumber::ImgNumberWithFile("spr/digits.z4spr", "ivory");
    number->setPosition(Vec2{100, 200});
    number->SetAlign(ImgNumberDefine::TextAlignment::Right, ImgNumberDefine::VertAlignment::Center);
    number->SetLayoutSize({200, 60});
    number->SetText("12", false);
    const Vec2 designed = stage.add(number)->getPosition();

    cLayout::setPositionByLayout(cLayout::eLayout::Move, number);
    stage.resize(480, 980);
    number->SetText("34", false);
    expectAt(number, designed - Vec2{0, 100});
}

TEST_F(Layout, ANodeThatIsNotShownCatchesUpWhenItIs) {
    const RefPtr<Node> node = Node::create();
    cLayout::addPositionByAnchor(node, Anchor::Top);
    cLayout::addPositionByAnchor(node, Anchor::SafeTop); // the first anchor is the one remembered
    stage.resize(480, 920);
    expectAt(node, {0, 880});
    expectAt(stage.add(node.get()), {0, 40});

    node->setPositionY(7);
    node->removeFromParent();
    expectAt(stage.add(node.get()), {0, 7});
}

TEST_F(Layout, NodesThatLayThemselvesOutComeLast) {
    struct Follower : Node, cInterfaceLayoutCustom {
        void restoreCustomLayout() override { setPosition(leader->getPosition()); }
        Node* leader = nullptr;
    };
    auto* follower = stage.add(makeAutoreleased<Follower>());
    follower->leader = nodeAt({});
    cLayoutCustomComponent::createLayoutCustomComponent(follower);
    cLayout::addPositionByAnchor(follower->leader, Anchor::Top);
    const std::array bound{nodeAt({5, 6}), nodeAt({7, 8})};
    cLayoutBoundComponent::createLayoutBoundComponent(bound[0], Anchor::Top);
    cLayoutBoundComponent::createLayoutBoundComponent(bound[1], cLayout::eLayout::Move);
    for (Node* node : bound)
        node->setPosition(0, 0);

    stage.resize(480, 920);
    expectAt(follower, {0, 40});
    expectAt(bound[0], {5, 6});
    expectAt(bound[1], {7, 8});
}

TEST_F(Layout, TheDimmingBehindAPopupCoversTheNewScreen) {
    CCZ4Popup* popup = CCZ4Popup::simplePopup(kArt, "bubble", true, ePopupActionType::Default);
    cLayoutPopupComponent::createLayoutPopupComponent(stage.add(popup));
    stage.resize(480, 1000);
    expectNear(Stage::boundsOf(popup->getBackColorLayer()), {0, -60, 480, 1000});
}

TEST_F(Layout, TheGuideOutlinesScreenSafeAreaAndDesign) {
    stage.resize(480, 1000);
    stage.setNotch(20);
    stage.add(cLayoutLayerColor::create());
    const Picture picture = stage.picture();
    EXPECT_EQ(picture.at({240, 939.5f}), (Color4B{255, 0, 0}));
    EXPECT_EQ(picture.at({240, 919.5f}), (Color4B{0, 255, 0}));
    EXPECT_EQ(picture.at({240, 879.5f}), (Color4B{0, 0, 255}));
    expectNear(picture.boundsOf({255, 255, 0}), {1, -39, 476, 956}, 0.6f);
}

TEST_F(Layout, ButtonsOfARowTakeTheRoomOfOneLeftOut) {
    CCZ4UILayerEx* lobby = showLobby();
    const auto bounds = [](const char* name) { return Stage::boundsOf(Stage::find(name)); };
    groupedButtonControl row;
    const auto insert = [&](const char* name, bool enabled, float left, float right) {
        row.insert(std::make_unique<groupedButtonControl::Entry>(
            groupedButtonControl::Entry{.leftSpace = left, .rightSpace = right, .enabled = enabled, .name = name}));
    };
    insert("<btn>study", true, 500, 500);
    insert("<btn>play", true, 0, 0);
    insert("<btn>players", true, 0, 8);
    insert("<btn>study", false, 32, 60);
    lobby->getControl("<btn>study")->setVisible(false);
    lobby->getControl("<_text>study")->setVisible(false);

    row.setOrder("<btn>play\n<btn>unknown\n<btn>study\n<btn>unknown\n<btn>players");
    row.updateButtonResize(lobby);
    expectNear(bounds("<btn>play"), {12, 710, 272, 68});

    row.setOrder("<btn>play\n<btn>study\n<btn>players");
    row.updateButtonResize(static_cast<Interface_customBackground*>(lobby));
    stage.picture().save("layout_grouped_buttons");
    expectNear(bounds("<btn>play"), {12, 710, 304, 68});
    expectNear(bounds("<btn>players"), {324, 710, 144, 68});
    EXPECT_NEAR(bounds("<_text>players").center().x, 396, 0.01);
    expectNear(Stage::boundsOf(lobby->getControlAs<CCZ4MenuItemSprite>("<btn>players")->getNormalImage()),
               {324, 710, 144, 68});
}

} // namespace
