/*
 * Carries one game from its start to a result, through playing, asking for a count and counting. A
 * move is checked, put on the board, clocked, sent to the room and then announced to other
 * services. setClocks() derives both clocks and the period timer from phase, turn, hold and
 * absence, so it has to run after a change to any of these. The endings meet in finish(), which
 * drops the timers and engine questions still pending.
 */
#include "server/games/Game.h"

#include "server/core/Server.h"
#include "server/games/GameMessages.h"
#include "server/games/Room.h"

namespace server {
namespace {

/// A client shows 0 for a second, and a move needs time to arrive.
constexpr double kGraceSeconds = 1;
/// The territory is shown for a moment before the result covers it.
constexpr double kTerritorySeconds = 1.5;
/// What a clock keeps of the time that it had, however long its player was away.
constexpr double kSecondsAfterAbsence = 10;
/// What a player has who has waited on the own turn: the aimed stone has gone, and a notice is in the way.
constexpr double kSecondsAfterWait = 5;

RecordResult lossOf(int colour, ResultReason reason) {
    return {static_cast<unsigned>(opponentOf(colour)), reason};
}

} // namespace

// Black goes first into m_sides, because side() takes index 1 for white and 0 for any other value.
// The accounts are kept as pointers, so they have to outlive the game.
Game::Game(Server& server, const GameEvents& events, Room& room, Account& black, Account& white, const Terms& terms)
    : m_server(server), m_events(events), m_room(room), m_terms(terms),
      m_startTime(epochSeconds()), m_sides{{&black, GameClock(terms.time)}, {&white, GameClock(terms.time)}} {
    m_board.Init(terms.lines, terms.komi(), terms.handicap);
}

int Game::colourOf(const Account& account) const {
    return &account == &player(STONE_BLACK)   ? STONE_BLACK
           : &account == &player(STONE_WHITE) ? STONE_WHITE
                                              : STONE_EMPTY;
}

void Game::start() {
    setClocks();
    m_events.started(*this);
    m_events.turnBegan(*this);
}

// Moves

bool Game::play(int colour, tagPOINTTTYPE point) {
    // put() comes last in the test because it changes the board when the stone is legal.
    if (!isTurnOf(colour) || !m_board.put(point.x, point.y, colour))
        return false;
    pressClock(colour);
    m_room.send(stoneMessage(*this));
    afterMove(false);
    return true;
}

bool Game::pass(int colour) {
    if (!isTurnOf(colour))
        return false;
    // Looked up before the board takes this pass, which would otherwise be the last entry itself.
    // The check of moveCount() keeps back() off an empty history.
    const bool isSecond = moveCount() > 0 && m_board.GetHistory().back().isPass();
    m_board.pass();
    pressClock(colour);
    m_room.send(passMessage(*this));
    afterMove(isSecond);
    return true;
}

void Game::afterMove(bool endsPlay) {
    m_drawOfferedBy = STONE_EMPTY;
    m_events.moved(*this);
    if (endsPlay || moveCount() >= Position::kMostMoves)
        beginCount(opponentOf(toMove()));
    else
        m_events.turnBegan(*this);
}

// Clocks

void Game::pressClock(int colour) {
    // press() also counts the move, a pass included, and hasMoved() relies on that number.
    side(colour).clock.press();
    setClocks();
}

void Game::holdClocks(bool held) {
    m_clocksHeld = held;
    setClocks();
}

// No clock runs while the opponent of the side to move is away. If the side to move is away, its
// own clock runs, but only down to kSecondsAfterAbsence, and it gets no period timer.
void Game::setClocks() {
    const bool running = m_phase == Phase::Playing && !m_clocksHeld && !isAbsent(opponentOf(toMove()));
    for (const int colour : {STONE_BLACK, STONE_WHITE})
        side(colour).clock.run(running && colour == toMove(),
                               isAbsent(colour) ? kSecondsAfterAbsence : GameClock::kNoLeast);
    m_periodEnd = {};
    // With 30 seconds left the timer fires after 31, so a move still on its way can arrive.
    if (running && !isAbsent(toMove()))
        m_periodEnd =
            m_server.timers().after(clock(toMove()).secondsLeft() + kGraceSeconds, [this] { overstep(); });
}

void Game::overstep() {
    GameClock& clock = side(toMove()).clock;
    // Read first, since beginNextPeriod() sets the flag.
    const bool wasMainTime = !clock.isInByoyomi();
    if (!clock.beginNextPeriod())
        return finish(lossOf(toMove(), RESULT_TIME));
    setClocks();
    m_room.send(byoyomiMessage(*this, wasMainTime));
}

// Counting

bool Game::askToCount(int colour) {
    if (!isTurnOf(colour) || isAbsent(opponentOf(colour)) || m_countAskedAtMove == moveCount())
        return false;
    // A refused question has to wait for another move. The start value of -1 lets a player ask at
    // move 0 too.
    m_countAskedAtMove = moveCount();
    m_phase = Phase::AskedToCount;
    setClocks();
    m_room.send(countRequestMessage(*this));
    // Silence counts as a refusal, given in the opponent's name.
    m_countStep = m_server.timers().after(kGameQuestionSeconds + kAnswerTravelSeconds,
                                          [this, colour] { answerCount(opponentOf(colour), false); });
    m_events.countAsked(*this);
    return true;
}

bool Game::answerCount(int colour, bool agrees) {
    if (m_phase != Phase::AskedToCount || colour != opponentOf(toMove()))
        return false;
    m_countStep = {};
    if (agrees) {
        beginCount(colour);
        return true;
    }
    m_phase = Phase::Playing;
    setClocks();
    m_room.send(countAnswerMessage(*this, colour, false));
    m_events.turnBegan(*this);
    return true;
}

void Game::beginCount(int agreeingColour) {
    m_phase = Phase::Counting;
    setClocks();
    m_room.send(countAnswerMessage(*this, agreeingColour, true));
    // The end comes in two steps: the score is shown as territory, then a timer finishes the game
    // with it. Without a score the game is void at once.
    m_counting = m_server.engine().count(Position::of(m_board), [this](std::optional<Score> score) {
        if (!score)
            return finish(kVoidGame);
        m_score = std::move(score);
        m_room.send(territoryMessage(*this));
        m_countStep = m_server.timers().after(kTerritorySeconds, [this] { finish(m_score->result()); });
    });
}

// Other endings

bool Game::resign(int colour) {
    if (isOver() || !isPlayer(colour))
        return false;
    // The score may be there already while the territory is shown, and a resigned game must not
    // keep it.
    m_score.reset();
    finish(lossOf(colour, RESULT_RESIGNATION));
    return true;
}

void Game::abandon(int colour) {
    if (!isPlayer(colour) || m_phase == Phase::Counting)
        return;
    finish(resultOfGoing(colour, RESULT_RESIGNATION));
}

bool Game::offerDraw(int colour) {
    if (m_phase != Phase::Playing || !isPlayer(colour) || m_drawOfferedBy != STONE_EMPTY)
        return false;
    m_drawOfferedBy = colour;
    m_room.send(drawOfferMessage(*this, colour));
    m_events.drawOffered(*this, opponentOf(colour));
    return true;
}

bool Game::answerDraw(int colour, bool agrees) {
    if (m_phase != Phase::Playing || !isPlayer(colour) || m_drawOfferedBy != opponentOf(colour))
        return false;
    m_drawOfferedBy = STONE_EMPTY;
    m_room.send(drawAnswerMessage(*this, colour, agrees));
    if (agrees)
        finish({.reason = RESULT_DRAW});
    return true;
}

void Game::finish(const RecordResult& result) {
    if (isOver())
        return;
    // Set before the rest, so that a finish() reached from the steps below returns at once and
    // setClocks() stops both clocks.
    m_phase = Phase::Over;
    m_result = result;
    m_countStep = m_counting = m_judging = m_absenceEnd = {};
    setClocks();
    m_events.ended(*this);
}

// Absence

void Game::leave(int colour) {
    if (isOver() || !isPlayer(colour) || isAbsent(colour))
        return;
    if (m_phase == Phase::AskedToCount) {
        // The question would not survive the way back in. If it was lost to who was asked, it may be asked again.
        m_phase = Phase::Playing;
        // An asker who leaves has used up the question for this move.
        if (colour != toMove())
            m_countAskedAtMove = -1;
        m_countStep = {};
    }
    setAbsent(colour, true);
    m_room.send(absenceMessage(*this, colour));
}

void Game::comeBack(int colour) {
    if (isOver() || !isPlayer(colour) || !isAbsent(colour))
        return;
    m_judging = {};
    // Raised before setAbsent(), whose setClocks() times the period end from this clock.
    if (isTurnOf(opponentOf(colour)))
        side(toMove()).clock.raise(kSecondsAfterWait);
    setAbsent(colour, false);
    m_room.send(returnMessage(*this, colour), &player(colour));
}

void Game::setAbsent(int colour, bool absent) {
    // The time since the last change is charged to whoever alone was away. If Black leaves at
    // second 0, White at 40 and Black returns at 100, Black is charged 40 and White's time starts
    // at 100.
    if (isPlayer(awaitedColour()))
        side(awaitedColour()).absenceLeft -= monotonicSeconds() - m_absenceSince;
    side(colour).isAbsent = absent;
    m_absenceSince = monotonicSeconds();
    m_absenceEnd = {};
    if (isAnybodyAbsent()) {
        const int late = awaitedColour();
        // With both away nobody is charged, and the game is void once kMostAbsenceSeconds have
        // passed.
        const double left = isPlayer(late) ? side(late).absenceLeft : kMostAbsenceSeconds;
        m_absenceEnd = m_server.timers().after(left, [this, late] {
            if (m_phase != Phase::Counting)
                finish(isPlayer(late) ? resultOfGoing(late, RESULT_TIME) : kVoidGame);
        });
    }
    setClocks();
}

bool Game::stopWaiting(int colour) {
    if (isOver() || m_phase == Phase::Counting || !isPlayer(colour) || !isAbsent(opponentOf(colour)) ||
        monotonicSeconds() - m_absenceSince < kLeastAbsenceSeconds - 1) // a client's clock may be ahead
        return false;
    m_judging = m_server.engine().count(Position::of(m_board), [this, colour](std::optional<Score> score) {
        const bool holds = score && hasMoved(opponentOf(colour)) && score->isDecided();
        m_score = holds ? std::move(score) : std::nullopt;
        finish(holds ? m_score->result() : kVoidGame);
    });
    return true;
}

RecordResult Game::resultOfGoing(int colour, ResultReason reason) const {
    return hasMoved(colour) ? lossOf(colour, reason) : kVoidGame;
}

} // namespace server
