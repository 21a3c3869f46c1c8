#pragma once

// Rooms and channels. Members named unread and their offset travel but mean nothing to the client.

#include "platform_common/records/UserName.h"

#include <cstdint>

struct BETROOM_INFO;

enum class RoomState : uint8_t { Waiting = 0, Playing = 1, Ended = 2 };

#pragma pack(push, 1)

/// The room that is entered or opened.
struct ROOMINFO {
    uint16_t roomNum;
    uint8_t unread2[2];
    UserName ownerId;
    uint8_t unread44[40];
    UserName ownerNickname;
    uint8_t unread124[40];
    uint8_t gameKind;
    uint16_t userCount;
    uint8_t unread167[6];
    RoomState state;
    uint8_t unread174[15];
    int32_t is8DanBetting;
    uint8_t bettingRoom;
    uint8_t bettingSetting;
    uint8_t isLiveMatch;
    uint8_t isFeatured;
    uint8_t hasBets;
    uint8_t bettingOption;
    uint8_t unread199;
    uint8_t matchKind;
    int32_t stake;
    uint8_t unread205[138];
    uint16_t bettingValue;
    uint8_t unread345;
    uint8_t allowsUndo;
    uint8_t forbidsEstimates; ///< to the players; those who watch may still ask
    uint8_t unread348[41];
    uint8_t komiIndex; ///< these two point into the tables of GameTerms.h
    uint8_t boardLineIndex;
    uint8_t unread391;

    /// Takes over the betting settings, unless they are another room's.
    bool applyBetting(const BETROOM_INFO& betting);
};
static_assert(sizeof(ROOMINFO) == 392);

/// A row of the lobby's room list.
struct ROOM_MOD_INFO {
    /// Nation codes from this one up have no flag.
    static constexpr int kNationCount = 22;

    uint16_t roomNum; ///< 0 marks an empty record
    uint16_t unread2;
    UserName playerId[2];
    UserName playerNickname[2];
    uint8_t gameKind;
    uint16_t userCount;
    uint16_t unread167[2];
    uint8_t unread171[2];
    RoomState state;
    uint8_t unread174;
    uint8_t playerRank[2];
    uint32_t unread177[2];
    uint8_t nation[2];
    uint8_t unread187[2];
    int32_t is8DanBetting;
    uint8_t bettingRoom;
    uint8_t unread194;
    uint8_t isLiveMatch;
    uint8_t isFeatured; ///< listed right after the live matches
    uint8_t unread197[3];
    uint8_t matchKind;
    uint32_t unread201;
    uint64_t unread205;
    FixedUtf16<48> title;
    uint32_t unread309[2];
    uint32_t unread317[2];
    uint32_t unread325[2];
};
static_assert(sizeof(ROOM_MOD_INFO) == 333);

/// A group of channels; group n is element n - 1 of the list.
struct GROUPINFO {
    uint8_t unread0[4];
    FixedUtf16<48> name;
};
static_assert(sizeof(GROUPINFO) == 100);

struct CHANNELINFO {
    int16_t group; ///< 1 low, 2 middle, 3 high grade; 4, the China grade, is not shown
    int16_t channel;
    int16_t userCount;
    uint8_t unread6[6];
};
static_assert(sizeof(CHANNELINFO) == 12);

#pragma pack(pop)
