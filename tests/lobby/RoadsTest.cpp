// From the lobby into a game on the practice server, by every road, and to everything else and back.

#include "facade/GameSystemMgr.h"
#include "flow/cSceneManager.h"
#include "lobby/ChannelItem.h"
#include "lobby/RoomListItem.h"
#include "lobby/matching/PlayPopupEx.h"
#include "lobby/matching/WithPlayRecvPopup.h"
#include "room/RoomBase.h"
#include "server/house/HouseManners.h"
#include "server/house/HousePlayers.h"
#include "state/ClientChannelMgr.h"
#include "tests/support/Journey.h"
#include "tests/support/OnlineTable.h"
#include "tests/support/WireGamer.h"

#include <gtest/gtest.h>

using namespace ProtoMSG;

namespace {

// These buttons ask a guest to log in again, and the test of all buttons reuses them for a member.
// The spellings are the names the buttons are looked up by, "massege" included, so correcting one
// here would lose the button.
constexpr const char* kMembersButtons[] = {"matching_menu", "study",   "waiting", "server",     "profile",
                                           "grade",         "receive", "free",    "charge_dia", "charge_gold",
                                           "ranking",       "store",   "friends", "massege"};

// Drives the real client against the practice server within the test, so a condition comes true
// only as time is run. The helpers wait for a popup, let it settle and then tap, which is the
// order the roads into a game share.
struct Roads : testing::Test, Journey {
    explicit Roads(JourneyOptions options = {}) : Journey(std::move(options)) {}

