// The first set-up, the settings, the profile, and the deletion of an account.

#include "server/accounts/Account.h"

#include "SingletonPack.h"
#include "UTF16StringEx.h"
#include "betting/CBettingAlarm.h"
#include "community/CommunityManager.h"
#include "dispatch/PacketProcessManager.h"
#include "dispatch/Registrations.h"
#include "login/LocalAccount.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/view/GLView.h"
#include "platform_common/AccountCodes.h"
#include "ranking/account/MembershipPopups.h"
#include "ranking/account/UserInfoSettingPopup.h"
#include "ranking/account/WithDrawalPopups.h"
#include "ranking/monthly/RankingPopup.h"
#include "ranking/profile/GradeInfoPopups.h"
#include "ranking/profile/NineInfoLayer.h"
#include "ranking/profile/UserInfoPopupItemListItem.h"
#include "ranking/settings/SettingBoardItem.h"
#include "room/board/BoardLayerBase.h"
#include "server/house/HousePlayers.h"
#include "server/lobby/Lobby.h"
#include "server/shop/Items.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"
#include "tests/ranking/Visit.h"
#include "tests/support/GameOnScreen.h"
#include "tests/support/HeardSounds.h"
#include "tests/support/OnlineTable.h"
#include "tests/support/Relay.h"
#include "text/CTextFieldTTFExt.h"
#include "text/TableText.h"

#include <gmock/gmock.h>

// The set-up's object count tells the outcome of each try: it stays 1 while a name is refused and
// falls to 0 once one is accepted. The rest of the test shows that the accepted name and grade
// outlive both programs.
TEST(FirstSetUp, ANameIsCheckedAndKeptWithTheGrade) {
    Visit game({.player = Journey::Player::Newcomer,
                .prepare = [](TestServer& server) { server.member("OTHER", "Dolsori"); }});
    game.shot("setup_empty");
    game.announceLiveMatch();
    EXPECT_EQ(CBettingAlarm::s_iProcessObjCnt, 0) << "it would lead past the set-up";
    int tries = 0;
    // Dolsori is held by the member that prepare made. No member made here has any of the other
    // four, so their refusal has to come from the name itself.
    for (const char* refused : {"Dolsori", "x", "Ninewords", "admin", "Abitch"}) {
        game.tap("<input>nickname");
        // Ten backspaces empty the field for the next try, as the longest name typed here,
        // Ninewords, has nine letters.
        game.type(std::string(10, '\b') + refused + '\n');
        game.rest();
        game.shot("setup_refused_" + std::to_string(++tries));
        EXPECT_EQ(dynamic_cast<CTextFieldTTFExt&>(*game.find("<input>nickname")).getString(), refused)
            << "to be mended";
        // The newline may already have brought a message over the set-up. It is closed first so
        // that register is pressed on the set-up itself.
        game.dismissAllOver<UserInfoSettingPopup>();
        game.choose("<btn>register");
        ASSERT_EQ(UserInfoSettingPopup::s_iProcessObjCnt, 1) << refused;
    }
    game.tap("<input>nickname");
    game.type(std::string(10, '\b') + "Haneul\n");
    game.rest();
    game.dismissAllOver<UserInfoSettingPopup>();
    game.choose("<btn>arrow2");
    game.choose("<btn>arrow2");
    game.shot("setup_ready");
    game.choose("<btn>register");
    EXPECT_EQ(UserInfoSettingPopup::s_iProcessObjCnt, 0);

    // Server and client both start anew, so neither can answer from memory: name and grade have to
    // come from what was stored.
    game.server.restart();
    game.restartClient();
    game.rest();
    game.dismissAll();
    EXPECT_TRUE(game.shows("Haneul") && game.shows("16k"));
    EXPECT_EQ(GetPlayerMgr()->mails.size(), 1u) << "the welcome gift";
    game.choose("<btn>profile");
    // The lobby behind shows the same name, so the search is limited to the popup on top.
    EXPECT_TRUE(screenSays("Haneul", BaseZ4Popup::topmost()));
}

