#pragma once

// The two forms in which a game goes over the wire.
//
// The board-data blob holds a whole game: a `BDHeader`, its moves, the points that they captured, the dead stones
// and an ownership map of one byte for each point, column by column. It has no setup stones, variations or
// comments.
//
// The turn data is for the server's estimates: the handicap in one byte, then a `BDMove` for each move.

#include "FixedText.h"

#include <array>
#include <bit>
#include <cstdint>

enum class BDState : std::uint8_t { Playing, Counting, WhiteWon, BlackWon, Draw, OtherEnding };
enum class BDWin : std::uint8_t { Score, Resignation, Time, EndingN };

#pragma pack(push, 1)

struct BDHeader {
    static constexpr std::array<char, 4> kMagic{'U', 'N', 'I', 'V'};

    std::array<char, 4> magic;
    std::int32_t headerSize;
    FixedUtf16<20> blackId;
    FixedUtf16<20> whiteId;
    FixedUtf16<20> blackNick;
    FixedUtf16<20> whiteNick;
    FixedUtf16<64> date; ///< Empty when the blob is a header and nothing else.
    std::uint16_t deadCount;
    std::uint16_t mapCount;
    std::int32_t extra1; ///< These two are carried along; nothing reads them.
    std::int32_t extra2;
    std::int32_t blackScore; ///< The winner's is the margin, in tenths of a point.
    std::int32_t whiteScore;
    std::int32_t moveCount;
    std::int32_t bodySize; ///< Of the moves and the captured points only.
    std::uint8_t kind;     ///< A `DaegukKind`.
    std::uint8_t handicap;
    BDState state;
    std::uint8_t hasDeadStones;
    std::int8_t blackRank;
    std::int8_t whiteRank;
    BDWin win;
    std::int8_t lines;
    std::uint32_t komiBits;

    float komi() const { return std::bit_cast<float>(std::uint32_t{komiBits}); }
    void setKomi(float komi) { komiBits = std::bit_cast<std::uint32_t>(komi); }
};
static_assert(sizeof(BDHeader) == 336);

/// Counts from 1.
struct BDPoint {
    std::uint8_t column;
    std::uint8_t row;

    static BDPoint at(int x, int y) { return {static_cast<std::uint8_t>(x + 1), static_cast<std::uint8_t>(y + 1)}; }
    int x() const { return column - 1; }
    int y() const { return row - 1; }

    bool operator==(const BDPoint&) const = default;
};
static_assert(sizeof(BDPoint) == 2);

/// A pass in the turn data; the blob has zeros there.
inline constexpr BDPoint kTurnDataPass{0xFF, 0xFF};

struct BDMove {
    std::uint8_t side; ///< The colour less one.
    BDPoint point;
    std::uint8_t captured;
};
static_assert(sizeof(BDMove) == 4);

struct BDDeadStone {
    std::uint8_t one;
    std::uint8_t side; ///< The colour less one.
    BDPoint point;
};
static_assert(sizeof(BDDeadStone) == 4);

#pragma pack(pop)

/// A longer blob is refused, and never written.
inline constexpr int kMaxBDDataSize = 155'231;
/// Moves after the 500th are left out.
inline constexpr int kMaxTurnDataSize = 1 + 500 * sizeof(BDMove);
