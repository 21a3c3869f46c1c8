#pragma once

#include "platform_common/records/UserName.h"

#include <cstdint>

#pragma pack(push, 1)

/// A player's place in one month's gold ranking.
struct GoldRankRecord {
    uint8_t unread0[32];
    UserName user_id;
    int32_t season_key;
    int64_t money_off; ///< the gold gained in the season
    int32_t rank;
    int64_t start_money;
};
static_assert(sizeof(GoldRankRecord) == 96);

#pragma pack(pop)