// Presses buttons on three pages of the settings and applies them together, then checks the same
// values twice: in the running client and in a restarted one.
TEST(Settings, WorkAtOnceAndAfterARestart) {
    Visit game;
    game.choose("<btn>setting");
    game.shot("settings_general");
    // A copy and not a reference, or the comparison below would hold the new pressmode against
    // itself.
    const PlayerSettings before = GetPlayerMgr()->settings;
    // The order counts: the last button turns to the second page, where movetype_3 is chosen next.
    for (const char* button :
         {"<btn>zoom_onoff", "<btn>invite_onoff", "<btn>effect_onoff", "<btn>autoshow_3", "<btn>sub_title_grey2"})
        game.choose(button);
    HeardSounds sounds;
    game.choose("<btn>movetype_3");
    // The stone is heard although effect_onoff was pressed before it; silence is expected after
    // apply.
    EXPECT_THAT(sounds.take(), testing::SizeIs(1)) << "the stone is heard as it is chosen";
    game.shot("settings_board");
    game.choose("<btn>sub_title_grey3");
    game.choose("<btn>right");
    game.shot("settings_account");
    game.choose("<btn>capy");
    EXPECT_EQ(game.view().getClipboardText(), Journey::kPlayerId);
    game.runFor(1.5, 0.5);
    game.choose("<btn>info");
    game.shot("settings_grade_help");
    game.goBack();
    game.choose("<btn>apply");

    for (const bool restarted : {false, true}) {
        if (restarted)
            game.restartClient();
        game.rest();
        const PlayerSettings& now = GetPlayerMgr()->settings;
        EXPECT_NE(now.pressmode, before.pressmode);
        // The buttons count from one but the stored move type from zero, so movetype_3 is kept as
        // 2.
        EXPECT_EQ(std::tuple(now.invite, now.movetype, now.autointerval), std::tuple(false, 2, 2.f));
        // The flag in the client is not enough: the lobby service on the server must refuse
        // invitations too.
        EXPECT_FALSE(game.server.service<server::Lobby>().takesInvitations(game.account(), kMatchNineteen));
        EXPECT_TRUE(game.shows("10k"));
        // Drops what was heard so far, so that the next take holds what tab2 alone has caused.
        sounds.take();
        game.choose("<btn>tab2");
        EXPECT_THAT(sounds.take(), testing::IsEmpty());
    }
}

