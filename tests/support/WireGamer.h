#pragma once

#include "platform_common/MatchBoard.h"
#include "platform_common/records/ChallengeRecords.h"
#include "platform_common/records/GameRecords.h"
#include "server/games/Rooms.h"
#include "tests/support/WirePlayer.h"

/// A WirePlayer who plays Go. Each action lets a step of time pass, so the server has dealt with it.
///
///     WireGamer mirae(server, "Mirae");
///     mirae.invite(server.account("Player"));   // the game on the stage is asked, and accepts
///     mirae.expect<ProtoMSG::MSG_SV_ACTROOM>();
///     mirae.challenge(WireGamer::friendlyGame(STONE_BLACK));
///     mirae.awaitTurn();
///     mirae.play(3, 3);
class WireGamer : public WirePlayer {
public:
    using WirePlayer::WirePlayer;

    /// Even, without a stake, with ten minutes and three periods of 30 seconds; the challenger has `colour`.
    static BDPLAY friendlyGame(int colour, int lines = 19);
    /// Brings two of them into a game by invitation and challenge, and forgets the messages on the way.
    static server::Game& startGame(WireGamer& challenger, WireGamer& other, const BDPLAY& terms);

    // In the lobby

    void invite(const server::Account& other, int64_t searchSequence = 0);
    /// Waits for an invitation first.
    void acceptInvitation() { acceptInvitation(expect<ProtoMSG::REQ_SV_BDWITHGAME>()); }
    void acceptInvitation(const ProtoMSG::REQ_SV_BDWITHGAME& invitation);
    void askForDirectMatch(MatchBoard board = kMatchNineteen);
    /// Comes into it, and gives the first line of news, if any.
    std::string newsInTheLobby();
    /// As a watcher or a player who comes back; gives the board that is sent.
    ProtoMSG::MSG_SV_ZURIV_DATA enterRoom(int number);
    /// Over a new connection, into the game that was left.
    void comeBack();

    // In a room

    void challenge(const BDPLAY& terms);
    /// Waits for a challenge first.
    void acceptChallenge();
    /// Says yes to the challenger's terms, whether they are the last that came or not.
    void acceptTerms(BDPLAY terms);
    void leaveRoom();

    /// The server's own; these throw when there is none.
    server::Room& room();
    server::Game& game();
    int colour() { return game().colourOf(account()); }

    void awaitTurn(double seconds = 10);
    void play(int x, int y);
    void pass() { act(ProtoMSG::REQ_SV_ZURIV_PASS()); }
    void resign() { act(ProtoMSG::REQ_SV_ZURIV_FOLD()); }
    void askToCount() { act(ProtoMSG::REQ_SV_ZURIV_MARKDEAD()); }
    void answerCount(bool agrees);
    BDENDGAME awaitResult(double seconds = 10);

    /// Sends and lets a step pass.
    void act(const google::protobuf::Message& request);
};
