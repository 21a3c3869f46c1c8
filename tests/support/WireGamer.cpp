/*
 * Plays Go over the wire: each action is a request, followed by one step in which the server
 * handles it. A game needs an invitation, its acceptance, a challenge and its acceptance, in that
 * order. Terms, moves and results travel as records packed into message fields, while the room,
 * the game and whose turn it is are read straight from the server's own objects.
 */
#include "tests/support/WireGamer.h"

#include "platform_common/GameTerms.h"

using namespace ProtoMSG;

BDPLAY WireGamer::friendlyGame(int colour, int lines) {
    // Starts from zeros, so a field that is not named here travels as 0. The time settings and the
    // board size are indexes, not seconds or lines.
    BDPLAY terms{};
    terms.playTimeIndex = 2;
    terms.rule.timeLimitIndex = 2;
    terms.rule.byoyomiCountIndex = terms.rule.byoyomiSecondsIndex = 1;
    terms.rule.gameKind = kFriendlyGame;
    terms.rule.hasKomi = 1;
    terms.rule.colourChoice = static_cast<uint8_t>(colour);
    terms.rule.boardLineIndex = static_cast<uint8_t>(BoardLineInfo::GetBoardLineIndexByNum(lines));
    return terms;
}

server::Game& WireGamer::startGame(WireGamer& challenger, WireGamer& other, const BDPLAY& terms) {
    challenger.invite(other.account());
    // Each acceptance waits for the message that the call before it caused, so these four cannot
    // change places.
    other.acceptInvitation();
    challenger.challenge(terms);
    other.acceptChallenge();
    challenger.clear();
    other.clear();
    return challenger.game();
}

void WireGamer::act(const google::protobuf::Message& request) {
    send(request);
    // Without this wait the step could run before the request has arrived, and the caller would
    // look for an effect that is not there yet.
    m_server.awaitMessage();
    m_server.step();
}

void WireGamer::invite(const server::Account& other, int64_t searchSequence) {
    REQ_SV_BDWITHGAME invitation;
    invitation.set_target_id(server::wireText(other.id));
    invitation.set_auto_matching_seq(searchSequence);
    act(invitation);
}

void WireGamer::acceptInvitation(const REQ_SV_BDWITHGAME& invitation) {
    // The record inside the invitation names the inviter, so the caller need not say whom to
    // answer.
    const auto inviter = readRecord<USERINFO_C_INVITE>(invitation.my_ui()).value();
    REQ_SV_BDWITHGAME_ALLOW acceptance;
    acceptance.set_target_id(textBytes(inviter.id.utf16()));
    act(acceptance);
}

void WireGamer::askForDirectMatch(MatchBoard board) {
    REQ_SV_AUTO_MATCH_REGIST request;
    request.set_auto_match_type(board);
    request.set_is_direct(true);
    act(request);
}

std::string WireGamer::newsInTheLobby() {
    ask<RES_SV_ALLROOMINFO>(REQ_SV_ALLROOMINFO());
    // take() lets no time pass, so this finds only news that has come by the time the room list is
    // here.
    const auto news = take<MSG_SV_SERVERMSG>();
    return news ? server::utf8Text(news->chat()) : std::string();
}

MSG_SV_ZURIV_DATA WireGamer::enterRoom(int number) {
    REQ_SV_ENTERROOM entry;
    entry.set_room_num(number);
    ask<RES_SV_ENTERROOM_ACCEPT>(entry);
    REQ_SV_ALLROOMUSERINFO users;
    users.set_room_num(number);
    users.set_start_num(-1);
    // The board is the answer to this second request; ask() first drops any board that came
    // earlier.
    return ask<MSG_SV_ZURIV_DATA>(users);
}

void WireGamer::comeBack() {
    connect();
    // connect() leaves the account as it was, so its nickname is still at hand. It serves as the
    // token here, so this suits only players whose token is their nickname.
    signIn(account().nickname);
    enterRoom(expect<RES_SV_LASTABORT_DAEGUK>().room_num());
}

void WireGamer::challenge(const BDPLAY& terms) {
    REQ_SV_ZURIV_CHALLENGE challenge;
    challenge.set_bd_play(recordBytes(terms));
    act(challenge);
}

void WireGamer::acceptChallenge() {
    acceptTerms(readRecord<BDPLAY>(expect<REQ_SV_ZURIV_CHALLENGE>().bd_play()).value());
}

void WireGamer::acceptTerms(BDPLAY terms) {
    // A record speaks from its sender's side.
    if (uint8_t& colour = terms.rule.colourChoice; colour != 0)
        colour = static_cast<uint8_t>(opponentOf(colour));
    REQ_SV_ZURIV_CHALLENGE_ALLOW acceptance;
    acceptance.set_bd_play(recordBytes(terms));
    act(acceptance);
}

void WireGamer::leaveRoom() {
    REQ_SV_OUTROOM request;
    request.set_room_num(room().number);
    ask<RES_SV_OUTROOM>(request);
}

server::Room& WireGamer::room() {
    if (server::Room* room = m_server.service<server::Rooms>().roomOf(account()))
        return *room;
    throw std::runtime_error(account().nickname + " is in no room");
}

server::Game& WireGamer::game() {
    if (!room().game)
        throw std::runtime_error("no game has begun in " + account().nickname + "'s room");
    return *room().game;
}

void WireGamer::awaitTurn(double seconds) {
    const auto isOwnTurn = [this] {
        // Does not use game(), which would throw while no game has begun; here that only means
        // waiting longer.
        const server::Room* room = m_server.service<server::Rooms>().gameRoomOf(account());
        return room && room->game->isTurnOf(room->game->colourOf(account()));
    };
    if (!m_server.runUntil(isOwnTurn, seconds))
        throw std::runtime_error(account().nickname + "'s turn did not come");
}

void WireGamer::play(int x, int y) {
    BDSENDTURN move{};
    move.roomNum = room().number;
    // The colour comes from the server's game, so this throws when there is none. Whether it is
    // the player's turn is not checked.
    move.setStone({x, y, colour()});
    REQ_SV_ZURIV_MOVE request;
    request.set_bst_size(sizeof move);
    request.set_bst(recordBytes(move));
    act(request);
}

void WireGamer::answerCount(bool agrees) {
    REQ_SV_ZURIV_MARKDEADOK answer;
    answer.set_is_allow(agrees);
    act(answer);
}

BDENDGAME WireGamer::awaitResult(double seconds) {
    return readRecord<BDENDGAME>(expect<MSG_SV_ZURIV_ENDGAME>(seconds).bdend()).value();
}