    // All four conditions count: the room alone exists before the game begins, a watcher has a
    // running game too, and the scene may still be changing.
    static bool isPlaying() {
        const RoomBase* room = GameSystem()->FindActiveRoom();
        return room && room->CheckOnGame() && room->CheckGamer() && GetSceneMgr()->getCurSceneEnum() == SCENE_GAME;
    }
    // Runs time in steps of 0.1 seconds and stops as soon as the condition holds. It is tested
    // before the first step and once more at the end, so a change in the last step still counts.
    // Rounding can add one step: ten subtractions of 0.1 from 1 leave a tiny remainder. Treat the
    // limit as approximate.
    bool within(double seconds, const std::function<bool()>& condition) {
        for (; seconds > 0 && !condition(); seconds -= 0.1)
            runFor(0.1, 0.05);
        return condition();
    }
    /// Taps a button of the challenge popup once that is there.
    void answerTerms(const char* button) {
        // The popup of the previous challenge may still be closing, and a tap on it would be lost.
        // A failed assertion leaves this helper but not the test that called it.
        ASSERT_TRUE(within(5, [] { return PlayPopupEx::s_instance && !PlayPopupEx::s_instance->isClosing(); }));
        runFor(0.6, 0.2);
        choose(button);
    }
    void answerInvitation(const char* button) {
        ASSERT_TRUE(within(1, [] { return WithPlayRecvPopup::s_instance; }));
        runFor(1, 0.25);
        choose(button);
    }
    // May be called with the list of users already open. The previous search is cleared first, as
    // the new name would otherwise meet the old filter, and the newline submits it.
    void invite(const std::string& nickname) {
        if (!GameSystem()->FindPopup(kTagUserList))
            choose("<btn>waiting");
        tap("<btn>search_cancel");
        tap("<input>search");
        type(nickname + '\n');
        step();
        choose("<btn>ask");
        choose("<btn>yes");
    }
    const server::HousePlayers::Club& club() {
        return server.service<server::HousePlayers>().clubOf(account().rank);
    }
};

// The parameter pairs a button of the play menu with the number of lines its board must have.
struct QuickRoads : Roads, testing::WithParamInterface<std::pair<const char*, int>> {};

TEST_P(QuickRoads, APersonAloneIsAtTheBoardInTwoTapsAndFiveSeconds) {
    const auto [button, lines] = GetParam();
    std::vector<int> withdrawn;
    // Listens on the server's side, and before the first tap, so that every withdrawal is counted
    // however early it is sent.
    server.core().onFrame(MsgId::REQ_SV_AUTO_MATCH_DELETE, [&](auto&, const server::Frame& frame) {
        withdrawn.push_back(frame.as<REQ_SV_AUTO_MATCH_DELETE>()->auto_match_type());
    });
    tap("<btn>matching_menu");
    tap(button);
    ASSERT_TRUE(within(5, isPlaying));
    rest(); // the lobby sends its last message once it has faded out
    EXPECT_EQ(withdrawn, std::vector<int>{lines == 9 ? kMatchNine : kMatchNineteen}) << "by the lobby, once";
    EXPECT_EQ(GameSystem()->FindActiveRoom()->GetBoardLines(), lines);
}

INSTANTIATE_TEST_SUITE_P(EachButton, QuickRoads,
                         testing::Values(std::pair{"<btn>19_btn", 19}, std::pair{"<btn>9_btn", 9},
                                         std::pair{"<btn>19", 19}, std::pair{"<btn>9", 9}),
                         [](const auto& info) { return std::string(info.param.first).substr(5); });

// A search that is left alone leads to a game within five seconds in the test above. Here one is
// stopped by its button and one is left for the practice scene, and neither may pull the player
// into a game afterwards.
TEST_F(Roads, ASearchThatIsStoppedOrLeftStartsNoGame) {
    tap("<btn>matching_menu");
    tap("<btn>19_btn");
    runFor(0.6, 0.1);
    tap("<_btn>close_match");
    EXPECT_FALSE(within(3, isPlaying));

    tap("<btn>19_btn");
    tap("<btn>auto");
    runFor(4, 0.1);
    EXPECT_EQ(GetSceneMgr()->getCurSceneEnum(), SCENE_AI_PLAY);
}

// The reluctant house player refuses and the willing one agrees, after which the player still has
// to accept the terms.
TEST_F(Roads, AHousePlayerDeclinesAndAnotherAcceptsInvitationAndTerms) {
    invite(club().reluctant->nickname);
    EXPECT_TRUE(within(2, [&] { return shows("IDS_ZURIV_LOBBYINFO_82"); }));
    runFor(5, 0.25);
    invite(club().willing[0]->nickname);
    answerTerms("<btn>accept");
    EXPECT_TRUE(within(3, isPlaying));
}

TEST_F(Roads, AHousePlayerInvitesAndProposes) {
    server.service<server::HouseManners>().invite(account());
    answerInvitation("<btn>confirm");
    answerTerms("<btn>accept");
    EXPECT_TRUE(within(1, isPlaying));
}

TEST_F(Roads, TheClockOfAHousePlayerStandsOnTheScreenWhileTheEngineIsBusy) {
    // The engine is held before the search begins, so the house player cannot answer a move until
    // it is released.
    server.quickEngine().holding = true;
    tap("<btn>matching_menu");
    tap("<btn>19_btn");
    ASSERT_TRUE(within(5, isPlaying));
    const RoomBase& room = *GameSystem()->FindActiveRoom();
    const server::Game& judge = *server.service<server::Rooms>().gameRoomOf(account())->game;
    // If the player is to move first, a stone is put down so that the clock that runs is the
    // opponent's.
    if (room.CheckMyTurn())
        GameSystem()->PutStone(9, 9);
    // For 30 seconds the engine is held and for 30 it is free. Both times the client's view must
    // match the server's own game, and at the end the house player must have moved.
    for (const bool holding : {true, false}) {
        server.quickEngine().holding = holding;
        runFor(30, 0.25);
        EXPECT_EQ(OnlineTable::difference(judge, room.GetMyStone()), "") << holding;
    }
    EXPECT_TRUE(room.CheckMyTurn());
}

TEST_F(Roads, APersonIsDeclinedThenLeftUnansweredThenGetsChangedTerms) {
    WireGamer dolsori(server, "Dolsori"), haneul(server, "Haneul");
    dolsori.invite(account());
    // The second invitation comes while the first is open. It is refused by itself, and Dolsori's
    // still waits for the player's answer.
    haneul.invite(account());
    EXPECT_EQ(haneul.expect<REQ_SV_BDWITHGAME_REFUSE>().rkind(), kRefusalOtherInvitation);
    answerInvitation("<btn>cancel");
    EXPECT_EQ(dolsori.expect<REQ_SV_BDWITHGAME_REFUSE>().rkind(), kRefusalDeclined);
    dolsori.invite(account());
    // Twelve seconds is longer than an invitation stays open, so it is refused as unanswered.
    runFor(12, 0.25);
    EXPECT_EQ(dolsori.expect<REQ_SV_BDWITHGAME_REFUSE>().rkind(), kRefusalNoAnswer);

    dolsori.invite(account());
    answerInvitation("<btn>confirm");
    ASSERT_TRUE(reach(SCENE_GAME));
    dolsori.challenge(WireGamer::friendlyGame(STONE_BLACK));
    answerTerms("<btn>refuse");
    EXPECT_EQ(dolsori.expect<REQ_SV_ZURIV_CHALLENGE_DENY>().rkind(), kDenialDeclined);
    runFor(3.5, 0.25);

    BDPLAY withStones = WireGamer::friendlyGame(STONE_BLACK);
    // Terms with handicap stones bring a further question after accepting. Answering no to it
    // denies the whole challenge, just as refusing outright does.
    withStones.rule.handicapIndex = 3;
    dolsori.challenge(withStones);
    answerTerms("<btn>accept");
    choose("<btn>no");
    EXPECT_EQ(dolsori.expect<REQ_SV_ZURIV_CHALLENGE_DENY>().rkind(), kDenialDeclined);
    runFor(3.5, 0.25);

    dolsori.challenge(WireGamer::friendlyGame(STONE_BLACK));
    // Changing the board and asking again sends a challenge of the player's own instead of an
    // answer. Index 0 in it stands for nine lines.
    answerTerms("<btn>dot1");
    choose("<btn>ask_again");
    EXPECT_TRUE(shows("Waiting for Dolsori"));
    const auto counter = readRecord<BDPLAY>(dolsori.expect<REQ_SV_ZURIV_CHALLENGE>().bd_play());
    EXPECT_EQ(counter->rule.boardLineIndex, 0) << "nine lines";

    dolsori.challenge(WireGamer::friendlyGame(STONE_BLACK));
    // The board is changed again but accepted this time, and the game begins once Dolsori agrees
    // to the change. Dolsori's terms gave him black, so the player has white.
    answerTerms("<btn>dot1");
    tap("<btn>accept");
    dolsori.acceptChallenge();
    ASSERT_TRUE(within(1, isPlaying));
    EXPECT_EQ(GameSystem()->FindActiveRoom()->GetBoardLines(), 9);
    EXPECT_EQ(GameSystem()->FindActiveRoom()->GetMyStone(), STONE_WHITE);
}

TEST_F(Roads, APersonWhoAcceptsLateFetchesThePlayerFromTheShop) {
    WireGamer dolsori(server, "Dolsori");
    runFor(1, 0.1);
    invite("Dolsori");
    runFor(3.5, 0.25);
    choose("<btn>close");
    // The player goes to the shop with the invitation still unanswered. The late acceptance must
    // bring up the terms there and lead on into the game.
    tap("<btn>charge_gold");
    ASSERT_TRUE(reach(SCENE_SHOP));
    dolsori.acceptInvitation();
    answerTerms("<btn>accept");
    dolsori.acceptChallenge();
    EXPECT_TRUE(within(1, isPlaying));
}

TEST_F(Roads, AnInviterWhoHasGoneIsReported) {
    WireGamer dolsori(server, "Dolsori");
    dolsori.invite(account());
    // The inviter is gone before the player confirms, so the confirmation has to end in a message
    // and leave the player in the lobby.
    dolsori.hangUp();
    answerInvitation("<btn>confirm");
    EXPECT_TRUE(shows("IDSM_WITHGAME_ERROR_100"));
    EXPECT_EQ(GetSceneMgr()->getCurSceneEnum(), SCENE_LOBBY);
}

TEST_F(Roads, EveryTabHasAGameToWatchAfterAChangeOfChannel) {
    shot("lobby_practice");
    choose("<btn>server");
    choose(find("<btn>enter_btn", findAll<ChannelItem>().at(3)));
    // The channel has changed when the popups are gone and rooms are listed again; the rows below
    // are taken from that new list.
    ASSERT_TRUE(within(3, [] { return !BaseZ4Popup::topmost() && !findAll<RoomListItem>().empty(); }));
    EXPECT_TRUE(shows(formatText("%d/%d", account().channel.group, account().channel.number)));

    for (const char* tab : {"<btn>tab1", "<btn>tab2", "<btn>tab3", "<btn>tab4"}) {
        tap(tab);
        RoomListItem* row = findAll<RoomListItem>().at(0);
        // The number is copied before the tap, because the row belongs to a lobby that is replaced
        // by the game scene.
        const int room = row->getTag();
        tap(find("<btn>watching", row));
        ASSERT_TRUE(reach(SCENE_GAME)) << tab;
        EXPECT_EQ(GameSystem()->GetActiveRoomNum(), room);
        GameSystem()->RequestOutRoom();
        ASSERT_TRUE(reach(SCENE_LOBBY));
    }
}

TEST_F(Roads, EveryButtonLeadsSomewhereAndTheBackKeyHome) {
    // A button may open a popup or change the scene. Home means neither, so one check serves for
    // both kinds.
    const auto isHome = [] { return GetSceneMgr()->getCurSceneEnum() == SCENE_LOBBY && !BaseZ4Popup::topmost(); };
    std::vector<std::string> buttons{"setting", "gibo", "news"};
    buttons.insert(buttons.end(), std::begin(kMembersButtons), std::end(kMembersButtons));
    for (const std::string& button : buttons) {
        choose("<btn>" + button);
        ASSERT_FALSE(isHome()) << button;
        runFor(0.6, 0.2);
        pressBack();
        ASSERT_TRUE(within(2, isHome) && reach(SCENE_LOBBY)) << button;
    }
}

TEST_F(Roads, ASceneThatIsAboutToGoOpensNothingOverTheNextOne) {
    // All three taps fall into one long frame. The first starts the change of scene, and the other
    // two must not open the list of users over what follows.
    longFrame(1, {{"<btn>study"}, {"<btn>waiting"}, {"<btn>waiting"}});
    ASSERT_TRUE(reach(SCENE_MYOSU_LOBBY));
    EXPECT_FALSE(BaseZ4Popup::topmost());
}

struct GuestRoads : Roads {
    GuestRoads() : Roads({.player = Player::Guest}) {}
};

TEST_F(GuestRoads, AGuestIsToldWhyNot) {
    shot("lobby_guest");
    for (const std::string button : kMembersButtons) {
        choose("<btn>" + button);
        EXPECT_TRUE(shows("IDSM_RELOGIN_WITH_GUEST")) << button;
        // The question is closed each time, so the next button is tapped on a clear lobby and must
        // bring up its own.
        choose("<btn>no");
    }
}

} // namespace
