/*
 * Lets a second player of a test act by itself. live() first sees to the connection, then answers
 * what has come in, and at last proposes terms or plays a stone. Absence and thinking time are
 * both measured on the server's monotonic clock, and a proposal or a stone follows only after
 * kThinkingSeconds of having something to do.
 */
#include "tests/badday/WillingOpponent.h"

#include "server/core/Time.h"

using namespace ProtoMSG;

namespace {

/// Long enough for the other's screen to follow.
constexpr double kThinkingSeconds = 1.5;

} // namespace

tagPOINTTTYPE freePoint(const server::Game& game) {
    // With a gap between any two, no stone is taken and none is without a liberty.
    for (int x = 0; x < game.terms().lines; x += 2) {
        for (int y = 0; y < game.terms().lines; y += 2) {
            if (game.board().GetBoard().GetStone(x, y) == STONE_EMPTY)
                return {x, y};
        }
    }
    // On 9 lines the even points are 5 x 5 = 25; when they are used up there is no point to offer.
    return kNoBoardPoint;
}

void WillingOpponent::goAwayFor(double seconds) {
    m_player.hangUp();
    m_isAway = true;
    m_returnTime = server::monotonicSeconds() + seconds;
}

void WillingOpponent::live() {
    // A planned absence ends by the clock alone, while any other loss of the line is mended at the
    // next call.
    if (m_isAway ? server::monotonicSeconds() >= m_returnTime : m_player.isCutOff())
        comeBack();
    if (m_isAway)
        return;
    answerRequests();
    play();
}

void WillingOpponent::comeBack() {
    m_isAway = false;
    m_player.connect();
    m_player.signIn(m_name);
    if (const server::Room* room = m_server.service<server::Rooms>().gameRoomOf(m_player.account()))
        m_player.enterRoom(room->number);
}

void WillingOpponent::answerRequests() {
    if (const auto invitation = m_player.take<REQ_SV_BDWITHGAME>())
        m_player.acceptInvitation(*invitation);
    if (const auto challenge = m_player.take<REQ_SV_ZURIV_CHALLENGE>())
        m_player.acceptTerms(readRecord<BDPLAY>(challenge->bd_play()).value());
    if (m_player.take<MSG_SV_ZURIV_REMATCH>()) {
        REQ_SV_ZURIV_REMATCHOK yes;
        yes.set_is_allow(true);
        m_player.act(yes);
    }
    if (m_player.take<MSG_SV_ZURIV_MARKDEAD>()) // the server ignores an answer to the own question
        m_player.answerCount(true);
}

void WillingOpponent::play() {
    const server::Room* room = m_server.service<server::Rooms>().roomOf(m_player.account());
    const bool isHost =
        room && !room->game && room->seats[0] == &m_player.account() && room->holds(*room->seats[1]);
    const bool isToMove =
        room && room->isPlaying() && room->game->isTurnOf(room->game->colourOf(m_player.account()));
    if (!isHost && !isToMove) {
        // The pause counts from the moment there is something to do. It starts anew after each
        // step, so an unanswered proposal is repeated only after another 1.5 s.
        m_idleSince = server::monotonicSeconds();
    } else if (server::monotonicSeconds() - m_idleSince > kThinkingSeconds) {
        m_idleSince = server::monotonicSeconds();
        if (isHost)
            return m_player.challenge(m_terms);
        const tagPOINTTTYPE point = freePoint(*room->game);
        m_player.play(point.x, point.y);
    }
}
