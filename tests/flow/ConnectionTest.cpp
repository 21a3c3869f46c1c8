// Refusals and lost connections: where the player ends, and that there is a way on.

#include "CommProtoMSG.pb.h"
#include "SingletonPack.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/ConnectManager.h"
#include "flow/cSceneManager.h"
#include "flow/signin/ZurivQuarvelinSListener.h"
#include "login/LocalAccount.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Scheduler.h"
#include "net/NetworkManager.h"
#include "platform_common/Protocol.h"
#include "platform_common/RecordReader.h"
#include "platform_common/records/LoginRecords.h"
#include "ranking/BadNetworkPopups.h"
#include "ranking/notices/ConnectNoticePopup.h"
#include "room/RoomBase.h"
#include "state/PlayerMgr.h"
#include "tests/flow/ScriptedRoad.h"
#include "z4/system/Z4Device.h"

#include <filesystem>

using namespace ProtoMSG;

namespace {

// Shares the moves of these tests: starting with altered answers, standing in the lobby or at a
// board, and breaking the line at a chosen moment. answers maps a request to the frames that the
// scripted server sends back, while countOf and last look at what it has heard. answers may be
// changed in mid-run to shape the next exchange. An ASSERT in a helper leaves the helper alone,
// and the test runs on after it.
class Connection : public ScriptedRoad {
protected:
    /// Starts with one answer changed; `mend` puts it back.
    void startWith(int request, Frames answer) {
        // There is one slot, so a second call forgets the first answer. The change comes before
        // start(), as the answers are wanted from the first connection on.
        m_usual = {request, std::exchange(answers[request], std::move(answer))};
        start();
    }
    void mend() { answers[m_usual.first] = m_usual.second; }

    void expectASignInToLeadToTheLobby() {
        // Puts back what startWith replaced, so the test must have gone through startWith; the
        // other answers stay as they are.
        mend();
        press("<btn>google");
        EXPECT_TRUE(game.reach(SCENE_LOBBY));
    }

    void standInLobby() {
        start();
        ASSERT_TRUE(game.reach(SCENE_LOBBY));
        game.settle();
    }

    // The waiting popup is up when the line breaks, and the word about the loss must come all the
    // same. After the button the sign-in goes on by itself, with whatever answers hold by then.
    void loseConnectionAndReconnect() {
        MsgInterfaceMgr()->ShowWaittingPopup(true); // as after any request
        hangUp();
        ASSERT_TRUE(comesToShow("IDSM_RECONNECT_MSG"));
        press("<btn>reconnection");
        ASSERT_TRUE(game.reach(SCENE_LOGIN));
    }

    void sitAtBoard() {
        // A game reported as abandoned takes the start straight to the board. The answer stays in
        // place, so a later reconnection finds the game again.
        answers[MsgId::REQ_SV_LASTABORT_DAEGUK] = {abandonedGame(true)};
        start();
        ASSERT_TRUE(game.reach(SCENE_GAME));
        game.settle();
        ASSERT_TRUE(GameSystem()->FindActiveRoom()->CheckGamer());
    }

    void loseConnectionAtBoard() {
        hangUp();
        ASSERT_TRUE(game.runUntil(reentering, 1));
    }

    /// On the way back: the answers to that request still wait to be handled when the next connection breaks.
    void loseConnectionAgainAfter(int request) {
        // The two heartbeats go ahead of the real answers and are handled first, so these are
        // still in the queue at the hang-up. They stay in answers until the caller replaces them.
        answers[request].insert(answers[request].begin(), 2, server::Frame(MsgId::SV_HEARTBEAT));
        const int asked = countOf(request);
        ASSERT_TRUE(game.runUntil([&] { return countOf(request) > asked; }, 3));
        hangUp();
    }

    void expectAWordAndTheLobbyAfterALossWith(int request, const std::string& word) {
        loseConnectionAgainAfter(request);
        ASSERT_TRUE(comesToShow(word, 1));
        // The word comes although the line is gone, and the connection returns behind it; closing
        // it must lead to a lobby that is still connected.
        ASSERT_TRUE(game.runUntil([] { return !reentering() && GetNetworkMgr()->CheckGameServerSocket(); }, 3));
        press("<btn>close");
        EXPECT_TRUE(game.reach(SCENE_LOBBY));
        EXPECT_TRUE(GetNetworkMgr()->CheckGameServerSocket());
    }

    static bool reentering() { return ConnectMgr()->IsReconnectingToRoom(); }

