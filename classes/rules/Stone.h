#pragma once

#include <array>
#include <cstdint>

// The vocabulary of the rules. A point is (x, y), both from 0: x is the column from the left, y the row from the
// top.

enum eStone : int {
    STONE_TO_MOVE = -1, ///< As an argument: whichever side is to move.
    STONE_EMPTY = 0,
    STONE_BLACK = 1,
    STONE_WHITE = 2,
    STONE_PASS = 3, ///< Stands for the colour of a pass in move records and move lists.
};

constexpr bool isPlayer(int colour) {
    return colour == STONE_BLACK || colour == STONE_WHITE;
}
constexpr eStone opponentOf(int colour) {
    return colour == STONE_BLACK ? STONE_WHITE : STONE_BLACK;
}

inline constexpr int kMinBoardLines = 2;
inline constexpr int kMaxBoardLines = 19;
/// The small board, which has a rating and betting sections of its own.
inline constexpr int kNineLines = 9;
inline constexpr int kMaxHandicap = 9;
inline constexpr float kDefaultKomi = 6.5f;

/// A value for each point of the largest board, indexed [x][y]. Smaller boards use its upper left corner.
template <class T>
using BoardGrid = std::array<std::array<T, kMaxBoardLines>, kMaxBoardLines>;

/// Colours, owners or safety values. Laid out as the server's 361-byte maps are: byte x * 19 + y.
using ByteGrid = BoardGrid<std::int8_t>;

template <class T>
constexpr void fillGrid(BoardGrid<T>& grid, int value) {
    for (auto& column : grid)
        column.fill(static_cast<T>(value));
}

constexpr bool isOnBoard(int x, int y, int lines) {
    return x >= 0 && y >= 0 && x < lines && y < lines;
}
constexpr bool isInGrid(int x, int y) {
    return isOnBoard(x, y, kMaxBoardLines);
}

struct tagPOINTTTYPE {
    int x = 0;
    int y = 0;

    bool operator==(const tagPOINTTTYPE&) const = default;
};

inline constexpr tagPOINTTTYPE kNoBoardPoint{-1, -1};
inline constexpr tagPOINTTTYPE kNoKoPoint{109, 109};

/// Left, right, above, below. Floods keep to this order, which shows in the lists they return.
constexpr std::array<tagPOINTTTYPE, 4> neighboursOf(int x, int y) {
    return {{{x - 1, y}, {x + 1, y}, {x, y - 1}, {x, y + 1}}};
}

/// Komi is kept in half points, cut toward zero. Absurd values are limited so that scores cannot overflow.
constexpr int toHalfPoints(float komi) {
    constexpr float limit = 1e6f;
    if (komi >= -limit && komi <= limit)
        return static_cast<int>(komi * 2);
    return komi > 0 ? toHalfPoints(limit) : komi < 0 ? toHalfPoints(-limit) : 0;
}
