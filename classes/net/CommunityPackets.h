/*
 * Binds each community message id to the ordered list of its field types, mostly as plain aliases
 * of RawMessage, so that the template arguments are the whole definition of a message. Setting and
 * reading the fields therefore comes from RawMessage. The two structs add only a named getter and
 * a Set overload that turns an integer into bytes. The order and the types of the arguments belong
 * to the layout, so swapping two fields or changing an Opaque size makes a different message even
 * though the id stays the same. The aliases in cm name existing types and create no new ones.
 */
#pragma once

// The community service's packed messages. The client uses three of them. The others have given way to protobuf
// messages, mostly under the same id and with the same fields; the id alone does not tell the two forms apart.

#include "net/RawMessage.h"
#include "platform_common/MessageId.h"
#include "platform_common/records/CommunityRecords.h"

/// Adds a friend or blocks a user: Set(own record, the other's user id, list).
using PacketCMReqAddBuddy =
    RawMessage<MsgId::CM_REQ_ADD_BUDDY, COMMUNITY_GAME_SERVER_USER_INFO, VSTRING, eCommunityBuddyType>;

// Carries two records: the user record at index 0 and the COMMUNITY_BUDDY_INFO at index 1. It is a
// struct rather than an alias so that callers can ask for the second one by name; it adds no data
// member of its own, so the fields stay those of the base.
struct PacketCMAddBuddySuccess
    : RawMessage<MsgId::CM_ADD_BUDDY_SUCCESS, COMMUNITY_GAME_SERVER_USER_INFO, COMMUNITY_BUDDY_INFO> {
    // Indices count from zero in the order of the template arguments, so a field inserted ahead of
    // this one means raising the index here too. The result is a reference, so a caller that needs
    // the record after the message is gone has to copy it.
    const COMMUNITY_BUDDY_INFO& buddy() const { return field<1>(); }
};

/// Switches the receiving of notes or of chats.
struct PacketCMUpdateConfig
    : RawMessage<MsgId::CM_UPDATE_CONFIG, COMMUNITY_GAME_SERVER_USER_INFO, eCommunityConfigType, SizedBytes<>> {
    using RawMessage::Set;
    // Takes a plain number where the third field is a SizedBytes. The using-declaration above is
    // needed because a Set declared here hides every inherited one; without it the call in the
    // body would find just this overload, and callers could no longer pass ready-made bytes.
    bool Set(const COMMUNITY_GAME_SERVER_USER_INFO& user, eCommunityConfigType type, int32_t value) {
        // The third argument is built as SizedBytes<>, the exact field type, which steers the call
        // to the inherited Set instead of back into this one. `value` is this function's own copy
        // and outlives the call, so its bytes can be read until Set is done.
        return Set(user, type, SizedBytes<>{recordBytes(value)});
    }
};

/// Short names for the table below.
namespace cm {
using Sender = COMMUNITY_GAME_SERVER_USER_INFO;
using Detail = COMMUNITY_USER_DETAIL_INFO;
using Etc = COMMUNITY_CHATTING_USER_ETC_DATA;
using Recipients = std::vector<COMMUNITY_USER_BASE_INFO>;
using NoteIds = std::vector<int64_t>;
using Bytes = SizedBytes<>;
using NoteTitle = SizedBytes<32>;
using NoteText = SizedBytes<402>;
} // namespace cm

using COMMUNITY_GAME_SERVER_INFO = Opaque<368>;
using COMMUNITY_USER_INFO = Opaque<130>;
using COMMUNITY_BUDDY_UPDATE_INFO = Opaque<76>;
using COMMUNITY_CALL_ADMIN_INFO = Opaque<140>;
using COMMUNITY_CALL_ADMIN_INFO_PROCESS = Opaque<184>;
using COMMUNITY_RECV_NOTE_USER_INFO = Opaque<128>;

// Between the game server and the community server
using PacketCMCheckVersion = RawMessage<4800, int16_t, int16_t>;
using PacketCMGameServerLogin = RawMessage<4801, COMMUNITY_GAME_SERVER_INFO>;
using PacketCMAcceptServerLogin = RawMessage<4802, COMMUNITY_GAME_SERVER_INFO>;
using PacketCMSendGameSererAllUserInfo = RawMessage<4803, std::vector<COMMUNITY_USER_INFO>>;
using PacketCMUserModifyInfo = RawMessage<4804, int32_t, COMMUNITY_USER_INFO, cm::Bytes>;
using PacketCMRefuseServerLogin = RawMessage<4805, int32_t, cm::Bytes>;

// Friends
using PacketCMReqClientCommunityInfo = RawMessage<4806, int32_t, VSTRING>;
using PacketCMResClientCommunityInfo =
    RawMessage<4807, cm::Sender, int32_t, std::vector<COMMUNITY_ADD_BUDDY_DATA>, int32_t, int32_t, int32_t>;
