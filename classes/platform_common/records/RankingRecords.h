#pragma once

// The entries of the monthly rankings; that of the gold ranking is in GoldRankRecord.h.

#include "platform_common/records/UserName.h"

#include <cstdint>

#pragma pack(push, 1)

/// A player's month of rating games, those on nine lines.
struct UserRatingGameInfo {
    uint8_t unread0[32];
    UserName user_id;
    int32_t win_count;
    int32_t lose_count;
    int32_t unread80;
    int32_t rating;
    int32_t rank;
};
static_assert(sizeof(UserRatingGameInfo) == 92);

/// A player's month of bets.
struct BettingWinnerRank {
    uint8_t unread0[32];
    int32_t rank;
    int32_t win_count;    ///< the longest streak of won bets
    int32_t second_count; ///< the running one
    uint8_t unread44[4];
    int64_t money;
    UserName user_id;
    uint8_t is_reward; ///< 1 while the reward can be collected
    uint8_t unread97;
    int32_t protect_count; ///< how often a broken streak was restored
};
static_assert(sizeof(BettingWinnerRank) == 102);

#pragma pack(pop)
