#pragma once

#include "rules/Board.h"
#include "server/engine/Position.h"

namespace server {

/// A board as somebody sees it who sits at any of its sides, or in a mirror, and may have the colours exchanged. An
/// engine takes one of two equal moves by where it lies; seen from `usual`, all mirrored boards are the same to it.
class BoardView {
public:
    /// In which Black is the next to move.
    static BoardView usual(const Board& board, int next);

    Board of(const Board& board) const;
    /// With all its moves, the handicap's stones ahead of them.
    Position of(const Position& game) const;
    /// The owners that were found on the board that is seen, as they are on the real one.
    ByteGrid ownersBehind(const ByteGrid& seen) const;

private:
    BoardView(int lines, int side, bool exchangesColours)
        : m_lines(lines), m_side(side), m_exchangesColours(exchangesColours) {}

    tagPOINTTTYPE placeOf(tagPOINTTTYPE point) const;

    int m_lines;
    int m_side; ///< 0 to 7.
    bool m_exchangesColours;
};

} // namespace server