TEST(Profile, ShowsBothBoardsTheGoodsAndWhatGradesMean) {
    Visit game;
    game.choose("<btn>profile");
    game.shot("profile_19");
    for (const std::string tab : {"9", "betting", "game", "board"}) {
        game.choose("<btn>" + tab);
        game.shot("profile_" + tab);
    }
    // Leaves the goods and the nine-line layer on show, so that the gold arriving next finds both
    // open. A redraw that fell back to the first tabs would lose the row and the layer checked
    // below.
    for (const char* tab : {"<btn>game", "<btn>9"})
        game.choose(tab);
    game.server.setMoney(game.account(), {.gold = 12'345, .diamonds = 6});
    game.rest();
    EXPECT_TRUE(screenSays("AI pass", game.findAll<UserInfoPopupItemListItem>().at(0))) << "as in the shop";
    EXPECT_FALSE(game.findAll<NineInfoLayer>().empty()) << "new gold changes no tab";
    game.choose("<btn>19");
    game.choose("<btn>gold");
    game.shot("profile_gold_grades");
    game.dismissAll();
    game.choose("<btn>grade");
    game.shot("profile_grade_guide");
    game.dismissAll();

    game.look("membership_ended", PremiumExpirePopup::createPopup(mirel2d::Clock::wallSeconds()));
    for (const int kind : {1, 2})
        game.look("membership_" + std::to_string(kind), PremiumInfoPopup::createPopup(kind));

    for (const char* button : {"<btn>profile", "<btn>9"})
        game.choose(button);
    // The lobby has a button of the same name, so this one is looked up inside the nine-line
    // layer.
    game.choose(game.find("<btn>ranking", game.findAll<NineInfoLayer>().at(0)));
    EXPECT_TRUE(dynamic_cast<RankingPopup*>(BaseZ4Popup::topmost()) && game.find("<text>sub_rank"));
    game.goBack();
    // Row 0 is a board here because the profile was opened anew; under the game tab the same row
    // held the AI pass.
    game.tap(game.find("<btn>item", game.findAll<UserInfoPopupItemListItem>().at(0)));
    EXPECT_TRUE(game.reach(SCENE_SHOP)) << "a board that the player lacks";
}

// The end of the membership is moved into the past in the client's own data. The lobby is then
// left and entered again, and the notice with its button to the shop is expected on that return.
TEST(Membership, ItsEndIsToldInTheLobbyWithTheWayToANewOne) {
    Visit game;
    GetPlayerMgr()->GetUserInfo().premiumEndTime = mirel2d::Clock::wallSeconds() - 60;
    game.choose("<btn>study");
    ASSERT_TRUE(game.reach(SCENE_MYOSU_LOBBY));
    game.choose("<btn>back");
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    game.rest();
    game.choose("<btn>ViewBenefits");
    ASSERT_TRUE(game.reach(SCENE_SHOP));
    game.choose("<btn>btn3");
    EXPECT_TRUE(dynamic_cast<PremiumInfoPopup*>(BaseZ4Popup::topmost()));
}

TEST(Deletion, IsAskedTakenBackAndDoneAfterItsPeriod) {
    Visit game;
    // Walks through the question three times: ticked but declined, agreed to without the tick, and
    // agreed to with it. A failed ASSERT in here leaves the lambda, not the test that calls it.
    const auto ask = [&] {
        for (const char* button : {"<btn>setting", "<btn>sub_title_grey3", "<btn>delete", "<btn>check1", "<btn>no"})
            game.choose(button);
        ASSERT_EQ(WithDrawalPopup::s_iProcessObjCnt, 0);
        // The settings are still open on the account page, so delete can be pressed straight away.
        // The tick set before the refusal must not carry over, or this yes would be accepted.
        for (const char* button : {"<btn>delete", "<btn>yes"})
            game.choose(button);
        ASSERT_EQ(WithDrawalPopup::s_iProcessObjCnt, 1) << "nothing is asked before the tick";
        game.choose("<btn>check1");
        game.shot("deletion_question");
        game.choose("<btn>yes");
    };
    // Used after the client has been sent back to the login scene. The sign-in button is tapped if
    // no popup is there already.
    const auto signInAgain = [&] {
        ASSERT_TRUE(game.reach(SCENE_LOGIN));
        game.rest();
        if (!BaseZ4Popup::topmost())
            game.tap("<btn>google");
    };
    ask();
    game.shot("deletion_accepted");
    game.choose("<btn>confirm");
    signInAgain();
    ASSERT_TRUE(game.travelUntil([] { return WithDrawalCancelPopup::s_iProcessObjCnt == 1; }));
    game.shot("deletion_pending");
    game.choose("<btn>yes");
    // Taking the deletion back also ends at the login scene, so the next step is one more sign-in,
    // this time through to the lobby.
    EXPECT_EQ(WithDrawalNoticePopup::s_iProcessObjCnt, 0) << "who keeps the account is not told the opposite";
    signInAgain();
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    game.rest();
    game.dismissAll();

    // Written straight into the table, so the server already holds a deletion when the client asks
    // for another. The same row is the one that falls due at the end of the test.
    game.server.core().store().run("INSERT INTO deletions VALUES (?, ?)", game.account().key,
                                   mirel2d::Clock::wallSeconds());
    ask();
    EXPECT_EQ(WithDrawalNoticePopup::s_iProcessObjCnt, 0) << "the server has refused";
    game.dismissAll();
    game.look("deletion_complete", WithDrawalCompletePopup::createPopup());

    // The whole period passes while the server is down. The overdue deletion has to be dealt with
    // once it is up again, after which looking up the name throws.
    game.server.stop();
    mirel2d::Clock::advance(kWithdrawalSeconds);
    game.server.start();
    EXPECT_ANY_THROW(game.server.account("Mirae"));
}

// The line fails in two ways: in the first pass it stays open but brings no answers, in the second
// it is cut. Both times the player must be offered a reconnection and still have the account
// afterwards.
TEST(Deletion, WhoTakesItBackOverALineThatDiesKeepsTheAccountAndIsToldOfTheLine) {
    for (const bool isSilent : {true, false}) {
        // Declared before the visit that runs over it, so it is destroyed after it.
        Relay line;
        Visit game(line.between());
        // The row goes into the server's table without the client asking for it, so the client can
        // learn of the deletion only by signing in.
        game.server.core().store().run("INSERT INTO deletions VALUES (?, ?)", game.account().key,
                                       mirel2d::Clock::wallSeconds());
        game.restartClient(SCENE_LOGIN);
        ASSERT_TRUE(game.travelUntil([] { return WithDrawalCancelPopup::s_iProcessObjCnt == 1; }));
        game.rest();
        EXPECT_GT(LocalAccount::load().deletionTime, 0) << "also if another device has asked for it";
        // Set before the tap, so that the answer to it is already lost; the other pass cuts the
        // line after the tap instead.
        line.toClient.isLost = isSilent;
        game.tap("<btn>yes");
        if (!isSilent)
            line.cut();
        ASSERT_TRUE(game.travelUntil([&] { return game.shows("IDSM_RECONNECT_MSG"); })) << isSilent;
        // Answers must get through again before the reconnection is tried, or that would go
        // unheard as well.
        line.toClient.isLost = false;
        game.rest();

        // More than the period goes by before the reconnection, so a deletion that still stood
        // would be due by now. Reaching the lobby shows that it does not.
        mirel2d::Clock::advance(kWithdrawalSeconds + 60);
        game.choose("<btn>reconnection");
        EXPECT_TRUE(game.reach(SCENE_LOBBY)) << isSilent;
    }
}

// The client announces the completed deletion from its own record, even when the server no longer
// has one. The sign-in after that shows what is true: either a new player, who gets the set-up, or
// Mirae as before.
TEST(Deletion, EndsInARefusedSignInAndANewPlayerUnlessAnotherDeviceHasTakenItBack) {
    for (const bool isTakenBack : {false, true}) {
        Visit game;
        for (const char* button :
             {"<btn>setting", "<btn>sub_title_grey3", "<btn>delete", "<btn>check1", "<btn>yes"})
            game.choose(button);
        // Stands for the other device: the server forgets the deletion and this client is not
        // told.
        if (isTakenBack)
            game.server.core().store().run("DELETE FROM deletions");
        game.server.stop();
        mirel2d::Clock::advance(kWithdrawalSeconds + 60);
        game.server.start();
        game.restartClient(SCENE_LOGIN);
        ASSERT_TRUE(game.travelUntil([] { return WithDrawalCompletePopup::s_iProcessObjCnt == 1; }));
        game.rest();
        game.tap("<btn>confirm");
        ASSERT_TRUE(game.reach(SCENE_LOGIN));
        game.rest();
        game.tap("<btn>google");
        ASSERT_TRUE(game.reach(SCENE_LOBBY));
        game.rest();
        // Deleted: one set-up popup and no Mirae. Taken back: no set-up, and Mirae is there.
        EXPECT_EQ(UserInfoSettingPopup::s_iProcessObjCnt, isTakenBack ? 0 : 1);
        EXPECT_EQ(game.shows("Mirae"), isTakenBack);
    }
}

TEST(Settings, ABoardCanBeChosenOnlyOnceItIsOwned) {
    Visit game;
    // Tries to select the board in row 1 and returns the board type that is in force afterwards.
    // It starts from the lobby and ends by closing what is open, so it can be called again whether
    // or not the choice was accepted.
    const auto chooseMaple = [&] {
        game.choose("<btn>setting");
        game.choose("<btn>sub_title_grey2");
        // Each board row has a select button of the same name, so it is looked up within its row.
        game.choose(game.find("<btn>select", game.findAll<SettingBoardItem>().at(1)));
        game.runFor(1.5, 0.1);
        game.choose("<btn>apply");
        game.dismissAll();
        return GetPlayerMgr()->settings.boardtype;
    };
    EXPECT_EQ(chooseMaple(), 0);
    // Gives the very board that was refused, by the code that the list holds for index 1; the same
    // steps must now end with 1 instead of 0.
    game.server.service<server::Items>().giveDays(game.account(), Spec()->boards().at(1).itemCode, 30);
    EXPECT_EQ(chooseMaple(), 1);
    game.restartClient();
    EXPECT_EQ(GetPlayerMgr()->settings.boardtype, 1);
}

TEST(Settings, LeaveAloneWhatHasChangedWhileTheyWereOpen) {
    Visit game;
    // A reference to the live settings: the change below has to happen behind the back of the open
    // popup. If apply wrote back everything the popup had read on opening, invite would be true
    // again.
    PlayerSettings& settings = GetPlayerMgr()->settings;
    game.choose("<btn>setting");
    settings.invite = false; // the answer to an invitation
    game.choose("<btn>balloon_onoff");
    game.choose("<btn>apply");
    EXPECT_FALSE(settings.invite);
    EXPECT_FALSE(settings.speechbubble);
}

TEST(Settings, ChangeTheBoardItsSoundAndItsMagnifierInARunningGame) {
    OnlineTable table(STONE_BLACK, 19);
    Journey& game = table.game;
    const auto go = [&](Stage::Spot button) { game.tap(button), game.settle(), game.runFor(1.5, 0.1); };
    // Halfway between crossings (5,5) and (6,6) lies the middle of a square, where neither a line
    // nor a stone hides the colour of the board.
    const auto ground = [&] { return game.picture().at((crossing({5, 5}) + crossing({6, 6})) * 0.5f); };
    const mirel2d::Color4B before = ground();
    // The board has to be owned before it is selected, or the choice would be refused and the
    // colour would stay.
    game.server.service<server::Items>().giveDays(game.account(), Spec()->boards().at(2).itemCode, 30);
    for (const char* button : {"<btn>setting", "<btn>zoom_onoff", "<btn>sub_title_grey2", "<btn>movetype_3"})
        go(button);
    go(game.find("<btn>select", game.findAll<SettingBoardItem>().at(2)));
    go("<btn>apply");
    EXPECT_FALSE(isNear(ground(), before));

    // Held down and not just tapped, because the magnifier would show during the press. With zoom
    // switched off the board must keep its scale of 1.
    game.press(crossing({9, 9}));
    game.runFor(1, 0.1);
    EXPECT_FLOAT_EQ(shownBoard().getScaleX(), 1);
    game.release();
    HeardSounds sounds;
    table.move({3, 3});
    // The sound follows the move type chosen above, movetype_3, without the game being started
    // again.
    EXPECT_THAT(sounds.take(), testing::Contains("STONE3"));
}

TEST(Profile, OfAnotherPlayerComesFromTheServerAndIsRedrawnInPlace) {
    Visit game;
    const server::Account& bot = *game.server.service<server::HousePlayers>().clubOf(46).reluctant;
    GetPacketProcessMan()->SP_SV_ASK_USERINFO(0, bot.userNum, UTF16StringEx(bot.id.c_str()), 1);
    game.rest();
    EXPECT_TRUE(screenSays(bot.nickname, BaseZ4Popup::topmost()));
    game.shot("profile_other");
    // Asks the open profile to redraw itself. Exactly one nine-line layer afterwards shows that
    // the new content has replaced the old and does not lie on top of it.
    postNotification("REFRESH_USER_UI");
    game.choose("<btn>9");
    EXPECT_THAT(game.findAll<NineInfoLayer>(), testing::SizeIs(1));

    game.choose("<btn>add3");
    game.choose("<btn>yes");
    // The entry is looked up by the id of the bot, not by the nickname that the popup shows.
    EXPECT_TRUE(CommunityMgr()->CheckBadManByID(UTF16StringEx(bot.id.c_str())));
}
