#pragma once

// The terms of a game that is offered.

#include "platform_common/records/UserName.h"

#include <cstdint>

enum eBDPlayType : uint8_t { kGradedGame, kFriendlyGame, kBettingGame, kDizozGame };

/// Which colour the sender of the terms takes.
enum ColourChoice : uint8_t { kColourOpen, kSenderBlack, kSenderWhite, kColourChoices };

#pragma pack(push, 1)

/// Mostly positions in the lists of the game settings.
struct BD_RULE {
    static constexpr uint8_t kNineLineRankingGame = 4;

    uint8_t colourChoice; ///< A ColourChoice.
    uint8_t stakeIndex;
    uint8_t betRangeIndex;
    uint8_t handicapIndex;
    uint8_t timeLimitIndex;
    uint8_t hasKomi;
    uint8_t byoyomiCountIndex;
    uint8_t byoyomiSecondsIndex;
    uint8_t gameKind; ///< An eBDPlayType, or kNineLineRankingGame
    uint8_t forbidsHints;
    uint8_t unread10;
    uint8_t forbidsEstimates;
    uint8_t boardLineIndex;
    uint8_t unread13[3];
};
static_assert(sizeof(BD_RULE) == 16);

/// A challenge inside a room.
struct BDPLAY {
    int32_t roomNum;
    int32_t challengerUserNum;
    UserName challengerId;
    UserName challengerNickname;
    UserName targetId;
    BD_RULE rule;
    uint8_t playTimeIndex;
};
static_assert(sizeof(BDPLAY) == 145);

#pragma pack(pop)
