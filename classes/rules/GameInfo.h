#pragma once

#include "FixedText.h"

#include <cstdint>

// What a record says about its game, as it goes in and as it comes out. Ranks are the numbers of Rank.h.

enum DaegukKind : int {
    DAEGUK_REGULAR = 0, ///< As is every number not named here.
    DAEGUK_FRIENDLY = 1,
    DAEGUK_BETTING = 2,
};

/// What a new record starts with.
struct tagSGFINIT_INFO {
    FixedUtf8<256> gameName{};
    FixedUtf8<80> blackNick{};
    FixedUtf8<80> whiteNick{};
    FixedUtf8<80> blackId{};
    FixedUtf8<80> whiteId{};
    std::int8_t blackRank = 0;
    std::int8_t whiteRank = 0;
    int lines = 0;
    int handicap = 0;
    float komi = 0;
    int mainTime = 0;
    int overtimeSecond = 0;         ///< In online games, the seconds of a period.
    std::uint8_t overtimeFirst = 0; ///< In online games, the number of periods.
    std::int64_t date = 0;          ///< Seconds since 1970; 0 for none.
};

struct tagTIME_INFO {
    int mainTime = 0;
    int overtimeSecond = 0;
    int overtimeFirst = 0;
};

/// For the screens. What the record does not say is left as it was.
struct tagGAME_INFO {
    char16_t blackId[20]{};
    char16_t whiteId[20]{};
    int blackRank = 0;
    int whiteRank = 0;
    int handicap = 0;
    float komi = 0;
    char16_t blackNick[20]{};
    char16_t whiteNick[20]{};
    char16_t blackRankText[20]{};
    char16_t whiteRankText[20]{};
    unsigned resultReason = 0; ///< A `ResultReason`.
    unsigned resultWinner = 0;
    unsigned resultScore = 0; ///< In tenths of a point.
    tagTIME_INFO time;
    char16_t date[64]{};
    char16_t gameName[256]{};
};
