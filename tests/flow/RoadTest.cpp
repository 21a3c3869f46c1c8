// From the logo to the lobby and out again, against the practice server.

#include "SingletonPack.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "flow/LoginScene.h"
#include "flow/QuarvelinMgr.h"
#include "flow/cSceneManager.h"
#include "java/JavaSide.h"
#include "login/LocalAccount.h"
#include "net/HttpTransfer.h"
#include "net/NetworkManager.h"
#include "records/gibo/GiboMgr.h"
#include "server/accounts/Account.h"
#include "server/bets/Ledger.h"
#include "server/community/Notes.h"
#include "server/games/GameMessages.h"
#include "server/shop/Mail.h"
#include "state/ClientChannelMgr.h"
#include "state/PlayerMgr.h"
#include "tests/support/Journey.h"
#include "tests/support/LogCapture.h"
#include "tests/support/ScreenFlaws.h"
#include "tests/support/WireGamer.h"
#include "ui/popup/BaseZ4Popup.h"
#include "z4render/label/CCZ4Font.h"

#include <gmock/gmock.h>

namespace {

using Player = Journey::Player;

// One long story in which each step starts from the state that the last one left. Scene changes
// are therefore asserted, since every later check would be meaningless on the wrong screen, while
// the facts about a screen are merely expected.
TEST(Road, TheFirstStartLeadsThroughEveryScreenAndIsRememberedAtTheNext) {
    const LogCapture log;
    Journey game({.player = Player::Nobody, .travels = false});
    ASSERT_TRUE(game.travelUntil([&] { return game.find("<scene>icon"); }));
    game.runFor(0.5, 0.1);
    game.shot("flow_start");
    ASSERT_TRUE(game.reach(SCENE_PATCH));
    game.shot("flow_patch");
    ASSERT_TRUE(game.reach(SCENE_LOGIN));
    game.runFor(0.5, 0.1);
    game.shot("flow_login");

    game.tap("<btn>signin");
    game.runFor(0.3, 0.1);
    game.picture().save("flow_signing_in");
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    EXPECT_EQ(KWMgr()->getLoginType(), kLoginPC);
    EXPECT_TRUE(GameSystem()->CheckIOSConnectedChannel());
    // The unary plus hands the macro a promoted copy of the field instead of a reference to it,
    // and small integer types are printed as numbers.
    EXPECT_GT(+GetPlayerMgr()->GetUserInfo().money, 0);
    EXPECT_FALSE(GetNetworkMgr()->CheckMasterServerSocket());
    // The token must not turn up in anything logged during the sign-in, so this has to come after
    // the lobby is reached.
    EXPECT_EQ(log.count(KWMgr()->getGameToken()), 0);
    // Kept as a copy, because the client's own state does not outlive the restart below. The same
    // code afterwards shows that the first start's account was found again and no new one was
    // made.
    const std::string userCode = GetPlayerMgr()->GetUserCN();

    game.server.member(KWMgr()->getGameToken(), "Mirae"); // sets the account up
    game.restartClient();
    EXPECT_EQ(GetPlayerMgr()->GetUserCN(), userCode);

    const server::Account& account = game.account();
    game.rest();
    for (const char* button : {"<btn>setting", "<btn>sub_title_grey3", "<btn>logout"})
        game.choose(button);
    EXPECT_TRUE(game.reach(SCENE_LOGIN));
    // The negated "or" demands both: the server has closed the session and the client no longer
    // counts itself as connected.
    EXPECT_FALSE(account.session || GameSystem()->CheckIOSConnectedChannel());
}

// True logs out over a working connection, false cuts the connection first. Either way the same
// road has to follow.
struct LogOut : testing::TestWithParam<bool> {};
INSTANTIATE_TEST_SUITE_P(WithALine, LogOut, testing::Bool());

TEST_P(LogOut, IsFollowedByAVisitAsAGuestAndAReturn) {
    Journey game;
    EXPECT_EQ(GetPlayerMgr()->GetUserInfo().nickname.utf8(), "Mirae");
    // Leaves the lobby on its fourth tab, so that finding the first one lit after the next sign-in
    // proves that the tab was reset.
    game.choose("<btn>tab4");
    if (!GetParam()) {
        game.cutConnection();
        game.rest();
    }
    GetSceneMgr()->LogOutProcessLogic();
    ASSERT_TRUE(game.reach(SCENE_LOGIN, 1));
    // Stays on the login screen for two more seconds, so that a sign-in that starts by itself
    // would have time to show.
    game.runFor(2, 0.1);
    EXPECT_EQ(GetSceneMgr()->getCurSceneEnum(), SCENE_LOGIN) << "nobody signs in by themselves after a logout";
    EXPECT_EQ(GetPlayerMgr()->GetUserCN(), "");

    game.tap("<btn>guest");
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    game.settle();
    EXPECT_NE(GetPlayerMgr()->GetUserInfo().nickname.utf8(), "Mirae");
    EXPECT_TRUE(game.find("<_text>tab1_on"));
    game.choose("<btn>setting");
    game.choose("<btn>sub_title_grey3");
    game.shot("settings_guest");
    // Neither the member's id nor the button may be there for a guest. A failure of either one
    // makes the whole expression false.
    EXPECT_FALSE(game.shows(Journey::kPlayerId) || isOffered("<btn>capy"));
    game.goBack();
    // Besides answering true for a guest, this opens the question whose "yes" leads to the login
    // screen. For the member at the end of the test it answers false.
    EXPECT_TRUE(GameSystem()->ProcessGuestCheck());
    game.runFor(0.3, 0.1);
    game.tap("<btn>yes");
    ASSERT_TRUE(game.reach(SCENE_LOGIN));

    game.tap("<btn>google");
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    // Getting the old nickname back shows that the visit as a guest did not replace the member's
    // account.
    EXPECT_EQ(GetPlayerMgr()->GetUserInfo().nickname.utf8(), "Mirae");
    EXPECT_FALSE(GameSystem()->ProcessGuestCheck());
}

/// The mail that new members get.
constexpr int kWelcomeGift = 9101;

/// A friend, and something on every screen that lists what belongs to an account.
void makeRich(TestServer& server, server::Account& player) {
    // The game is recorded for whoever the journey's token signs in, while everything further down
    // goes to the account passed in. Callers have to pass the account of that token, or the riches
    // are split between two players.
    WireGamer self(server), dolsori(server, "Dolsori");
    self.signIn(Journey::kToken);
    WireGamer::startGame(self, dolsori, WireGamer::friendlyGame(STONE_BLACK));
    // The comma operator runs these from left to right, so the turns alternate and it is Dolsori's
    // turn when he resigns.
    self.play(3, 3), dolsori.play(15, 3), self.play(15, 15);
    dolsori.resign();
    // The result has to arrive before the connection is closed, so that the game is over by then
    // and not merely abandoned.
    self.awaitResult();
    self.hangUp();

    // Binds the player's key to the first placeholder of each statement and the other values to
    // those after it. The course below passes no values, so its single placeholder is the key.
    const auto give = [&](const char* sql, auto... values) {
        server.core().store().run(sql, player.key, values...);
    };
    give("INSERT INTO buddies VALUES (?, ?, ?)", dolsori.account().key, eCommunityBuddyType::Friend);
    give("INSERT INTO courses VALUES (?, 2)");
    server.service<server::Notes>().deliver(player, eCommunityNoteType::Normal, &dolsori.account(), "A good game",
                                            "");
    server.service<server::Mail>().send(player, kWelcomeGift);
    server.service<server::Ledger>().add({.account = player.key, .black = "Aster", .white = "Ivy", .stake = 1000});
    server.setMoney(player, {.gold = 77'000'000, .diamonds = 77});
}

/// Goes through the screens that list what belongs to the player.
void visitOwnScreens(Journey& game, const std::function<void()>& look) {
    // Each way begins in the lobby and lists the buttons to press in order: the third presses
    // "gibo" and then "2". The order matters to ownScreens(), whose results are compared by
    // position.
    const std::vector<const char*> ways[] = {{"<btn>profile"},
                                             {"<btn>receive"},
                                             {"<btn>gibo", "<btn>2"},
                                             {"<btn>study", "<btn>tab3"},
                                             {"<btn>store", "<btn>1"},
                                             {"<btn>friends", "<btn>1"},
                                             {"<btn>friends", "<btn>2"},
                                             {"<btn>massege", "<btn>2"},
                                             {"<btn>ranking"}};
    for (const auto& way : ways) {
        for (const char* button : way)
            game.choose(button);
        // Names the last button in any failure that look() reports, and ends with this pass of the
        // loop.
        SCOPED_TRACE(way.back());
        look();
        // Every way needs the lobby's buttons, so the visit goes straight back there however deep
        // the way led, and waits before the next one starts.
        GetSceneMgr()->ChangeScene(SCENE_LOBBY);
        game.rest();
    }
}

// Being a set, this drops repeated texts and their order. Comparisons tell which words are shown,
// not where or how often.
std::set<std::string> wordsOnTop() {
    std::set<std::string> words;
    for (const mirel2d::CCZ4Font* label : Stage::findAll<mirel2d::CCZ4Font>(BaseZ4Popup::topmost()))
        words.insert(label->getText());
    return words;
}

// Gives one set of words for each way in visitOwnScreens(), in the same order, so equal positions
// in two results mean the same screen.
std::vector<std::set<std::string>> ownScreens(Journey& game) {
    std::vector<std::set<std::string>> screens;
    visitOwnScreens(game, [&] { screens.push_back(wordsOnTop()); });
    return screens;
}

TEST(Road, EveryListIsWholeInAnotherWindow) {
    Journey game({.prepare = [](TestServer& server) { makeRich(server, server.account("Mirae")); }});
    visitOwnScreens(game, [&] {
        const auto words = wordsOnTop();
        game.resize(480, 1000);
        // A taller window may have room for further rows, so more words are fine, but none of
        // those shown before may be lost.
        EXPECT_THAT(wordsOnTop(), testing::IsSupersetOf(words));
        game.resize(480, 880);
        // Back at the first size, the words have to be exactly the same again: nothing missing and
        // nothing left over from the tall window.
        EXPECT_EQ(wordsOnTop(), words);
    });
}

TEST(Road, WhoeverSignsInNextFindsOnlyWhatIsTheirs) {
    constexpr const char* kNextPlayer = "JOURNEY2";
    Journey game({.prepare = [](TestServer& server) {
        server.member(kNextPlayer, "Hana");
        makeRich(server, server.account("Mirae"));
    }});
    const auto lastPlayers = ownScreens(game);
    game.choose("<btn>tab4");
    // Leaves a page behind that is not the first. Finding page 1 after the next sign-in proves
    // that the logout or the sign-in reset it.
    GetGiboMgr()->m_curPage = 2;
    GetSceneMgr()->LogOutProcessLogic();
    ASSERT_TRUE(game.reach(SCENE_LOGIN, 1));

    // Replaces the token stored on the device, so that the same button now signs in Hana instead
    // of Mirae.
    LocalAccount{.token = kNextPlayer, .channel = ""}.save();
    game.tap("<btn>google");
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    EXPECT_TRUE(game.find("<_text>tab1_on"));
    EXPECT_EQ(GetGiboMgr()->m_curPage, 1);
    game.rest();
    const auto own = ownScreens(game);
    game.restartClient();
    const auto afterFreshStart = ownScreens(game);
    // Equality with a freshly started client shows that nothing of Mirae's was left over. That
    // would prove nothing for a screen that looks alike for everybody, so each one must also
    // differ from what Mirae saw.
    for (std::size_t screen = 0; screen < own.size(); ++screen) {
        EXPECT_EQ(own[screen], afterFreshStart[screen]);
        EXPECT_NE(own[screen], lastPlayers[screen]) << "it shows nothing that belongs to a player: " << screen;
    }
}

TEST(Road, QuittingTellsTheServerAndLeavesNoScene) {
    Journey game;
    server::Account& account = game.account();
    game.runFor(0.3, 0.1);
    game.pressBack();
    game.runFor(0.3, 0.1);
    EXPECT_TRUE(game.shows("IDSM_EXIT_POPUP"));
    GetSceneMgr()->EndProcessLogic();
    // The end is only requested here. The client goes on running for a moment, in which the server
    // can learn of it.
    EXPECT_FALSE(hasQuit());
    ASSERT_TRUE(game.runUntil(hasQuit, 1));
    EXPECT_FALSE(account.session);
    EXPECT_FALSE(GetSceneMgr()->getCurScene());
    // Once the game has quit, even a scene that exists is refused. The further second gives
    // delayed work the chance to run without a scene.
    EXPECT_FALSE(GetSceneMgr()->ChangeScene(SCENE_LOGIN));
    game.runFor(1, 0.1);
}

TEST(Road, TheBackKeyOnTheLoginScreenAsksBeforeQuitting) {
    Journey game({.player = Player::Nobody});
    game.runFor(0.3, 0.1);
    game.pressBack();
    game.runFor(0.3, 0.1);
    EXPECT_FALSE(hasQuit());
    game.tap("<btn>yes");
    EXPECT_TRUE(game.runUntil(hasQuit, 1));
}

TEST(Road, EveryListedChannelCanBeEnteredOnThisServerOrAnother) {
    Journey game(
        {.prepare = [](TestServer& server) { server.setMoney(server.account("Mirae"), {.gold = 100'000'000}); }});
    const ClientChannelMgr& channels = *GetClientChannelMgr();
    // With a single group, the loop would never have to move from one group to another.
    ASSERT_GT(channels.GetGroupInfoCnt(), 1);
    for (int index = channels.GetChannelInfoCnt() - 1; index >= 0; --index) {
        // Copied, so that what is compared below does not depend on what entering a channel does
        // to the list.
        const CHANNELINFO wanted = *channels.GetChannelInfo(index);
        GetPacketProcessMan()->SP_SV_ASK_ENTERCHAN(wanted.group, wanted.channel);
        ASSERT_TRUE(game.runUntil([] { return GetPlayerMgr()->CheckWhereFlag(kWhereInChannel); }, 1)) << index;
        game.settle();
        EXPECT_EQ(channels.GetCurrentGroup(), +wanted.group);
        EXPECT_EQ(channels.GetCurrentChannel(), +wanted.channel);
        // Moving to another server must not be mistaken for a lost connection.
        EXPECT_FALSE(game.shows("IDSM_RECONNECT_MSG"));
    }
}

TEST(Road, AfterTheServersRestartOneTapLeadsBackToTheLobby) {
    Journey game;
    // Sent just before the restart and shown for 0.6 seconds at most, which is too short to count
    // as read. It therefore has to come up again in the lobby.
    game.account().send(server::newsMessage("Your bet paid 500 gold."));
    game.runFor(0.6, 0.1);
    game.server.restart();
    ASSERT_TRUE(game.runUntil([&] { return game.shows("IDSM_RECONNECT_MSG"); }));
    game.shot("flow_connection_lost");
    game.tap("<btn>reconnection");
    ASSERT_TRUE(game.reach(SCENE_INTRO));
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    EXPECT_TRUE(game.account().session);
    EXPECT_TRUE(game.shows("Your bet paid 500 gold.")) << "which there was no time to read";
}

TEST(Road, AButtonThatLeadsToAPageOfTheSdkSaysThatThereIsNone) {
    Journey game;
    // The notice at the start is not asked for by the player, so its absence must stay silent,
    // unlike that of the certification page below.
    KWMgr()->displayNoticeView(QuarvelinMgr::kNoticeAtStart);
    game.step(3);
    EXPECT_FALSE(game.shows("IDSM_NO_SUCH_PAGE"));
    KWMgr()->displaySelfCertificationView();
    game.step(3);
    EXPECT_TRUE(game.shows("IDSM_NO_SUCH_PAGE"));
    // Waits for the message to go away. Otherwise the next check could be met by the old message
    // instead of a new one.
    game.awaitNotice();
    for (const char* button : {"<btn>setting", "<btn>sub_title_grey3"})
        game.choose(button);
    for (const char* button : {"<btn>coupon", "<btn>costumer"}) {
        game.choose(button);
        EXPECT_TRUE(game.shows("IDSM_NO_SUCH_PAGE")) << button;
        game.awaitNotice();
    }
}

TEST(Road, TheNewsAndTheCalendarArePagesOfTheServer) {
    Journey game;
    std::vector<std::string> opened;
    // Stands in for the browser: it notes the address and reports success, so the client has no
    // reason to show the address itself.
    javaSide().Web.UrlLink.define([&](const std::string& url) {
        opened.push_back(url);
        return true;
    });
    // Three pages are opened along this way: the first two from the news, the third from the
    // settings.
    for (const char* button :
         {"<btn>news", "<btn>1", "<btn>news", "<btn>2", "<btn>setting", "<btn>sub_title_grey3", "<btn>notice"})
        game.choose(button);
    // Asserted, because the lines below index into the list.
    ASSERT_EQ(opened.size(), 3u);
    EXPECT_THAT(opened[0], testing::EndsWith("/noticeList"));
    EXPECT_THAT(opened[1], testing::EndsWith("/eventCalendar"));
    EXPECT_EQ(opened[2], opened[0]);
    // Asks the server for each page, so an address that merely looks right is not enough.
    for (const std::string& page : opened)
        EXPECT_TRUE((HttpTransfer{.address = page, .headOnly = true}.run().done())) << page;

    // For lack of a browser, the player reads where the page is.
    javaSide().Web.UrlLink.define([](const std::string&) { return false; });
    game.choose("<btn>notice");
    EXPECT_TRUE(game.shows(opened[0]));
    game.goBack();
    game.goBack();
    for (const char* button : {"<btn>news", "<btn>2"})
        game.choose(button);
    EXPECT_TRUE(game.shows(opened[1]));
    game.shot("flow_no_browser");
}

TEST(LoginScreen, EveryTermFitsItsCard) {
    Stage stage;
    auto* login = stage.show(cSceneBase::node<LoginScene>());
    // The terms are numbered from 1, so the last number is included.
    for (int term = 1; term <= LoginScene::kTermCount; ++term) {
        login->ShowTerm(term);
        EXPECT_THAT(screenFlaws(), testing::IsEmpty()) << term;
    }
    stage.resize(432, 960);
    stage.shot("flow_login_tall");
}

} // namespace
