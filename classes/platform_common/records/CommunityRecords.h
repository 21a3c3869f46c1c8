#pragma once

// Friends, one-to-one chat and notes. The user records grow out of each other: each begins with the one before.

#include "platform_common/records/UserName.h"
#include "platform_common/records/UserRecords.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string_view>

enum class eCommunityBuddyType : int32_t { Friend = 1, Blocked = 2 };
enum class eCommunityConfigType : int32_t { ReceiveNotes = 0, ReceiveChat = 1 };
enum class eCommunityNoteType : int32_t { Normal = 0, System = 1, Administrator = 2, Permanent = 3 };
enum class eCommunityModifyNote : int32_t { Save = 0, Delete = 1 };
enum class eCommunityNoteEtcFlag : int32_t { Read = 1, Reported = 2 };

enum class eCommunityError : int32_t {
    NoService = 1,
    NothingSelected = 2,
    AlreadyListed = 4,
    ListFull = 5,
    CannotAdd = 6,
    PartnerAway = 9,
    ChatOver = 10,
    NoSuchChat = 11,
    ChatDeclined = 12,
    AlreadyChatting = 13,
    ChatSwitchedOff = 14,
    PartnerInGame = 15,
    CallRefused = 18,
    CalledAlready = 19,
    AdminOffDuty = 20, ///< These two come with the administrators' hours.
    AdminAway = 21,
    NoteFailed = 24,
    TooManyRecipients = 25,
    NoteRefused = 26,
    KeptNotesFull = 27,
};

constexpr bool IsBuddyError(eCommunityError error) {
    return error >= eCommunityError::AlreadyListed && error <= eCommunityError::CannotAdd;
}
constexpr bool IsChattingError(eCommunityError error) {
    return error >= eCommunityError::PartnerAway && error <= eCommunityError::PartnerInGame;
}
constexpr bool IsAdminError(eCommunityError error) {
    return error >= eCommunityError::CallRefused && error <= eCommunityError::AdminAway;
}
constexpr bool IsNoteError(eCommunityError error) {
    return error >= eCommunityError::NoteFailed && error <= eCommunityError::KeptNotesFull;
}

/// A chat has two places.
constexpr bool isChatUserIndex(int index) {
    return index == 0 || index == 1;
}

#pragma pack(push, 1)

struct COMMUNITY_USER_BASE_INFO {
    UserName id;
    FixedUtf16<16> userCode;
    UserName nickname;
    int32_t siteNo;
    int32_t communityValue;
};
static_assert(sizeof(COMMUNITY_USER_BASE_INFO) == 120);

struct COMMUNITY_GAME_SERVER_USER_INFO : COMMUNITY_USER_BASE_INFO {
    int32_t userNum;
    uint8_t memberLevel;

    static COMMUNITY_GAME_SERVER_USER_INFO from(const USERINFO_C& profile);
    /// To how many users one note may go.
    int noteRecipientLimit() const { return memberLevel == 0 ? 5 : 100; }
};
static_assert(sizeof(COMMUNITY_GAME_SERVER_USER_INFO) == 125);

struct COMMUNITY_USER_DETAIL_INFO : COMMUNITY_GAME_SERVER_USER_INFO {
    int32_t serverNum;
    int32_t serverCode;
};
static_assert(sizeof(COMMUNITY_USER_DETAIL_INFO) == 133);

/// A friend or a blocked user.
struct COMMUNITY_BUDDY_INFO : COMMUNITY_USER_DETAIL_INFO {
    static constexpr int32_t kOffline = 0;
    static constexpr int32_t kInChannel = 1;

    uint8_t group; ///< from 1
    uint8_t location;
    eCommunityBuddyType buddyType;
    uint8_t unread139[64];
    int32_t onlineState;
    uint8_t unread207[5];

    /// Which of `groupCount` channel groups to show as the friend's position, if any.
    std::optional<size_t> shownGroupIndex(size_t groupCount) const;
};
static_assert(sizeof(COMMUNITY_BUDDY_INFO) == 212);

/// A list entry as the client reports it back.
struct COMMUNITY_ADD_BUDDY_DATA {
    UserName id;
    FixedUtf16<20> userCode;
    UserName nickname;
    eCommunityBuddyType buddyType;

    static COMMUNITY_ADD_BUDDY_DATA from(const COMMUNITY_BUDDY_INFO& buddy);
};
static_assert(sizeof(COMMUNITY_ADD_BUDDY_DATA) == 124);

/// What a chat partner is shown of a player.
struct COMMUNITY_CHATTING_USER_ETC_DATA {
    ChatExtras extras;
    int32_t rank;
    int64_t money;

    static COMMUNITY_CHATTING_USER_ETC_DATA from(const USERINFO_C& profile);
};
static_assert(sizeof(COMMUNITY_CHATTING_USER_ETC_DATA) == 64);

struct COMMUNITY_CHATTING_START_USER_DATA {
    struct Participant {
        COMMUNITY_USER_DETAIL_INFO user;
        COMMUNITY_CHATTING_USER_ETC_DATA etc;
    };

    Participant participants[2];

    /// The other participant; null when the index is no place of a chat.
    const Participant* partnerOf(int ownIndex) const;
};
static_assert(sizeof(COMMUNITY_CHATTING_START_USER_DATA) == 394);

/// A participant in short.
struct COMMUNITY_CHATTING_USER_INFO {
    int32_t userNum;
    FixedUtf16<20> userCode;
    int32_t serverCode;
    int32_t serverNum;
};
static_assert(sizeof(COMMUNITY_CHATTING_USER_INFO) == 52);

/// One line of a chat.
struct COMMUNITY_CHATTING_DATA {
    int32_t chatRoomIndex;
    COMMUNITY_CHATTING_USER_INFO participants[2];
    int32_t senderIndex;
    FixedUtf16<41> text;
};
static_assert(sizeof(COMMUNITY_CHATTING_DATA) == 194);

#pragma pack(pop)

/// Fills the short form; an empty user code leaves the one that is there.
void ConvertCommunityUserInfo(COMMUNITY_CHATTING_USER_INFO& shortForm, const COMMUNITY_USER_DETAIL_INFO& user);
