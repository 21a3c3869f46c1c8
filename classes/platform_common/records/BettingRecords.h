#pragma once

// The records of the packed betting messages.

#include "FixedText.h"
#include "platform_common/records/SystemTime.h"
#include "platform_common/records/UserName.h"

#include <cstdint>

enum class BetResult : uint8_t { Open, Won, Lost, Void };

/// A list of the own bets or lotto entries comes in pages of so many.
inline constexpr int kWagersPerPage = 30;
/// In one game. The text "bet_lotto_chance" says it, too.
inline constexpr int kMostLottoEntries = 10;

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

/// A bet in the player's records.
struct S_FINALBET_INFO {
    uint8_t unread0[4];
    tagSYSTEMTIME time;
    uint8_t unread20[124];
    UserName playerNickname[2];
    uint8_t colour; ///< bet on: 1 black, 2 white
    BetResult result;
    uint8_t detail[2];
    uint32_t itemFlags;
    int64_t stake;
    int64_t payout;
    int64_t bonus;
    int32_t rateHundredths;
    uint8_t unread260[12];
    uint8_t channel;
    uint8_t channelGroup;
    uint16_t roomNum;
};
static_assert(sizeof(S_FINALBET_INFO) == 276);

/// A bet on a game that is still running.
struct S_FINAL_ONGOING_BET_INFO {
    uint8_t unread0[16];
    FixedUtf16<115> name;
};
static_assert(sizeof(S_FINAL_ONGOING_BET_INFO) == 246);

/// A lotto entry in the player's records.
struct S_JOIN_LOTTO_INFO {
    uint8_t unread0[4];
    tagSYSTEMTIME time;
    FixedUtf16<62> name;
    UserName playerNickname[2];
    BetResult result;
    uint8_t unread225;
    uint8_t secondNumber;
    uint8_t unread227;
    uint8_t textChoice;
    uint32_t firstNumber;
    int64_t payout;
    uint8_t channel;
    uint8_t channelGroup;
    uint16_t roomNum;
};
static_assert(sizeof(S_JOIN_LOTTO_INFO) == 245);

/// A game that the player played for money.
struct S_FINALBATTLE_INFO {
    uint8_t unread0[4];
    tagSYSTEMTIME time;
    UserName playerId[2];
    UserName playerNickname[2];
    uint8_t unread180[2];
    uint8_t winner; ///< 1 the first player, 2 the second
    uint8_t unread183;
    int64_t stake;
    uint8_t unread192[4];
    int32_t boardLines;
};
static_assert(sizeof(S_FINALBATTLE_INFO) == 200);

#pragma pack(pop)
