#pragma once

#include "platform_common/Waits.h"
#include "rules/CBdRule.h"
#include "rules/RecordResult.h"
#include "server/core/Event.h"
#include "server/core/Timers.h"
#include "server/engine/Engine.h"
#include "server/games/GameClock.h"

namespace server {

class Game;
class Room;
class Server;

/// The result of a game that nobody has won, and that counts for nothing.
inline constexpr RecordResult kVoidGame{.reason = RESULT_ENDING_I};

struct GameEvents {
    News<Game&> started;
    /// A stone or a pass; it is the last of the board's history.
    News<Game&> moved;
    /// Somebody is to move: after the start, a move, or a count that was refused.
    News<Game&> turnBegan;
    /// The side to move waits for the other's answer.
    News<Game&> countAsked;
    /// With the colour that is to answer.
    News<Game&, int> drawOffered;
    /// By the time other services hear of it, money and records are settled and the game is kept, or void.
    News<Game&> ended;
};

/// The judge of one game, whoever plays it: turns, legality, clocks, counting and the result. It tells the room of
/// all that happens. What a colour may not do now gives false and changes nothing.
class Game {
public:
    enum class Phase { Playing, AskedToCount, Counting, Over };

    Game(Server& server, const GameEvents& events, Room& room, Account& black, Account& white, const Terms& terms);

    void start();

    bool play(int colour, tagPOINTTTYPE point);
    /// The second in a row begins the count, which ends the game whoever is there.
    bool pass(int colour);
    bool resign(int colour);
    /// Leaves the room, which is resigning unless the game is being counted or the player may not have seen it.
    void abandon(int colour);
    /// On the own turn, once for each move.
    bool askToCount(int colour);
    bool answerCount(int colour, bool agrees);
    /// The offer stands until it is answered or a move is made.
    bool offerDraw(int colour);
    bool answerDraw(int colour, bool agrees);

    /// Until the player is back, or has lost by staying away, no clock runs but the player's own. That alone loses
    /// no game, and no period. Whoever has waited on the own turn has a few seconds to move. While both are away
    /// nobody waits, so neither loses by having gone first.
    void leave(int colour);
    void comeBack(int colour);
    /// A player who will not wait for the absent one any longer gets what the board says; nobody has won an open
    /// game.
    bool stopWaiting(int colour);

    /// For a game in which time does not matter now.
    void holdClocks(bool held);
    /// Ends the game by a decision from outside.
    void finish(const RecordResult& result);
    /// A result that could not be kept is none.
    void annul() { m_result = kVoidGame; }

    Room& room() const { return m_room; }
    const Terms& terms() const { return m_terms; }
    const CBdRule& board() const { return m_board; }
    int moveCount() const { return static_cast<int>(m_board.GetHistory().size()); }
    int toMove() const { return m_board.GetGameTurn(); }
    Phase phase() const { return m_phase; }
    bool isOver() const { return m_phase == Phase::Over; }
    bool isTurnOf(int colour) const { return m_phase == Phase::Playing && colour == toMove(); }
    int64_t startTime() const { return m_startTime; }

    Account& player(int colour) const { return *side(colour).account; }
    /// `STONE_EMPTY` for anybody who does not play here.
    int colourOf(const Account& account) const;
    const GameClock& clock(int colour) const { return side(colour).clock; }
    /// Also whether the player was away when the game ended.
    bool isAbsent(int colour) const { return side(colour).isAbsent; }

    const RecordResult& result() const { return m_result; }
    /// Only a counted game has one.
    const std::optional<Score>& score() const { return m_score; }

private:
    struct Side {
        Account* account;
        GameClock clock;
        bool isAbsent = false;
        double absenceLeft = kMostAbsenceSeconds; ///< in all of the game
    };

    const Side& side(int colour) const { return m_sides[colour == STONE_WHITE]; }
    Side& side(int colour) { return m_sides[colour == STONE_WHITE]; }
    bool isAnybodyAbsent() const { return isAbsent(STONE_BLACK) || isAbsent(STONE_WHITE); }
    /// Whoever keeps the other waiting; `STONE_EMPTY` when nobody is away, or both are.
    int awaitedColour() const {
        return isAbsent(STONE_BLACK) == isAbsent(STONE_WHITE) ? STONE_EMPTY
               : isAbsent(STONE_BLACK)                        ? STONE_BLACK
                                                              : STONE_WHITE;
    }

    void pressClock(int colour);
    void afterMove(bool endsPlay);
    void setClocks();
    void overstep();
    void beginCount(int agreeingColour);
    /// Whoever has not moved may never have seen the game: its start can have crossed the wish to leave, or come to
    /// nobody. Then it is void.
    bool hasMoved(int colour) const { return clock(colour).moveCount() > 0; }
    RecordResult resultOfGoing(int colour, ResultReason reason) const;
    void setAbsent(int colour, bool absent);

    Server& m_server;
    const GameEvents& m_events;
    Room& m_room;
    const Terms m_terms;
    const int64_t m_startTime;
    Side m_sides[2];
    CBdRule m_board;
    Phase m_phase = Phase::Playing;
    bool m_clocksHeld = false;
    int m_countAskedAtMove = -1;
    int m_drawOfferedBy = STONE_EMPTY;
    RecordResult m_result;
    std::optional<Score> m_score;
    Timer m_periodEnd;
    Timer m_absenceEnd;
    double m_absenceSince = 0; ///< Since when the same players have been away.
    Timer m_countStep;         ///< The wait for an answer, or for the result to have been seen.
    Engine::Question m_counting;
    Engine::Question m_judging; ///< For a player who has stopped waiting; dropped if the other comes back first.
};

} // namespace server
