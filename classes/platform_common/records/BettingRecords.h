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

/// What has been bet on one section of a game.
struct S_BET_BASIC_INFO_SUB {
    uint8_t unread0[8];
    int64_t blackMoney;
    int64_t whiteMoney;
    uint32_t blackMultiplier; ///< in hundredths
    uint32_t whiteMultiplier;
    uint8_t unread32[4];
    uint16_t blackCount; ///< of those who have bet
    uint16_t whiteCount;
    uint8_t unread40[4];
};
static_assert(sizeof(S_BET_BASIC_INFO_SUB) == 44);

/// The state of the betting on a game.
struct S_BET_BASIC_INFO {
    int64_t head; ///< there is a jackpot while this is positive
    S_BET_BASIC_INFO_SUB sections[4];
};
static_assert(sizeof(S_BET_BASIC_INFO) == 184);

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
