#pragma once

#include "rules/Spoint.h"
#include "rules/Stone.h"

class Board;

/// Whose area a point lies in. The sides have the numbers of their stones.
enum HouseOwner : int {
    OWNER_NEUTRAL = STONE_EMPTY,
    OWNER_BLACK = STONE_BLACK,
    OWNER_WHITE = STONE_WHITE,
    OWNER_UNDECIDED = 4, ///< Waits for the next computation.
};

/// Safety values while players mark dead stones. An estimate uses strengths instead, positive for black.
enum StoneSafety : int {
    SAFETY_DEAD = 0,
    SAFETY_ALIVE = 1,
    SAFETY_ALIVE_TOO = 2,
    SAFETY_FIXED = 3, ///< Players cannot change it.
};

/// The count ("gaega", "kyega") of a board's territory ("house"). Life and death is never judged here; it comes in
/// one of two ways: as a list of dead stones, around which the empty regions are flooded, or as an estimate's map.
class CCountHouse {
public:
    /// An estimate gives a point to a side from this strength on.
    static constexpr int kOwningStrength = 31;

    struct Tally {
        int total = 0; ///< Territory, and two for each dead stone in it: its point and the prisoner.
        int dead = 0;  ///< The other side's stones in this side's area.

        int house() const { return total - dead; }
    };

    /// The board must outlive the count.
    explicit CCountHouse(const Board& board) { SetBoard(board); }
    /// Starts afresh, with every point neutral.
    void SetBoard(const Board& board);

    const Tally& GetTally(int colour) const { return colour == STONE_BLACK ? m_black : m_white; }
    const ByteGrid& GetOwners() const { return m_owner; }
    const ByteGrid& GetSafeties() const { return m_safety; }

    /// Counts with exactly these stones dead.
    void setSafety(const Spoint& dead);
    /// Marks the group at a stone dead, or alive again, and recounts around it. Returns the stone's safety; -1 when
    /// there is no stone.
    int ToggleSafety(int x, int y);
    /// Gives the empty region at a point to an owner by hand. Returns the point's owner; `SAFETY_FIXED` for a fixed
    /// point; -1 on a stone or off the board.
    int setBig(int owner, int x, int y);

    /// Counts by a map of strengths.
    void setSafety(const ByteGrid& strengths);
    /// Counts by the strengths that the points carry; other points are neutral.
    void setSafety2(const Spoint& strengths);

    // These only mark points; nothing is recounted. The last two return how many points they changed.

    /// Dead and undecided.
    void setEmpty(const Spoint& points);
    /// The safety of those that hold a stone.
    int setSD(int safety, const Spoint& points);
    int setST(int owner, const Spoint& points);

    /// Derives every owner from its strength, then tallies.
    void compute();
    /// Reopens the area of the group at a stone, then `compute2`.
    void compute(int x, int y);
    /// Gives each undecided region to the one side that borders it, then tallies.
    void compute2();
    /// Tallies the owners as they are.
    void CountHouse();

private:
    void reset();
    Tally& tallyOf(int colour) { return colour == STONE_BLACK ? m_black : m_white; }
    bool looploop(const ByteGrid& stones, int x, int y, int opponent, Spoint& region);

    const Board* m_board;
    ByteGrid m_owner;
    ByteGrid m_safety;
    Tally m_black;
    Tally m_white;
};
