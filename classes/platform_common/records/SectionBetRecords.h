#pragma once

// A section bet, which is on one round of a game: on its way to the server, and the server's answers. Sections
// count from 0, and a colour is 1 for black and 2 for white. Members named unread and their offset travel but mean
// nothing to the client.

#include "platform_common/records/UserName.h"

#include <cstdint>

/// What became of a bet.
enum class BetAnswer : uint8_t {
    NoBetsHere = 1,    ///< the game takes none, or is over
    SectionClosed = 2, ///< another section has begun
    TooPoor = 3,
    BetsUsedUp = 4,
    OtherSideTaken = 5, ///< the player has backed the other colour in this section
    BadBet = 6,         ///< no colour, or no stake
    ItemNotHeld = 7,
    ItemsClash = 8, ///< two of a kind, or a flag that is no item's
    NotTaken = 9,
    SideClosed = 10, ///< in this section; the client has no text for it, so the server tells why
    NotAllowed = 11,
    NotAllowedToo = 12,
    Accepted = 14,
    AcceptedToo = 15,
    OverLimit = 21,
    PlayersOnly = 22,
    NoItemsHere = 23,
};

/// Who asks whether the player may bet, and the answer that means no.
enum BetQuestion : int { kAskedByBetPopup = 0, kAskedByOverview = 1 };
inline constexpr int kMayNotBet = 255;

#pragma pack(push, 1)

struct S_MY_BET_INFO {
    uint16_t roomNum;
    uint16_t userNum;
    uint8_t colour;
    uint8_t section;
    uint8_t unread6[2];
    int64_t stake;
    int32_t itemFlags;
};
static_assert(sizeof(S_MY_BET_INFO) == 20);

/// The answer to a bet, whether it was taken or not.
struct BETTING_ERROR_INFO {
    uint16_t roomNum;
    BetAnswer answer;
    uint8_t colour;
    uint8_t unread4[4];
    int64_t stake;
    int64_t money; ///< the player's game money afterwards
    uint8_t unread24[8];
    uint8_t section;
    uint8_t unread33[3];
    int64_t limitLeft;
    int64_t limit;
};
static_assert(sizeof(BETTING_ERROR_INFO) == 52);

/// How many bets the player has made on a game.
struct BETCOUNT_INFO {
    uint16_t roomNum;
    uint16_t unread2;
    uint16_t section; ///< the one that is running
    uint16_t state;
    uint16_t counts[4];
};
static_assert(sizeof(BETCOUNT_INFO) == 16);

/// One bet of one user.
struct S_USERBET_LIST {
    uint8_t unread0[4];
    UserName userId;
    uint8_t unread44[88];
    int32_t itemFlags;
    int64_t stake;
    uint8_t colour;
    uint8_t unread145[2];
    uint8_t section;
};
static_assert(sizeof(S_USERBET_LIST) == 148);

/// How the two players have done so far.
struct BET_POWER_INFO {
    struct Player {
        uint16_t wins;
        uint16_t losses;
        uint8_t unread4[26];
    };

    Player black;
    Player white;
};
static_assert(sizeof(BET_POWER_INFO) == 60);

/// Somebody has won a game's lotto.
struct BETTING_LOTTO_INFO {
    uint8_t unread0[40];
    UserName winnerId;
    FixedUtf16<20> winnerCode;
    uint8_t unread120[44];
    int64_t money; ///< the winner's game money afterwards
    uint8_t unread172[8];
    uint16_t channelGroup;
    uint16_t channel;
    UserName playerId[2];
    uint8_t unread264[106];
};
static_assert(sizeof(BETTING_LOTTO_INFO) == 370);

#pragma pack(pop)