using PacketCMReqFriendListToGameServer = RawMessage<4808, cm::Sender, int32_t>;
using PacketCMReqFriendListToCommunityServer = RawMessage<4809, cm::Detail, int32_t>;
using PacketCMResFriendList = RawMessage<4810, cm::Sender, int32_t, std::vector<COMMUNITY_BUDDY_INFO>>;
using PacketCMReqRemoveBuddy = RawMessage<4813, cm::Sender, VSTRING>;
using PacketCMRemoveBuddySuccess = RawMessage<4814, cm::Sender, VSTRING>;
using PacketCMReqUpdateBuddyInfo = RawMessage<4815, cm::Sender, COMMUNITY_BUDDY_UPDATE_INFO>;
using PacketCMUpdateBuddyInfoSuccess = RawMessage<4816, cm::Sender, COMMUNITY_BUDDY_UPDATE_INFO>;
using PacketCMUserInfo = RawMessage<20001, int32_t, int32_t, COMMUNITY_BUDDY_INFO>;
using PacketCMUserInfoResult = RawMessage<20002, int32_t, int32_t, USERINFO_C, int32_t>;

// Errors
using PacketCMErrorToClient = RawMessage<4817, int32_t, VSTRING, int32_t, cm::Bytes>;
using PacketCMErrorToCommunityServer = RawMessage<4818, int32_t, VSTRING, int32_t, int32_t, int32_t, cm::Bytes>;

// One-to-one chat
using PacketCMReqChattingToGameServer = RawMessage<4819, cm::Sender, cm::Etc, cm::Detail>;
using PacketCMReqChattingToCommunityServer = RawMessage<4820, cm::Detail, cm::Etc, cm::Detail>;
using PacketCMReqChattingToTarget = RawMessage<4821, cm::Detail, cm::Etc, cm::Detail>;
using PacketCMResChattingYes = RawMessage<4822, cm::Detail, cm::Etc, cm::Detail, cm::Etc>;
using PacketCMStartChatting = RawMessage<4823, int32_t, COMMUNITY_CHATTING_START_USER_DATA, int32_t>;
using PacketCMSendChattingToCommunityServer = RawMessage<4824, COMMUNITY_CHATTING_DATA>;
using PacketCMSendChattingToClient = RawMessage<4825, int32_t, COMMUNITY_CHATTING_DATA>;
using PacketCMEndChattingToCommunityServer =
    RawMessage<4826, int32_t, int32_t, COMMUNITY_CHATTING_USER_INFO, COMMUNITY_CHATTING_USER_INFO>;
using PacketCMEndChattingToClient = RawMessage<4827, int32_t, int32_t, COMMUNITY_CHATTING_USER_INFO, int32_t>;

// Calling an administrator
using PacketCMCallAdminToGameServer = RawMessage<4828, cm::Sender, int32_t, int32_t>;
using PacketCMCallAdminToCommunityServer = RawMessage<4829, cm::Sender, COMMUNITY_CALL_ADMIN_INFO, VSTRING>;
using PacketCMCallAdminSuccess = RawMessage<4830, int32_t, VSTRING, VSTRING>;
using PacketCMUpdateAdminWorkFlag = RawMessage<4831, cm::Sender, int32_t>;
using PacketCMUpdateCallAdminInfo = RawMessage<4832, COMMUNITY_CALL_ADMIN_INFO_PROCESS>;
using PacketCMReqCallAdminInfoList = RawMessage<4833, cm::Sender>;
using PacketCMResCallAdminInfoList = RawMessage<4834, cm::Sender, std::vector<COMMUNITY_CALL_ADMIN_INFO_PROCESS>>;

// Notes
using PacketCMSendNote = RawMessage<4835, cm::Sender, cm::Recipients, cm::NoteTitle, cm::NoteText>;
using PacketCMSendNoteBundle =
    RawMessage<4836, cm::Sender, eCommunityNoteType, std::vector<COMMUNITY_RECV_NOTE_USER_INFO>, int64_t, cm::Bytes,
               cm::Bytes>;
using PacketCMSendNoteToClient = RawMessage<4837, cm::Bytes>;
using PacketCMSendNoteSuccess = RawMessage<4838, int32_t, VSTRING>;
using PacketCMNoteFindUser = RawMessage<4839, cm::Sender, cm::Recipients>;
using PacketCMReqNoteList = RawMessage<4840, cm::Sender>;
using PacketCMResNoteList = RawMessage<4841, cm::Sender, cm::Bytes>;
using PacketCMReqModifyNote = RawMessage<4842, eCommunityModifyNote, cm::Sender, eCommunityNoteType, cm::NoteIds>;
using PacketCMResModifyNote = RawMessage<4843, eCommunityModifyNote, cm::Sender, eCommunityNoteType, cm::NoteIds>;
using PacketCMUpdateNoteEtcFlag = RawMessage<4844, int32_t, VSTRING, int64_t, eCommunityNoteEtcFlag>;
