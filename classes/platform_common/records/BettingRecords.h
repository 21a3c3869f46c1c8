#pragma once

// The records of the packed betting messages.

#include <cstdint>

#include "FixedText.h"

#pragma pack(push, 1)

/// A bet was settled.
struct BETTING_RESULT_INFO {
    FixedUtf16<26> bettingId;
    int64_t money; ///< the player's game money afterwards
    uint8_t unread60[209];
};
static_assert(sizeof(BETTING_RESULT_INFO) == 269);

/// New betting settings of a room; the members are those of ROOMINFO.
struct BETROOM_INFO {
    uint8_t unread0[4];
    uint16_t roomNum;
    uint8_t unread6[218];
    uint16_t bettingValue;
    uint8_t bettingOption;
    uint8_t unread227[2];
    uint8_t isFeatured;
    uint8_t isLiveMatch;
    uint8_t bettingSetting;
    uint8_t matchKind;
    uint8_t unread233[3];
};
static_assert(sizeof(BETROOM_INFO) == 236);

/// A stock bet was settled.
struct STOCKBET_RESULT_INFO {
    uint8_t unread0[124];
    uint16_t stockBetNum;
    uint8_t unread126[18];
    int64_t money; ///< the player's game money afterwards
    uint8_t unread152[172];
};
static_assert(sizeof(STOCKBET_RESULT_INFO) == 324);

#pragma pack(pop)
