#pragma once

// What the servers tell about users. Members named unread and their offset travel but mean nothing to the client.

#include "platform_common/MatchBoard.h"
#include "platform_common/records/SystemTime.h"
#include "platform_common/records/UserName.h"

#include <array>
#include <cstdint>

/// The sites that the client itself names; the partner portals have further numbers.
enum ENUM_SITENO : int32_t {
    SITENO_WEB = 1,
    SITENO_MOBILE = 20,
    SITENO_LOGIN_KIND_2 = 21,
    SITENO_GUEST = 22,
    SITENO_LOGIN_KIND_3 = 23,
};

/// The places in a room.
inline constexpr int kRoomUserCapacity = 520;

constexpr bool isRoomUserIndex(int index) {
    return index >= 0 && index < kRoomUserCapacity;
}

/// A part of the profile that a player hands to a chat partner unread.
using ChatExtras = std::array<uint8_t, 52>;

#pragma pack(push, 1)

struct QQ_VIP_INFO {
    uint8_t unread0[4];
};
static_assert(sizeof(QQ_VIP_INFO) == 4);

/// A user's standing in rating games, those on nine lines.
struct RatingGameInfo {
    int32_t unread0[4];
    int32_t wins;
    int32_t losses;
    int32_t unread24;
    int32_t energy; ///< the rating
    int32_t rank;
};
static_assert(sizeof(RatingGameInfo) == 36);

/// A user's place among the betting winners.
struct RatingGameRecordBase {
    int32_t period;
    int32_t rank;
    int32_t unread8[3];
};
static_assert(sizeof(RatingGameRecordBase) == 20);

/// The full profile.
struct USERINFO_C {
    uint16_t userNum;
    uint8_t unread2;
    uint8_t rank; ///< 0 to 109 have a text
    UserName id;  ///< with its site prefix
    UserName nickname;
    uint8_t rankFlag;
    uint8_t memberLevel; ///< not 0: a note may go to 100 users in place of 5
    uint8_t unread86[3];
    int32_t invitationValue; ///< handed on in invitations
    int32_t gameCounts[3];
    int32_t wins;
    int32_t losses;
    int32_t draws;
    ChatExtras chatExtras;
    int64_t money;
    uint8_t unread177[8];
    int16_t moneyGrade;
    uint8_t unread187[2];
    uint16_t premiumCode;
    uint8_t nicknameScript; ///< besides Latin letters: 0 Hangul, 1 Chinese, else any
    uint8_t unread192[2];
    uint8_t premiumType;
    uint8_t rankChangeState;
    uint8_t unread196[9];
    int32_t siteNo;
    RatingGameInfo rating;
    uint8_t unread245[104];
    FixedUtf16<20> userCode;
    uint8_t unread389[44];
    uint8_t recordCounts[2]; ///< wins and losses; a full byte may stand for more, as `gameCounts` says
    uint8_t unread435[20];
    int64_t premiumEndTime;
    int64_t premiumNoticeTime;
    int32_t recentWins;  ///< bit i: game i of the last twenty was won
    int32_t recentGames; ///< bit i: there is a game i
    uint8_t unread479[80];
    int32_t communityValue; ///< handed on to the community service
    uint8_t unread563[30];
    tagSYSTEMTIME chatBanStart;
    uint32_t chatBanSeconds; ///< 0: no ban, whatever the start
    uint8_t unread613[20];
};
static_assert(sizeof(USERINFO_C) == 633);

/// The sender of an invitation.
struct USERINFO_C_INVITE {
    uint16_t userNum;
    uint16_t rank;
    UserName id;
    UserName nickname;
    int32_t invitationValue;
    int32_t wins;
    int32_t losses;
    int64_t money;
    uint8_t unread104[4];
    int32_t energy;

    /// An invitation to a nine-line ranking match carries the wins and losses of rating games.
    static USERINFO_C_INVITE from(const USERINFO_C& sender, MatchBoard board);
};
static_assert(sizeof(USERINFO_C_INVITE) == 112);

struct USERKEYINFO {
    int32_t userNum;
    FixedUtf16<20> key; ///< the user code; the bet check puts the user id here

    static USERKEYINFO from(const USERINFO_C& user);
};
static_assert(sizeof(USERKEYINFO) == 44);

/// A row of the lobby's user list.
struct SMALLUSERINFO {
    static constexpr uint32_t kStateBusy = 1 << 6; ///< not to be invited or challenged

    uint16_t userNum;
    uint8_t unread2;
    uint8_t rank;
    UserName id;
    UserName nickname;
    uint32_t stateBits;
    uint32_t unread88;
    uint16_t unread92;
    uint8_t unread94;
    uint8_t refusesInvitations;
    uint8_t refusesNineLineInvitations;
    uint8_t nation; ///< 0 Korea, 1 China, 2 Japan, 3 Taiwan
    uint8_t unread98[3];
    QQ_VIP_INFO vip;
    uint32_t unread105;
    int64_t money;
    uint16_t premiumCode;
    uint8_t premiumType;
    uint8_t siteNo;
    uint32_t unread121[5];
    RatingGameInfo rating;
    RatingGameRecordBase ratingRecord;
    uint8_t unread197[8];

    /// Guests and empty records stay out of the list.
    bool isListable() const { return userNum != 0 && siteNo != SITENO_GUEST; }
};
static_assert(sizeof(SMALLUSERINFO) == 205);

/// A user in a room.
struct ROOMUSERINFO_C {
    uint16_t userNum;
    uint8_t unread2;
    uint8_t rank;
    UserName id;
    UserName nickname;
    uint8_t rankFlag;
    uint8_t unread85[2];
    uint8_t unread87[2];
    int32_t unread89[4];
    int32_t wins;
    int32_t losses;
    int32_t unread113;
    ChatExtras chatExtras;
    int64_t money;
    int64_t unread177;
    uint16_t unread185[2];
    uint16_t premiumCode;
    uint8_t unread191[3];
    uint8_t premiumType;
    uint8_t unread195[2];
    QQ_VIP_INFO vip;
    int32_t unread201[2];
    RatingGameInfo rating;
    RatingGameRecordBase ratingRecord;
    int32_t goldRankPeriod;
    int32_t goldRank;
    uint8_t unread273[8];
};
static_assert(sizeof(ROOMUSERINFO_C) == 281);

/// An entry of a page of a room's users.
struct RoomUserEntry {
    int32_t index;
    ROOMUSERINFO_C user;

    /// False for an entry that the room skips: an empty place, or an index that no room has.
    bool isUsable() const;
};
static_assert(sizeof(RoomUserEntry) == 285);

#pragma pack(pop)
