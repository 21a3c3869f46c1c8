#pragma once

#include "rules/Board.h"
#include "rules/CCountHouse.h"
#include "rules/RuleError.h"
#include "rules/Spoint.h"
#include "rules/Stone.h"

#include <optional>
#include <span>
#include <vector>

/// A move or a pass, with what it takes to undo it.
struct gpnt {
    int x; ///< (-1, -1) for a pass.
    int y;
    int colour;       ///< `STONE_PASS` for a pass.
    tagPOINTTTYPE ko; ///< The ko point in force before it.
    int timeLeft;     ///< The mover's, afterwards.
    int turn;         ///< The side to move before a move, but after a pass.
    int capturedCount;

    bool isPass() const { return colour == STONE_PASS; }
};

/// The rules of Go on one board: captures, simple ko, no suicide, take-back and counting by territory.
/// A refusal changes nothing in the game and leaves its reason in `GetLastError`.
class CBdRule {
public:
    CBdRule() { Init(kMaxBoardLines, kDefaultKomi, 0); }
    CBdRule(const CBdRule&) = delete;
    CBdRule& operator=(const CBdRule&) = delete;
    virtual ~CBdRule() = default;

    /// Starts a new game. White moves first when there is a handicap, even of one stone.
    void Init(int lines, float komi, int handicap);
    /// Forgets the moves; the stones stay.
    void ClearBoard();
    /// Starts again from these stones, with the size, komi and handicap count of the game so far.
    void SetBoard(const ByteGrid& stones);

    /// Plays a stone of either colour, whoever is to move. With `force` it may replace a stone.
    bool put(int x, int y, int colour = STONE_TO_MOVE, bool force = false);
    void pass();
    bool undo();
    /// Replaces `out` with the string at a point if it has no liberty, else empties it.
    void StringDead(int x, int y, Spoint& out) const;

    const Board& GetBoard() const { return m_board; }
    int GetBoardSize() const { return m_board.GetBoardSize(); }
    /// The komi; a negative one counts as none.
    float GetDum() const { return m_komi > 0 ? static_cast<float>(m_komi) / 2 : 0; }
    int GetGameTurn() const { return m_turn; }
    /// The stones that a colour has taken; -1 for no colour.
    int GetCaptured(int colour) const;
    /// The last stone, which a pass leaves as it was.
    tagPOINTTTYPE GetLastMove() const { return m_lastMove; }
    tagPOINTTTYPE GetKo() const { return m_ko; }
    RuleError GetLastError() const { return m_lastError; }
    /// The moves and passes played, oldest first.
    const std::vector<gpnt>& GetHistory() const { return m_history; }
    /// The same as points that carry their colour.
    const Vpoint& GetKibo() const { return m_kibo; }
    /// The stones that those moves captured, move after move; each carries the move number it had.
    std::span<const bpoint> GetCapturedStones() const { return m_capturedStones; }
    /// The stones that the last `put` captured, or the points that the last `undo` changed.
    const Spoint& ModifiedPosition() const { return m_modified; }

    /// Switches counting on, with every point neutral if it was off, and gives both scores in half points.
    void CountHouse(int& white, int& black);
    /// Switches counting on and counts by an estimate's map of strengths.
    void CalcPowerHouse(const ByteGrid& strengths);
    bool IsCountHouse() const { return m_countHouse.has_value(); }
    /// Takes the string at a point off the board as prisoners; returns its size. Nothing is recounted.
    int RemoveDStone(int x, int y);
    /// See `CCountHouse::setBig`; 0 while counting is off.
    int setBig(int owner, int x, int y);

    // While counting is off these give -1 or false, and the error is `RULE_NOT_COUNTING`.

    bool CountHouseOff();
    int GetBlackTotal();
    int GetWhiteTotal();
    int GetBlackDead();
    int GetWhiteDead();
    int GetBlackHouse();
    int GetWhiteHouse();
    /// The `HouseOwner` of a point; -1 off the board.
    int Who(int x, int y);
    bool Who(ByteGrid& out);
    /// The safety value of a point; -1 off the board.
    int Safety(int x, int y);
    bool Safety(ByteGrid& out);
    bool SetSafety(const ByteGrid& strengths);
    bool SetSafety(const Spoint& dead);
    bool setSafety2(const Spoint& strengths);
    bool SetEmpty(const Spoint& points);

protected:
    /// Whether counting is on; notes the error when it is not.
    bool requireCounting();

    Board m_board;
    std::vector<gpnt> m_history;
    int m_turn;
    int m_komi; ///< In half points.
    Spoint m_modified;
    std::optional<CCountHouse> m_countHouse;

private:
    bool refuse(RuleError error);
    bool playOnEmptyPoint(int x, int y, int colour);
    void takeBack(const gpnt& move);
    int& prisonersOf(int colour) { return colour == STONE_BLACK ? m_capturedByBlack : m_capturedByWhite; }

    tagPOINTTTYPE m_lastMove;
    tagPOINTTTYPE m_ko; ///< Closed to both colours.
    Vpoint m_kibo;
    std::vector<bpoint> m_capturedStones;
    int m_capturedByBlack;
    int m_capturedByWhite;
    RuleError m_lastError;
};