    template <class Greeting>
    static server::Frame olderGreeting() {
        Greeting greeting;
        greeting.set_ver(828);
        return greeting;
    }

private:
    std::pair<int, Frames> m_usual;
};

TEST_F(Connection, TheLoginCarriesTheMastersTicketAndTheSdksToken) {
    standInLobby();
    const auto login = last<REQ_SV_LOGIN_MOBILE>();
    const auto record = readExactRecord<ASK_LOGININFO_MOBILE>(login.ask_login_info()).value();
    EXPECT_EQ(+record.siteNo, 21);
    EXPECT_EQ(+record.ticket.seq_no, 7);
    EXPECT_EQ(login.auth_type(), 2);
    EXPECT_EQ(login.player_id(), Journey::kPlayerId);
    EXPECT_EQ(login.game_token(), Journey::kToken);
    EXPECT_EQ(countOf(MsgId::MSG_SV_NOINVITE), 2);
}

TEST_F(Connection, WhoeverIsSignedInNowhereLogsInWithTheStoredPassword) {
    LocalAccount{.token = Journey::kToken}.save(); // remembers no channel
    start();
    ASSERT_TRUE(game.reach(SCENE_LOGIN));
    ASSERT_TRUE(game.runUntil([] { return !ConnectNoticePopup::s_instance; }));
    std::filesystem::permissions(game.home().write("credentials.ini", "ID = mirae\nPW = open sesame\n"),
                                 std::filesystem::perms::owner_read);
    // Without a channel there is no sign-in to resume, so the test starts the connection itself
    // and the credentials file supplies name and password. They travel in REQ_SV_LOGIN, not in the
    // mobile request.
    ConnectMgr()->StartConnect(true);
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    const auto record = readRecord<ASK_LOGININFO>(last<REQ_SV_LOGIN>().ask_login_info()).value();
    EXPECT_EQ(record.id.utf8() + ": " + record.password.utf8(), "mirae: open sesame");

    ZurivQuarvelinSListener(*KWMgr()).onUiViewSelfCertification(1);
    EXPECT_TRUE(GameSystem()->FindPopup(kTagWaiting));
    game.settle();
    EXPECT_EQ(countOf(MsgId::REQ_SV_SELF_VERIFY), 1);
}

TEST_F(Connection, WithoutAMasterTheNoticeGivesUpAfterTenSeconds) {
    // Nobody listens at the master's address from the start. 9.5 s after the notice there is no
    // word yet, and at most one second more brings it, which puts the limit near ten.
    master.reset();
    start();
    ASSERT_TRUE(comesToShow("IDSM_CONNECTING_SERVER"));
    game.runFor(9.5, 0.5);
    EXPECT_FALSE(game.shows("IDSM_RECONNECT_MSG"));
    ASSERT_TRUE(comesToShow("IDSM_RECONNECT_MSG", 1));
    master.emplace(game.server.address(), kMasterPort);
    press("<btn>reconnection");
    EXPECT_TRUE(game.reach(SCENE_LOBBY));
}

TEST_F(Connection, AMasterOfAnotherVersionIsAskedNothing) {
    startWith(kMasterGreeting, {olderGreeting<MSG_MS_CHECKVERSION>()});
    ASSERT_TRUE(comesToShow("httperror1014"));
    press("<btn>confirm");
    EXPECT_TRUE(heard.empty());
    expectASignInToLeadToTheLobby();
}

TEST_F(Connection, AGameServerOfAnotherVersionIsAskedNothing) {
    startWith(kGameGreeting, {olderGreeting<MSG_SV_CHECKVERSION>()});
    ASSERT_TRUE(game.travelUntil([&] { return !heard.empty() && !ConnectNoticePopup::s_instance; }));
    // The one message is the request to the master, which comes before the game server's greeting.
    EXPECT_EQ(heard.size(), 1u);
    expectASignInToLeadToTheLobby();
}

TEST_F(Connection, TheMastersRefusalEndsTheProgram) {
    RES_MS_DESTSERVERINFO_REFUSE refusal;
    refusal.set_msg(textBytes(u"All servers are full."));
    startWith(MsgId::REQ_MS_DESTSERVERINFO, {refusal});
    ASSERT_TRUE(comesToShow("All servers are full."));
    const mirel2d::Rect opening = Stage::boundsOf(game.find("<btn>confirm"));
    game.runFor(1, 0.1);
    EXPECT_EQ(Stage::boundsOf(game.find("<btn>confirm")), opening) << "it fades in, and slides nowhere";
    press("<btn>confirm");
    EXPECT_TRUE(game.runUntil(hasQuit));
}

TEST_F(Connection, ARefusedLoginSaysWhyAndTheHangUpAfterItIsSilent) {
    // Code 7 has a text of its own, and the server's is ignored. Code 3 shows what the server sent
    // and falls back to a stock text when that is empty.
    startWith(MsgId::REQ_SV_LOGIN_MOBILE, {loginRefusal(7, u"not shown")});
    ASSERT_TRUE(comesToShow("IDS_ZURIV_ADD_106"));
    hangUp();
    game.runFor(11, 0.5);
    EXPECT_FALSE(game.shows("IDSM_RECONNECT_MSG"));
    for (const auto& [sent, shown] :
         {std::pair{u"Come back tomorrow.", "Come back tomorrow."}, {u"", "refuse login"}}) {
        answers[MsgId::REQ_SV_LOGIN_MOBILE] = {loginRefusal(3, sent)};
        press("<btn>google");
        ASSERT_TRUE(comesToShow(shown));
        game.runFor(11, 0.5);
    }
    expectASignInToLeadToTheLobby();
}

TEST_F(Connection, ALoginRefusedForMaintenanceShowsTheServerStatesWords) {
    // The words shown come from this document, not from the refusal, which carries just code 100.
    serveDocument("Real.ServerState.json", {serverState(R"(,"ServerCheckTime":"until noon")")});
    startWith(MsgId::REQ_SV_LOGIN_MOBILE, {loginRefusal(100)});
    ASSERT_TRUE(comesToShow("until noon"));
    press("<btn>close");
    EXPECT_TRUE(game.runUntil(hasQuit));
}

TEST_F(Connection, AnAccountThatIsConnectedIsTakenOverOnlyAfterAYes) {
    startWith(MsgId::REQ_SV_LOGIN_MOBILE, {loginRefusal(2)});
    ASSERT_TRUE(comesToShow("IDS_ALREADY_CON"));
    game.shot("flow_already_connected");
    EXPECT_EQ(countOf(MsgId::REQ_SV_LOGIN), 0);
    // Takes the answer away for a while: the server hears the take-over and stays silent, so the
    // connecting notice runs out. After the reconnection the refusal is met again and the question
    // has to be put again, as the earlier yes does not carry over.
    const Frames accepted = std::exchange(answers[MsgId::REQ_SV_LOGIN], {});
    press("<btn>yes");
    EXPECT_TRUE(comesToShow("IDSM_CONNECTING_SERVER", 1));
    ASSERT_TRUE(comesToShow("IDSM_RECONNECT_MSG", 11)) << "the line has swallowed it";
    answers[MsgId::REQ_SV_LOGIN] = accepted;
    press("<btn>reconnection");
    ASSERT_TRUE(comesToShow("IDS_ALREADY_CON"));
    press("<btn>yes");
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    EXPECT_EQ(+readRecord<ASK_LOGININFO>(last<REQ_SV_LOGIN>().ask_login_info())->pushOut, 1);
}

TEST_F(Connection, TheQuestionWhetherToTakeAnAccountOverEndsWithTheLineAndIsAskedAnew) {
    startWith(MsgId::REQ_SV_LOGIN_MOBILE, {loginRefusal(2)});
    ASSERT_TRUE(comesToShow("IDS_ALREADY_CON"));
    hangUp();
    ASSERT_TRUE(comesToShow("IDSM_RECONNECT_MSG", 1));
    game.runFor(0.5, 0.1);
    EXPECT_FALSE(game.shows("IDS_ALREADY_CON"));
    press("<btn>reconnection");
    EXPECT_TRUE(comesToShow("IDS_ALREADY_CON"));
    EXPECT_EQ(countOf(MsgId::REQ_SV_LOGIN), 0);
}

TEST_F(Connection, WhatAServerSaysOfItsEndDoesNotHoldForTheNext) {
    standInLobby();
    PROTO_MSG_SHUTDOWN shutdown;
    shutdown.set_shutdown_second(20);
    MSG_SV_SERVER_CONNECT_DENY maintenance;
    maintenance.set_is_connect_deny(true);
    push(shutdown);
    push(maintenance);
    game.runFor(1, 0.1);
    EXPECT_TRUE(GetPlayerMgr()->connectionDenied);
    // The next destination alone clears the denial; no frame runs before the check. The ten
    // seconds after it look for an alarm left over from the announced shutdown.
    ConnectMgr()->RecvDestChannelInfo(u"127.0.0.9", 1, 1, 2, {});
    EXPECT_FALSE(GetPlayerMgr()->connectionDenied);
    game.runFor(10, 0.25);
    EXPECT_FALSE(GameSystem()->FindPopup(kTagAlarm));
}

TEST_F(Connection, APendingDeletionReplacesTheConnectingNotice) {
    PROTO_MSG_MOBILE_WITHDRAWAL_INFO deletion;
    deletion.set_is_withdrawal(true);
    deletion.set_withdrawal_reg_time(StageOptions().wallSeconds);
    startWith(MsgId::REQ_SV_LOGIN_MOBILE, {deletion});
    ASSERT_TRUE(game.travelUntil([&] { return heard.size() > 1 && !ConnectNoticePopup::s_instance; }, 8));
    EXPECT_TRUE(BaseZ4Popup::topmost());
}

TEST_F(Connection, AnAbandonedGameInAnotherChannelIsReachedThroughIt) {
    // The second argument is the channel. It differs from the one the player is let into, so a
    // channel request has to come before the room.
    startWith(MsgId::REQ_SV_LASTABORT_DAEGUK, {abandonedGame(true, 2)});
    ASSERT_TRUE(game.reach(SCENE_GAME));
    game.settle();
    EXPECT_EQ(countOf(MsgId::REQ_SV_ENTERCHAN), 1);
    EXPECT_EQ(last<REQ_SV_ALLROOMUSERINFO>().room_num(), kRoom);
}

TEST_F(Connection, AGameInNoRoomIsNoneAndTheLobbySaysSoOnceAtMost) {
    // Room 0 stands for no room, so the report is not taken for a game to return to.
    startWith(MsgId::REQ_SV_LASTABORT_DAEGUK, {abandonedGame(true, 1, 0)});
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    game.settle();
    EXPECT_FALSE(GetPlayerMgr()->hasAbandonedGame);
    // The message is shown on entering the lobby, so the way leads through the shop to enter it
    // anew. The data set below are used up by the first telling, and the second round finds none.
    const auto isToldInTheLobby = [&] {
        for (const SCENE scene : {SCENE_SHOP, SCENE_LOBBY}) {
            GetSceneMgr()->ChangeScene(scene);
            EXPECT_TRUE(game.reach(scene));
        }
        game.runFor(1, 0.1);
        return game.shows("IDSM_INVALID_CONTINUE_DATA");
    };
    EXPECT_FALSE(isToldInTheLobby());
    GetPlayerMgr()->continueGame.SetData(1, 1, 0);
    EXPECT_TRUE(isToldInTheLobby());
    EXPECT_FALSE(isToldInTheLobby());
}

TEST_F(Connection, ARefusedRoomOrChannelIsExplainedInTheLobby) {
    RES_SV_ENTERROOM_REFUSE refusal;
    refusal.set_code(6);
    answers[MsgId::REQ_SV_ENTERROOM] = {refusal};
    startWith(MsgId::REQ_SV_LASTABORT_DAEGUK, {abandonedGame(true)});
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    game.runFor(1, 0.1);
    ASSERT_TRUE(GameSystem()->FindPopup(kTagNotice));
    press("<btn>close");

    answers[MsgId::REQ_SV_ENTERCHAN] = {channelEntry(-11)};
    GetPlayerMgr()->continueGame.SetData(2, 1, kRoom);
    GetPacketProcessMan()->SP_SV_ASK_ENTERCHAN(1, 2);
    ASSERT_TRUE(comesToShow("IDSM_SERVER_FULL"));
    press("<btn>close");
    game.runFor(1, 0.1);
    EXPECT_FALSE(BaseZ4Popup::topmost());
    for (const SCENE scene : {SCENE_SHOP, SCENE_LOBBY}) {
        GetSceneMgr()->ChangeScene(scene);
        ASSERT_TRUE(game.reach(scene));
    }
    game.runFor(1, 0.1);
    EXPECT_FALSE(game.shows("IDSM_SERVER_FULL")) << "it has been told";
}

TEST_F(Connection, LogoutAndQuitEndAfterThreeSecondsWithoutAnAnswer) {
    standInLobby();
    GetSceneMgr()->LogOutProcessLogic();
    push({MsgId::MSG_SV_SERVERMSG, "\x12\x7F"}); // damaged, and no answer to a logout
    // 2.5 s and at most one more: the logout has to end by itself about three seconds after it was
    // asked for.
    game.runFor(2.5, 0.5);
    EXPECT_EQ(GetSceneMgr()->getCurSceneEnum(), SCENE_LOBBY);
    ASSERT_TRUE(game.reach(SCENE_LOGIN, 1));
    push(RES_SV_LOGOUT_ACCEPT());
    game.step(3);
    EXPECT_FALSE(hasQuit()) << "a late answer is not that of a quit";

    press("<btn>google");
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    GetSceneMgr()->EndProcessLogic();
    hangUp();
    game.runFor(2.5, 0.25);
    EXPECT_FALSE(game.shows("IDSM_RECONNECT_MSG"));
    EXPECT_TRUE(game.runUntil(hasQuit, 1));
}

TEST_F(Connection, ALineThatIsLostDuringALogoutOrAQuitEndsItToo) {
    standInLobby();
    GetSceneMgr()->LogOutProcessLogic();
    MsgInterfaceMgr()->ShowWaittingPopup(false); // as any other answer does
    hangUp();
    // One second is less than the three that an unanswered logout takes, so it is the loss that
    // ends it.
    ASSERT_TRUE(game.reach(SCENE_LOGIN, 1));
    press("<btn>google");
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    GetSceneMgr()->EndProcessLogic();
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    hangUp();
    EXPECT_TRUE(game.runUntil(hasQuit, 1));
}

// Lost connections

TEST_F(Connection, AReconnectionPushesTheOldConnectionOutUnasked) {
    standInLobby();
    LastPlaySettings& lastPlay = *GetPlayerMgr()->GetPlaySetLastData();
    // Values unlike the initial ones, to see that the choices survive a reconnection of the same
    // account.
    const LastPlaySettings chosen = lastPlay = {1, 2, 3, 0, 1};
    answers[MsgId::REQ_SV_LOGIN_MOBILE] = {loginRefusal(2)};
    loseConnectionAndReconnect();
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    // The refusal with code 2 would bring a question on an ordinary sign-in; here the take-over is
    // sent without one.
    EXPECT_EQ(countOf(MsgId::REQ_SV_LOGIN), 1);
    EXPECT_EQ(readRecord<ASK_LOGININFO>(last<REQ_SV_LOGIN>().ask_login_info())->id.utf8(), "me");
    EXPECT_EQ(lastPlay, chosen);

    answers[MsgId::REQ_SV_LOGIN] = {};
    loseConnectionAndReconnect();
    EXPECT_TRUE(comesToShow("CODE 1", 6));
    EXPECT_FALSE(GetNetworkMgr()->CheckGameServerSocket());
}

TEST_F(Connection, AnAccountThatIsChosenByHandAfterALossIsTakenOverOnlyAfterAYes) {
    standInLobby();
    // A refusal ends the automatic sign-in, and with it the right to push the old connection out
    // unasked. The press afterwards is a choice by hand and must ask.
    answers[MsgId::REQ_SV_LOGIN_MOBILE] = {loginRefusal(3, u"Not now.")};
    loseConnectionAndReconnect();
    ASSERT_TRUE(comesToShow("Not now."));
    game.runFor(11, 0.5); // the notice goes
    answers[MsgId::REQ_SV_LOGIN_MOBILE] = {loginRefusal(2)};
    press("<btn>google");
    EXPECT_TRUE(comesToShow("IDS_ALREADY_CON"));
    EXPECT_EQ(countOf(MsgId::REQ_SV_LOGIN), 0);
}

TEST_F(Connection, WhoeverIsPushedOutWhileReconnectingDoesNotPushBackUnasked) {
    standInLobby();
    PROTO_MSG_MOBILE_WITHDRAWAL_INFO deletion; // which holds the sign-in back
    deletion.set_is_withdrawal(true);
    deletion.set_withdrawal_reg_time(StageOptions().wallSeconds);
    // The deletion popup keeps the reconnection unfinished, so the push below arrives in the
    // middle of it. From then on another device holds the account, and code 2 has to bring the
    // question.
    answers[MsgId::REQ_SV_LOGIN_MOBILE] = {deletion};
    loseConnectionAndReconnect();
    ASSERT_TRUE(game.travelUntil([] { return GameSystem()->FindPopup(kTagWithDrawal); }));
    answers[MsgId::REQ_SV_LOGIN_MOBILE] = {loginRefusal(2)};
    push({MsgId::SV_OTHER_LOGIN});
    ASSERT_TRUE(comesToShow("IDS_SOMEONE_CON1"));
    press("<btn>confirm");
    EXPECT_TRUE(comesToShow("IDS_ALREADY_CON"));
    EXPECT_EQ(countOf(MsgId::REQ_SV_LOGIN), 0);
}

TEST_F(Connection, AMachineThatWakesUpAsksBeforeItTakesTheAccountFromAnotherDevice) {
    sitAtBoard();
    answers[MsgId::REQ_SV_LOGIN_MOBILE] = {loginRefusal(2)};
    // One frame of ten minutes: the clock jumps and the scheduler gets the whole time at once, as
    // it would after waking up.
    const auto sleep = [] {
        mirel2d::Clock::advance(600);
        mirel2d::scheduler().update(600);
    };
    sleep();
    // Fifty seconds with the line intact show that it outlived the sleep, so the later loss counts
    // as an ordinary one and the account is taken back unasked.
    game.runFor(50, 0.5);
    loseConnectionAtBoard();
    ASSERT_TRUE(game.runUntil([] { return !reentering(); }, 5));
    EXPECT_EQ(countOf(MsgId::REQ_SV_LOGIN), 1) << "the line had outlived the sleep";
    game.settle();

    push({MsgId::SV_HEARTBEAT}); // which waits until the machine wakes up
    sleep();
    // The waiting heartbeat was sent before the sleep and says nothing of the line now. It breaks
    // soon after waking, so another device may have taken over in the meantime.
    game.runFor(0.5, 0.1);
    loseConnectionAtBoard();
    ASSERT_TRUE(comesToShow("IDSM_RECONNECT_MSG", 3));
    press("<btn>reconnection");
    ASSERT_TRUE(comesToShow("IDS_ALREADY_CON"));
    EXPECT_EQ(countOf(MsgId::REQ_SV_LOGIN), 1);
}

TEST_F(Connection, AnotherAccountFindsNothingOfTheLastOneWithoutALogoutEither) {
    standInLobby();
    LastPlaySettings& lastPlay = *GetPlayerMgr()->GetPlaySetLastData();
    const LastPlaySettings usual = std::exchange(lastPlay, {1, 2, 3, 0, 1});
    const Frames accepted = std::exchange(answers[MsgId::REQ_SV_LOGIN_MOBILE], {loginRefusal(3, u"Not you.")});
    loseConnectionAndReconnect();
    ASSERT_TRUE(comesToShow("Not you."));
    // A refused sign-in leaves the choices alone; it is the login with another token that puts the
    // initial ones back.
    EXPECT_NE(lastPlay, usual);
    game.runFor(11, 0.5); // the notice goes
    LocalAccount{.token = "OTHER", .channel = ""}.save();
    answers[MsgId::REQ_SV_LOGIN_MOBILE] = accepted;
    press("<btn>google");
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    EXPECT_EQ(lastPlay, usual);
}

TEST_F(Connection, ARequestToSignInAgainIsFollowedOnlyWhileReconnecting) {
    standInLobby();
    const Frames accepted = std::exchange(answers[MsgId::REQ_SV_LOGIN_MOBILE], {MSG_SV_RECONNECT_LOGIN()});
    loseConnectionAndReconnect();
    // One login from the start and one that was answered with the request to sign in again. No
    // third follows for 4.5 s, and the lobby comes within two more.
    ASSERT_TRUE(game.runUntil([&] { return countOf(MsgId::REQ_SV_LOGIN_MOBILE) == 2; }));
    answers[MsgId::REQ_SV_LOGIN_MOBILE] = accepted;
    game.runFor(4.5, 0.25);
    EXPECT_EQ(countOf(MsgId::REQ_SV_LOGIN_MOBILE), 2);
    ASSERT_TRUE(game.reach(SCENE_LOBBY, 2));

    // Nothing is being reconnected now, so the same message brings a notice instead of another
    // login.
    push(MSG_SV_RECONNECT_LOGIN());
    EXPECT_TRUE(comesToShow("IDS_SOMEONE_CON0", 1));
}

TEST_F(Connection, APlayerWhoIsPushedOutOfAGameDoesNotPushBack) {
    sitAtBoard();
    // The heartbeats keep the last message from being handled before the line breaks. The loss
    // alone would start a re-entry, but the push-out still in the queue has to win.
    for (const int id : {MsgId::SV_HEARTBEAT, MsgId::SV_HEARTBEAT, MsgId::SV_OTHER_LOGIN})
        push({id});
    hangUp();
    ASSERT_TRUE(comesToShow("IDS_SOMEONE_CON1"));
    GetSceneMgr()->ChangeScene(SCENE_SHOP); // which may have been under way
    ASSERT_TRUE(comesToShow("IDS_SOMEONE_CON1", 2));
    game.shot("flow_taken_over");
    game.runFor(3, 0.25);
    EXPECT_FALSE(game.shows("IDSM_RECONNECT_MSG"));
    EXPECT_EQ(countOf(MsgId::REQ_SV_LOGIN_MOBILE), 1);
    game.pressBack();
    EXPECT_TRUE(game.reach(SCENE_INTRO));
}

TEST_F(Connection, AChangeOfTheDevicesNetworkCountsAsALostConnection) {
    standInLobby();
    z4SetNetworkStatus(kZ4NetworkAvailable + 1);
    EXPECT_TRUE(comesToShow("IDSM_RECONNECT_MSG", 2));
}

TEST_F(Connection, APlayerGetsBackToTheBoardUnattendedThroughRefusals) {
    sitAtBoard();
    // A copy to return to, since the attempts below meet one obstacle after another: no master, a
    // master that refuses, and an account still connected.
    const auto usual = answers;
    master.reset();
    loseConnectionAtBoard();
    EXPECT_TRUE(GameSystem()->FindPopup(kTagWaiting));
    game.runFor(1.5, 0.1);
    master.emplace(game.server.address(), kMasterPort);
    answers[MsgId::REQ_MS_DESTSERVERINFO] = {RES_MS_DESTSERVERINFO_REFUSE()};
    game.runFor(2, 0.1);
    answers = usual;
    answers[MsgId::REQ_SV_LOGIN_MOBILE] = {loginRefusal(2)};

    ASSERT_TRUE(game.runUntil([] { return !reentering(); }, 3));
    game.runFor(2, 0.1);
    EXPECT_EQ(last<REQ_MS_DESTSERVERINFO>().group(), 1);
    EXPECT_EQ(countOf(MsgId::REQ_SV_ENTERROOM), 2);
    EXPECT_EQ(GetSceneMgr()->getCurSceneEnum(), SCENE_GAME);
    EXPECT_TRUE(GameSystem()->FindActiveRoom()->CheckGamer());
    EXPECT_FALSE(GameSystem()->FindPopup(kTagWaiting));
}

TEST_F(Connection, ALossOnTheWayBackIsFollowedByTheNextAttemptWhateverCameBeforeIt) {
    sitAtBoard();
    const auto usual = answers;
    // The second break comes at a refused login, at an accepted one, at the report of the game and
    // at the request for the board. An empty list sends the two heartbeats and nothing more.
    for (const auto& [request, lastAnswer] : {std::pair{MsgId::REQ_SV_LOGIN_MOBILE, Frames{loginRefusal(2)}},
                                              {MsgId::REQ_SV_LOGIN_MOBILE, usual.at(MsgId::REQ_SV_LOGIN_MOBILE)},
                                              {MsgId::REQ_SV_LASTABORT_DAEGUK, {abandonedGame(true)}},
                                              {MsgId::REQ_SV_ALLROOMUSERINFO, {}}}) {
        SCOPED_TRACE(request);
        answers[request] = lastAnswer;
        loseConnectionAtBoard();
        loseConnectionAgainAfter(request);
        const int entered = countOf(MsgId::REQ_SV_ENTERROOM);
        // Also removes the heartbeats that loseConnectionAgainAfter put in.
        answers = usual;
        ASSERT_TRUE(game.runUntil([] { return !reentering(); }, 3));
        EXPECT_EQ(countOf(MsgId::REQ_SV_ENTERROOM), entered + 1);
        EXPECT_TRUE(GameSystem()->FindActiveRoom()->CheckGamer());
        game.settle();
    }
}

TEST_F(Connection, ALossBeforeTheFirstBoardIsFollowedByTheNextAttemptToo) {
    answers[MsgId::REQ_SV_LASTABORT_DAEGUK] = {abandonedGame(true)};
    // Without this answer the scene stands and no board has come. The line breaks in that state,
    // and the answer returns for the next attempt.
    startWith(MsgId::REQ_SV_ALLROOMUSERINFO, {});
    ASSERT_TRUE(game.reach(SCENE_GAME));
    hangUp();
    mend();
    EXPECT_TRUE(game.runUntil([] { return GameSystem()->FindActiveRoom()->CheckGamer(); }, 3));
}

TEST_F(Connection, OnASlowLineTheWayInTakesAsLongAsItsAnswersDo) {
    delay = 3;
    answers[MsgId::REQ_SV_LASTABORT_DAEGUK] = {abandonedGame(true)};
    start();
    ASSERT_TRUE(game.reach(SCENE_GAME, 40));
    ASSERT_TRUE(game.runUntil([] { return !GameSystem()->FindPopup(kTagWaiting); }, 4));

    answers[MsgId::REQ_SV_LOGIN_MOBILE] = {loginRefusal(2)};
    loseConnectionAtBoard();
    // A second before the first attempt, and eight answers: two of the master's, then the greeting, the refusal,
    // the take-over, the game, the room and the board.
    game.runFor(1 + 8 * delay - 0.5);
    // 1 + 8 * 3 - 0.5 makes 24.5 s, half a second before the last answer is due; the second after
    // it ends at 25.5 s.
    EXPECT_TRUE(reentering());
    game.runFor(1, 0.1);
    EXPECT_FALSE(reentering());
    EXPECT_EQ(GetSceneMgr()->getCurSceneEnum(), SCENE_GAME);
    EXPECT_EQ(countOf(MsgId::REQ_SV_ENTERROOM), 2);
}

TEST_F(Connection, TheChannelsMayBeNamedBeforeTheAbandonedGame) {
    answers[MsgId::REQ_SV_LASTABORT_DAEGUK] = {};
    // The game is reported behind the list of channels, and nothing comes for the request that
    // asks for it. It must still lead to one entry, not to two or none.
    answers[MsgId::REQ_SV_ALLCHANINFO] = {RES_SV_ALLCHANINFO(), abandonedGame(true)};
    start();
    ASSERT_TRUE(game.reach(SCENE_GAME));
    EXPECT_EQ(countOf(MsgId::REQ_SV_ENTERROOM), 1);
}

TEST_F(Connection, AReentryThatGetsNoAnswerOffersAnotherAndOneWithoutAGameLeadsToTheLobby) {
    sitAtBoard();
    answers[MsgId::REQ_SV_LASTABORT_DAEGUK] = {};
    // An open question, to see that the offer to reconnect comes to the front.
    GameSystem()->AskYesNo("An estimate?", kTagGameBox, {});
    loseConnectionAtBoard();
    game.runFor(12, 0.1);
    ASSERT_EQ(GameSystem()->FindPopup(kTagRoomDisconnect), BaseZ4Popup::topmost());
    EXPECT_TRUE(game.shows("IDSM_MSG_DISCON_OWN"));

    // Now the server answers that there is no game, and the line breaks before that is handled.
    answers[MsgId::REQ_SV_LASTABORT_DAEGUK] = {abandonedGame(false)};
    press("<btn>reconnect_center");
    expectAWordAndTheLobbyAfterALossWith(MsgId::REQ_SV_LASTABORT_DAEGUK, "IDSM_INVALID_CONTINUE_DATA");
}

TEST_F(Connection, AReentryEndsThoughTheServerHangsUpWheneverItHasLetThePlayerIn) {
    sitAtBoard();
    answers[MsgId::REQ_SV_ALLROOMUSERINFO] = {};
    loseConnectionAtBoard();
    // runUntil calls hasGivenUp again and again, and it hangs up at each new request of this kind,
    // so the attempts get far but reach no board. letIn begins with the request of the way in, so
    // more than 5 means repeated breaks, and yet the re-entry has to end within 30 s.
    int letIn = countOf(MsgId::REQ_SV_ALLROOMUSERINFO);
    const auto hasGivenUp = [&] {
        if (countOf(MsgId::REQ_SV_ALLROOMUSERINFO) > letIn) {
            ++letIn;
            hangUp();
        }
        return !reentering();
    };
    EXPECT_TRUE(game.runUntil(hasGivenUp, 30));
    EXPECT_GT(letIn, 5);
    EXPECT_TRUE(GameSystem()->FindPopup(kTagRoomDisconnect));
}

TEST_F(Connection, AGameThatEndsBeforeItsBoardComesEndsTheReentry) {
    sitAtBoard();
    BDENDGAME end{};
    end.roomNum = kRoom;
    end.winner = STONE_BLACK;
    end.endKind = RESULT_RESIGNATION;
    MSG_SV_ZURIV_ENDGAME result;
    result.set_bdend(recordBytes(end));
    // The result comes in place of the board that the re-entry waits for. Fifteen seconds are
    // longer than a re-entry without an answer lasts, so a waiting that went on would show.
    answers[MsgId::REQ_SV_ALLROOMUSERINFO] = {result};
    loseConnectionAtBoard();
    game.runFor(15, 0.1);
    EXPECT_TRUE(GetNetworkMgr()->CheckGameServerSocket());
    EXPECT_FALSE(GameSystem()->FindPopup(kTagWaiting));
    EXPECT_TRUE(GameSystem()->FindPopup(kTagGameResult));
}

TEST_F(Connection, MaintenanceEndsAReentry) {
    serveDocument("Real.ServerState.json", {serverState(R"(,"ServerCheckTime":"until noon")")});
    sitAtBoard();
    answers[MsgId::REQ_SV_LOGIN_MOBILE] = {loginRefusal(100)};
    loseConnectionAtBoard();
    ASSERT_TRUE(comesToShow("until noon", 3));
    hangUp();
    game.runFor(12, 0.5);
    // One login from the start and the refused one: maintenance stops the attempts, though the
    // line breaks as well.
    EXPECT_EQ(countOf(MsgId::REQ_SV_LOGIN_MOBILE), 2);
    EXPECT_FALSE(GameSystem()->FindPopup(kTagWaiting));
    EXPECT_FALSE(GameSystem()->FindPopup(kTagRoomDisconnect));
    press("<btn>close");
    EXPECT_TRUE(game.runUntil(hasQuit));
}

TEST_F(Connection, AReentryThatTheRoomRefusesSaysSo) {
    sitAtBoard();
    answers[MsgId::REQ_SV_ENTERROOM] = {RES_SV_ENTERROOM_REFUSE()};
    loseConnectionAtBoard();
    expectAWordAndTheLobbyAfterALossWith(MsgId::REQ_SV_ENTERROOM, "IDSM_ROOM_ERR_RECONNECT");
}

TEST_F(Connection, ALongSilenceLeadsThroughTwoPopupsBackToTheIntro) {
    standInLobby();
    MSG_SV_SERVER_CONFIGINFO probing;
    // Switches on the watch over silence. From then on the server says nothing, and the popups
    // follow one another without a touch.
    probing.set_check_network_condition(true);
    push(probing);
    game.runFor(8, 0.5);
    ASSERT_TRUE(BadNetworkNotifyPopup::s_instance);
    EXPECT_NE(GameSystem()->CheckPossibilityMatching(), 0);
    game.shot("flow_bad_network");
    game.runFor(10, 0.5);
    ASSERT_TRUE(BadNetworkReconnectPopup::s_instance);
    game.shot("flow_bad_network_countdown");
    // 55 s of the countdown leave the lobby in place and six more end it, so it runs for about a
    // minute.
    game.runFor(55, 1);
    EXPECT_EQ(GetSceneMgr()->getCurSceneEnum(), SCENE_LOBBY);
    game.runFor(6, 1);
    EXPECT_NE(GetSceneMgr()->getCurSceneEnum(), SCENE_LOBBY);
    EXPECT_FALSE(BadNetworkNotifyPopup::s_instance);
}

} // namespace
