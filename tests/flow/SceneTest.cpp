// Changing scenes, and what lies over them.

#include "SingletonPack.h"
#include "betting/AlarmPopup.h"
#include "cJSONObject.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "flow/cZoneManager.h"
#include "mirel2d/scene/LayerColor.h"
#include "ranking/notices/PolicyAlarmPopup.h"
#include "ranking/notices/ScrollText.h"
#include "state/PlayerMgr.h"
#include "tests/support/Colours.h"
#include "tests/support/Stage.h"
#include "z4render/label/CCZ4Font.h"
#include "z4render/node/CCZ4PunchedNode.h"
#include "z4render/node/CCZ4TransitionFadeEx.h"

#include <gmock/gmock.h>

using namespace mirel2d;

namespace {

// The centre of the 480 by 880 window: 480 / 2 and 880 / 2.
constexpr Vec2 kMiddle{240, 440};

// Fills the window with one colour and writes down its starts and ends. One pixel then tells which
// scene is seen, and the record tells which calls were made and in what order.
class PlainScene : public cSceneBase {
public:
    static PlainScene* add(SCENE id, Color4B color) {
        auto* scene = node<PlainScene>();
        scene->getRoot()->addChild(LayerColor::create(color, 480, 880));
        // The manager finds the scene by this id from now on. Callers get a plain pointer to look
        // at and have nothing to release.
        GetSceneMgr()->AddScene(id, scene);
        return scene;
    }
    void StartScene() override { visits += "start "; }
    void EndScene() override { visits += "end "; }

