#pragma once

#include "rules/BoardStrings.h"
#include "rules/Spoint.h"
#include "rules/Stone.h"

#include <algorithm>
#include <span>

inline constexpr int kNoMoveNumber = -1;   ///< The move number of an empty point.
inline constexpr int kSetupMoveNumber = 0; ///< The move number of handicap and setup stones.

/// A position: the stones and their move numbers. A plain value, cheap to copy. Turns and ko are `CBdRule`'s.
class Board {
public:
    Board() { Init(kMaxBoardLines, 0); }

    void Init(int lines, int handicap);
    /// Changes the line count only; the stones stay.
    void SetBoardSize(int lines);
    /// Empties the board and places as many of the handicap stones ("handy") as its size takes.
    void SetHandy(int handicap);

    static int GetMaxHandy(int lines) { return static_cast<int>(StarPoints(lines).size()); }
    /// The points that a handicap fills, in order. Six and eight stones go on to the point after them and leave the
    /// centre empty instead.
    static std::span<const tagPOINTTTYPE> HandyPoints(int lines, int handicap);
    static bool HandySkipsCentre(int lines, int handicap);
    static constexpr tagPOINTTTYPE kCentre{9, 9};

    int GetBoardSize() const { return std::min(m_size, kMaxBoardLines); }
    int GetHandy() const { return m_handy; }
    bool Contains(int x, int y) const { return isOnBoard(x, y, GetBoardSize()); }
    /// -1 off the board.
    int GetStone(int x, int y) const { return Contains(x, y) ? m_stone[x][y] : -1; }
    int GetMoveNum(int x, int y) const { return Contains(x, y) ? m_moveNum[x][y] : kNoMoveNumber; }
    const ByteGrid& GetStones() const { return m_stone; }
    const BoardGrid<int>& GetMoveNums() const { return m_moveNum; }

    /// Plays on an empty point of the board and calls `onCaptured(x, y, moveNumber)` for every stone taken.
    /// False, with nothing changed, for suicide.
    template <class OnCaptured>
    bool Play(int x, int y, int colour, int moveNumber, OnCaptured onCaptured) {
        if (m_stringsAreStale) {
            m_strings.rebuild(m_stone, GetBoardSize());
            m_stringsAreStale = false;
        }
        const bool played = m_strings.play(x, y, colour, [&](int capturedX, int capturedY) {
            onCaptured(capturedX, capturedY, m_moveNum[capturedX][capturedY]);
            write(capturedX, capturedY, STONE_EMPTY, kNoMoveNumber);
        });
        if (played)
            write(x, y, colour, moveNumber);
        return played;
    }

    /// Asked right after `Play`: whether that stone stands alone with a single liberty.
    bool IsLoneStoneInAtari(int x, int y) const { return m_strings.isLoneStoneInAtari(x, y); }

    /// Sets a point with no regard to the rules; nothing is captured. False off the board.
    bool SetStone(int x, int y, int colour, int moveNumber);
    /// Replaces all stones; the move numbers stay.
    void SetStones(const ByteGrid& stones);
    /// The handicap count stays.
    void RemoveAllStones();
    /// Empties the listed points; returns how many of them were on the board.
    int RemoveStone(const Spoint& points);

    /// The number of empty neighbours of a point; -1 off the board.
    int getEmpty(int x, int y) const;

    // These replace `out` with points that carry their colour, and leave it alone when (x, y) is off the board.

    /// The connected stones of one colour at a point.
    void String(int x, int y, Spoint& out) const;
    /// What a stone reaches through its own colour and empty points.
    void StringWithEmpty(int x, int y, Spoint& out) const;
    /// The stones of the string at a point that touch an empty point.
    void Liberty(int x, int y, Spoint& out) const;

    /// The size of `Liberty`'s answer: 0 means that the string cannot breathe.
    int LibertyCnt(int x, int y) const;
    /// Writes the colour of the string, or of the empty region, at a point into its entries of `out`.
    void String(int x, int y, BoardGrid<int>& out) const;
    /// Adds to `out` what a flood from (x, y) through `colour`, and through empty points if asked, reaches.
    void LoopLoop(int x, int y, int colour, Spoint& out, bool withEmpty) const;

private:
    static std::span<const tagPOINTTTYPE> StarPoints(int lines);

    void write(int x, int y, int colour, int moveNumber) {
        m_stone[x][y] = static_cast<std::int8_t>(colour);
        m_moveNum[x][y] = moveNumber;
    }
    void floodFromStone(int x, int y, Spoint& out, bool withEmpty) const;

    ByteGrid m_stone;
    BoardGrid<int> m_moveNum; ///< Passes count.
    int m_size;
    int m_handy;

    BoardStrings m_strings;
    bool m_stringsAreStale; ///< Anything but `Play` changed the stones; the next `Play` rebuilds the index.
};
