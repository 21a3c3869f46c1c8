#pragma once

#include "rules/Stone.h"

#include <optional>
#include <string_view>
#include <vector>

class Board;
class CBdRule;

namespace server {

/// A game so far, as a value that an engine can take away.
struct Position {
    /// With simple ko a game can go on for ever; one of so many moves ends.
    static constexpr int kMostMoves = 700;

    struct Move {
        int colour = STONE_BLACK;
        tagPOINTTTYPE point = kNoBoardPoint; ///< None for a pass.

        bool isPass() const { return point == kNoBoardPoint; }
        bool operator==(const Move&) const = default;
    };

    int lines = kMaxBoardLines;
    float komi = kDefaultKomi;
    int handicap = 0; ///< Stones on the points where the rules put them.
    std::vector<Move> moves = {};

    static Position of(const CBdRule& game);
    /// The stones alone, however they came there.
    static Position of(const Board& board);
    /// From the turn data that a client sends. Nothing when that is malformed, longer than any game, or
    /// holds an illegal move.
    static std::optional<Position> fromTurnData(std::string_view data, int lines, float komi);

    /// Plays the game on a board. False at the first move that the rules refuse.
    bool replay(CBdRule& game) const;
    int toMove() const;
    /// Both players have passed, and nobody has gone on.
    bool isPlayedOut() const;

    bool operator==(const Position&) const = default;
};

} // namespace server