    std::string visits;
};

TEST(Scenes, AChangeEndsTheOldSceneClosesItsPopupsAndFadesItsPictureOut) {
    Stage stage;
    const PlainScene* lobby = PlainScene::add(SCENE_LOBBY, kRed);
    const PlainScene* shop = PlainScene::add(SCENE_SHOP, kBlue);
    cSceneManager& scenes = *GetSceneMgr();
    scenes.ChangeScene(SCENE_LOBBY);
    stage.step();
    EXPECT_EQ(stage.picture().at(kMiddle), kRed) << "the lobby comes at once";
    // No scene was added under this id, so the change is refused and the lobby stays.
    EXPECT_FALSE(scenes.ChangeScene(SCENE_GAME));

    MsgInterfaceMgr()->ShowAlarmPopup(eAlarmType::None, "News");
    scenes.ZeviGameMoveStore();
    // The back key is off while the fade runs, and on again once the shop is fully shown.
    EXPECT_FALSE(scenes.GetKeyBackEnable());
    stage.step(4);
    const Color4B between = stage.picture().at(kMiddle);
    // Red from the lobby and blue from the shop in the same pixel mean that the fade is under way.
    // The popup has to be gone by then already.
    EXPECT_TRUE(between.r > 60 && between.b > 60);
    EXPECT_EQ(AlarmPopup::s_iProcessObjCnt, 0);
    stage.step(6);
    EXPECT_EQ(stage.picture().at(kMiddle), kBlue);
    EXPECT_TRUE(scenes.GetKeyBackEnable());

    // The shop is already the current scene. Together, these two requests add just one "end start
    // " to its record, and none to the lobby's.
    scenes.ZeviGameMoveStore();
    scenes.ChangeScene(SCENE_SHOP);
    EXPECT_EQ(lobby->visits, "start end ");
    EXPECT_EQ(shop->visits, "start end start ");
}

TEST(Scenes, ThereAndBackWithinAFrameLeavesAWorkingScene) {
    Stage stage;
    PlainScene::add(SCENE_LOBBY, kRed);
    PlainScene::add(SCENE_SHOP, kBlue);
    for (const auto& [home, away, color] :
         {std::tuple{SCENE_LOBBY, SCENE_SHOP, kRed}, {SCENE_SHOP, SCENE_LOBBY, kBlue}}) {
        GetSceneMgr()->ChangeScene(home);
        stage.runFor(0.3);
        // No frame is drawn between these two changes, so the second one arrives before the first
        // has got anywhere. The scene must still end up visible, running and with the back key on.
        GetSceneMgr()->ChangeScene(away);
        GetSceneMgr()->ChangeScene(home);
        stage.runFor(0.3);
        EXPECT_EQ(stage.picture().at(kMiddle), color) << home;
        EXPECT_TRUE(GetSceneMgr()->getCurScene()->isRunning()) << home;
        EXPECT_TRUE(GetSceneMgr()->GetKeyBackEnable()) << home;
    }
    // The loop ended in the shop, whose picture is blue all over. Its share falls below 1 only
    // while the outlines are drawn over it.
    for (const bool show : {true, false}) {
        GetSceneMgr()->getCurScene()->ShowSafeArea(show);
        EXPECT_EQ(stage.picture().shareOf(kBlue) < 1, show) << "the outlines for checking layouts";
    }
}

/// The texts that lie below that height.
std::vector<std::string> bannersInView(float top = 880) {
    std::vector<std::string> texts;
    for (const CCZ4Font* label : Stage::findAll<CCZ4Font>()) {
        // Heights count from the bottom, so the origin plus the height is the upper edge. A label
        // 20 high at 820 ends at 840 and still counts, while one at 830 does not.
        if (const Rect box = Stage::boundsOf(label); box.origin.y + box.size.height <= top)
            texts.push_back(label->getText());
    }
    return texts;
}

TEST(Scenes, BannersTakeTurnsBelowTheNotchAndGoAway) {
    Stage stage;
    // A notch of 40 leaves 880 - 40 = 840 of the height, which is the limit passed to
    // bannersInView() below.
    stage.setNotch(40);
    MsgInterfaceMgr()->ShowAlarmPopup(eAlarmType::RoomEnter, "Dolsori");
    const std::string twoLines = "You will get no more notifications about your games, your bets and your friends.";
    MsgInterfaceMgr()->ShowAlarmPopup(eAlarmType::None, twoLines);
    MsgInterfaceMgr()->ShowPolicyAlarmPopup(twoLines);
    stage.runFor(2, 0.25);
    EXPECT_THAT(bannersInView(840), testing::ElementsAre("Joined: Dolsori"));
    stage.picture().save("flow_banner");
    stage.runFor(4, 0.25);
    EXPECT_EQ(bannersInView(840).size(), 2u);
    stage.shot("flow_banner_two_lines");
    // The alarm and the policy popup were given the same long text, so equal heights show that
    // both break it into as many lines.
    const auto banners = Stage::findAll<CCZ4Font>();
    EXPECT_EQ(banners.back()->getTextBounding().size.height, banners.front()->getTextBounding().size.height);
    // Nothing was tapped in these nine seconds, so the banners must have closed by themselves.
    stage.runFor(3, 0.25);
    EXPECT_TRUE(BaseZ4Popup::s_listOpenBasePopup.empty());
}

TEST(Scenes, TheServersNewsFollowThePlayerUntilTheyCouldBeRead) {
    Stage stage;
    for (const SCENE id : {SCENE_LOGIN, SCENE_LOBBY, SCENE_SHOP})
        PlainScene::add(id, kBlue);
    const auto shownAfter = [&](SCENE next, double seconds) {
        GetSceneMgr()->ChangeScene(next);
        stage.runFor(seconds, 0.1);
        return bannersInView();
    };
    using testing::ElementsAre;
    using testing::IsEmpty;
    GetSceneMgr()->ChangeScene(SCENE_LOBBY);
    MsgInterfaceMgr()->AddServerMsg(u"Your bets paid 500 gold.");
    MsgInterfaceMgr()->ShowAlarmPopup(eAlarmType::RoomEnter, "Dolsori");
    MsgInterfaceMgr()->AddServerMsg(u"You won your game.");
    // Every change comes after 1.5 seconds, too early for the news to count as read, so it starts
    // anew in each scene, even when the lobby follows itself. The player's own banner about
    // Dolsori is not carried along.
    for (const SCENE next : {SCENE_SHOP, SCENE_LOBBY, SCENE_LOBBY, SCENE_SHOP})
        EXPECT_THAT(shownAfter(next, 1.5), ElementsAre("Your bets paid 500 gold.")) << next;
    // With the 1.5 seconds already spent in the shop, this makes 2.5 in one scene. The first news
    // is now done with, and the next change brings the second.
    stage.runFor(1, 0.1);
    EXPECT_THAT(shownAfter(SCENE_LOBBY, 2.5), ElementsAre("You won your game."));
    EXPECT_THAT(shownAfter(SCENE_SHOP, 1), IsEmpty());

    // Changes whose data the client holds without any change of scene. The waiting news has to be
    // told apart by this id.
    const auto signIn = [](Utf16View id) {
        USERINFO_C player{};
        player.id.set(id);
        GetPlayerMgr()->SetUserInfo(player);
    };
    signIn(u"mirae");
    // Two equal messages are two pieces of news: one is shown on the first return to the lobby,
    // the other after Dolsori's turn.
    for (int mail = 0; mail < 2; ++mail)
        MsgInterfaceMgr()->AddServerMsg(u"A mail has come.");
    // The login screen shows no news, however long it stays, but does not use it up either.
    EXPECT_THAT(shownAfter(SCENE_LOGIN, 3), IsEmpty());
    EXPECT_THAT(shownAfter(SCENE_LOBBY, 2.8), ElementsAre("A mail has come.")) << "after the way back";
    signIn(u"dolsori");
    // Mirae's second mail is held back, not dropped, as it appears once Mirae is signed in again.
    EXPECT_THAT(shownAfter(SCENE_SHOP, 1), IsEmpty()) << "the other mail is not Dolsori's";
    signIn(u"mirae");
    EXPECT_THAT(shownAfter(SCENE_LOBBY, 2.8), ElementsAre("A mail has come."));
    EXPECT_THAT(shownAfter(SCENE_SHOP, 1), IsEmpty());
}

TEST(Scenes, AMarqueeRunsOnWithItsTwoCopiesApart) {
    Stage stage({.launchGame = false});
    Node* window = stage.show(LayerColor::create(kBlue, 120, 30));
    CCZ4Font* first = CCZ4Font::fontWithFile("font/NanumGothic.ttf", 20);
    CCZ4Font* second = CCZ4Font::fontWithFile("font/NanumGothic.ttf", 20);
    ASSERT_TRUE(ccz4CreateNode<ScrollText>()->Init(window, first, second, "A long line of news"));
    const float start = first->getPositionX();
    const float gap = second->getPositionX() - start;
    stage.runFor(2, 0.5);
    // 100 units in 2 seconds: the text moves left at 50 a second.
    EXPECT_FLOAT_EQ(first->getPositionX(), start - 100);
    // Everything to the right of the window, which is 120 wide, stays black, so the text is cut
    // off at its edge.
    EXPECT_EQ(stage.picture().region({120, 0, 360, 30}).shareOf({0, 0, 0, 255}), 1);
    stage.runFor(5, 0.5);
    // After 7 seconds, the first copy has left the window and been put behind the second. The
    // order is reversed, but the distance between them is the same as at the start.
    EXPECT_NEAR(first->getPositionX(), second->getPositionX() + gap, 0.01);
}

TEST(Scenes, APunchedCoverLeavesOutTheNodeThatItFollows) {
    Stage stage({.launchGame = false});
    Node* control = stage.show(LayerColor::create(kBlue, 100, 50));
    CCZ4PunchedNode* cover = stage.add(CCZ4PunchedNode::nodeWithSheet("spr/sprite_test.z4spr", 1));
    cover->setContentSize({480, 880});
    cover->setPunchedRect({0, 0, 100, 50});
    // The cover is red, so whatever is not red is the hole.
    EXPECT_EQ(stage.picture().boundsOfAllBut(kRed), Rect(0, 0, 100, 50));

    control->setPosition(200, 300);
    // Takes the hole's place and size from the node. Had the hole stayed at the origin, the cover
    // would hide the moved control and no blue would be found.
    cover->setPunchedRectWithNode(control);
    EXPECT_EQ(stage.picture().boundsOf(kBlue), Rect(200, 300, 100, 50));

    const auto whiteAfter = [&](CCZ4PunchedNode* whole) {
        whole->setContentSize({480, 880});
        stage.show(whole);
        return stage.picture().shareOf(kWhite);
    };
    EXPECT_EQ(whiteAfter(CCZ4PunchedNode::nodeWithScene("spr/sprite_test.z4spr", 1)), 1);
    EXPECT_EQ(whiteAfter(CCZ4PunchedNode::nodeWithSceneName("spr/sprite_test.z4spr", "white")), 1);
}

TEST(Scenes, TheFadeStopsTheOldSceneAtItsMidpoint) {
    Stage stage({.launchGame = false});
    // Holds on to the old scene, which the transition replaces, so that it can still be asked
    // about at the end.
    const RefPtr<Node> old = stage.show(LayerColor::create(kRed, 480, 880));
    // Gives the scheduler an entry for the old scene. Without one, there would be nothing for the
    // fade to stop.
    old->scheduleUpdate();
    stage.show(CCZ4TransitionFadeEx::transitionWithDuration(1, Scene::create(), {0, 0, 255}));
    // The fade lasts 1 second, so its midpoint is at 0.5. The checks lie on either side of it, at
    // 0.4 and at 0.7.
    stage.runFor(0.4, 0.1);
    EXPECT_TRUE(old->getScheduler()->isScheduled(old, &Node::update));
    stage.runFor(0.3, 0.1);
    EXPECT_FALSE(old->getScheduler()->isScheduled(old, &Node::update));
}

TEST(Zone, OfTwoEntriesWithOneCodeTheLaterCounts) {
    cJSONObject state;
    state.parse(R"({"ServerList":[{"ServerCode":"a","MasterIP":"first"},{"ServerCode":"b"},
                                  {"ServerCode":"A","MasterIP":"second","ServerState":"OFF"}]})");
    cZoneManager zone;
    zone.setServerList(state);
    // Codes are compared without regard to case, so "a" and "A" are one server, and the later
    // entry decides both its address and its state.
    zone.setServerCode("A");
    EXPECT_EQ(zone.getServerState()->address, "second");
    EXPECT_FALSE(zone.getServerState()->active);
    // An entry that gives no state counts as active.
    EXPECT_TRUE(zone.getServerState("b")->active);

    zone.setReviewServer("review", 1);
    EXPECT_EQ(zone.getServerState("b")->address, "review");
    zone.setReviewServer("", 1);
    // The review address covered the listed one without overwriting it, so the list's own address
    // is back.
    EXPECT_EQ(zone.getServerState()->address, "second");

    state.parse(R"({"qa_environment":{"AOS":[1,"two",5001],"code":"http://qa"}})");
    // Both lists contain 5001, but the one that also holds 1 and "two" does not cause a switch.
    EXPECT_FALSE(zone.checkReal2QAConfigTrans(state));
    state.parse(R"({"qa_environment":{"AOS":[5001],"code":"http://qa"}})");
    EXPECT_TRUE(zone.checkReal2QAConfigTrans(state));
    EXPECT_TRUE(zone.checkTestZone() && !zone.checkDevZone());
}

} // namespace
