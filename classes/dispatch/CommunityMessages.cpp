// Friends, one-to-one chat and notes. The game server relays these to and from the community service.

#include "CommProtoMSG.pb.h"
#include "community/CommunityManager.h"
#include "community/CommunityPopup.h"
#include "community/chat/CommunityChatPopup.h"
#include "dispatch/Messages.h"
#include "dispatch/Notifications.h"
#include "dispatch/PacketProcessManager.h"
#include "dispatch/Registrations.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "net/CommunityPackets.h"
#include "net/NetworkManager.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"

namespace {

// Fills the sender field of the friend, chat, note and admin requests below. The record is built
// anew on each call, so a request carries what CommunityManager holds at the moment of sending.
std::string ownCommunityRecord() {
    return recordBytes(CommunityManager::MakeCommunityMyUserInfo());
}

// Both sides of a chat send these bytes about themselves: the one who asks in
// SP_CM_REQ_CHATTING_TO_GAME_SERVER, the one who agrees in SP_CM_RES_CHATTING_YES.
std::string ownChatExtras() {
    return recordBytes(COMMUNITY_CHATTING_USER_ETC_DATA::from(GetPlayerMgr()->GetUserInfo()));
}

// The callers hand their data to CommunityMgr first and refresh second, so a closed popup loses
// nothing: the data is with the manager either way and only the redrawing is skipped.
void refreshCommunityTab(int tab) {
    if (CommunityPopup::s_instance)
        CommunityPopup::s_instance->RefreshTap(tab);
}

void PP_CM_REQ_CLIENT_COMMUNITY_INFO(const ProtoMSG::REQ_CM_CLIENT_COMMUNITY_INFO&) {
    CommunityMgr()->CallBack_MyCommunityInfo();
}

void PP_CM_RES_FRIEND_LIST(const ProtoMSG::RES_CM_FRIEND_LIST& list) {
    CommunityMgr()->CallBack_RecvBuddyList(
        readRecords<COMMUNITY_BUDDY_INFO>(list.buddy_array(), list.buddy_count()));
    refreshCommunityTab(CommunityPopup::kFriendTab);
}

void PP_CM_ADD_BUDDY_SUCCESS(const PacketCMAddBuddySuccess& answer) {
    CommunityMgr()->CallBack_AddBuddyResult(answer.buddy());
    MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("IDS_ZURIV_LOBBYINFO_67"), 1);
}

void PP_CM_REMOVE_BUDDY_SUCCESS(const ProtoMSG::RES_CM_REMOVE_BUDDY& answer) {
    // The code is the only thing that tells which friend went. Without one there is nobody to take
    // off the list, and the player must not be told of a removal, so the handler stops before all
    // three steps.
    const std::u16string userCode = readText(answer.buddy_unique());
    if (userCode.empty())
        return;
    CommunityMgr()->CallBack_RemoveBuddyResult(userCode);
    refreshCommunityTab(CommunityPopup::kFriendTab);
    GameSystem()->Tell(tableText("IDS_ZURIV_LOBBYINFO_68"));
}

void PP_CM_RES_NOTE_LIST(const ProtoMSG::RES_CM_NOTE_LIST& list) {
    CommunityMgr()->CallBack_RecvNoteList(list.note_stream_data());
    refreshCommunityTab(CommunityPopup::kNoteTab);
}

void PP_CM_RES_MODIFY_NOTE(const ProtoMSG::RES_CM_NOTE_MODIFY& answer) {
    // The braces turn the number into the enum but do not check that it is one of the named
    // values, so an unknown change still reaches the manager as an unnamed value.
    CommunityMgr()->CallBack_ModifyNoteResult(
        eCommunityModifyNote{answer.modify_type()},
        readRecords<int64_t>(answer.note_unique_no_array(), answer.note_count()));
    refreshCommunityTab(CommunityPopup::kNoteTab);
}

void PP_CM_SEND_NOTE_SUCCESS(const ProtoMSG::RES_CM_SEND_NOTE&) {
    GameSystem()->Tell(tableText("IDS_SEND_NOTE_SUCCESS"));
}

void PP_CM_SEND_NOTE_TO_CLIENT(const ProtoMSG::MSG_CM_SEND_NOTE_TO_CLIENT& note) {
    CommunityMgr()->CallBack_RecvNoteData(note.note_stream_data());
    refreshCommunityTab(CommunityPopup::kNoteTab);
    // With the popup open the refresh above already deals with the new note. Only when it is
    // closed is the change announced through a notification.
    if (!CommunityPopup::s_instance)
        postNotification(Notification::kMarksChanged);
}

void PP_CM_REQ_CHATTING_TO_TARGET(const ProtoMSG::REQ_CM_CHATTING_TO_TARGET& request) {
    const auto requester = readRecord<COMMUNITY_USER_DETAIL_INFO>(request.req_user_info());
    const auto etc = readRecord<COMMUNITY_CHATTING_USER_ETC_DATA>(request.req_user_etc_data());
    const auto target = readRecord<COMMUNITY_USER_DETAIL_INFO>(request.target_user_info());
    // Agreeing to a chat sends all three records back in SP_CM_RES_CHATTING_YES, so each must be
    // readable. If one field is too short, the request is dropped here and the player is not
    // asked.
    if (requester && etc && target)
        CommunityMgr()->ProcessAllowChat(*requester, *etc, *target);
}

void PP_CM_START_CHATTING(const ProtoMSG::MSG_CM_CHATTING_START& start) {
    CommunityMgr()->ProcessStartChatting(start.chatting_room_index(), start.room_user_index(),
                                         start.room_user_array());
}

void PP_CM_SEND_CHATTING_TO_CLIENT(const ProtoMSG::MSG_CM_CHATTING_SEND& message) {
    const auto line = readRecord<COMMUNITY_CHATTING_DATA>(message.chatting_data());
    // The sender's index comes out of the message and picks an entry of participants further down.
    // It has to pass isChatUserIndex first, or that lookup could read outside the array.
    if (!line || !isChatUserIndex(line->senderIndex))
        return;
    // Returning the void call ends the handler here, so the error below goes out only when no chat
    // popup exists.
    if (CommunityChatPopup::s_instance)
        return CommunityChatPopup::s_instance->AddChatData(*line);
    // The writer is told that nobody reads it.
    const COMMUNITY_CHATTING_USER_INFO& writer = line->participants[line->senderIndex];
    // The order of the parts is fixed: room index, sender's index, then the participants. The
    // unary plus passes a promoted copy of each number, at least as wide as an int, instead of the
    // field itself, so the width written follows the promoted type.
    const std::string missed =
        recordBytes(+line->chatRoomIndex) + recordBytes(+line->senderIndex) + recordBytes(line->participants);
    // The error is addressed with the writer's own entry among the participants. That entry holds
    // the user and server numbers needed to reach the writer, so nothing has to be looked up here.
    GetPacketProcessMan()->SP_CM_ERROR_TO_COMMUNITY_SERVER(writer.userNum, writer.userCode.utf16(),
                                                           writer.serverNum, writer.serverCode,
                                                           eCommunityError::PartnerAway, missed);
}

void PP_CM_PREMIUM_CALL_ADMIN_SUCCESS(const ProtoMSG::RES_CM_CALL_ADMIN_SUCCESS& answer) {
    CommunityMgr()->RecvPremiumCallAdminSuccess(answer.room_num(), readText(answer.req_user_id()),
                                                readText(answer.target_user_id()));
}

/// A time counts once it reaches as far as its minute.
std::optional<tagSYSTEMTIME> readHourAndMinute(std::string field) {
    // The string is a copy, so it can be resized freely. Growing fills up with zero bytes, which
    // makes missing seconds read as 0. If the fields before second took 12 bytes of 16, a field of
    // 12 would grow to 16 and be read, while one of 11 would stay as it is and give no time.
    if (field.size() >= offsetof(tagSYSTEMTIME, second))
        field.resize(sizeof(tagSYSTEMTIME));
    return readRecord<tagSYSTEMTIME>(field);
}

// The error message is read without a count of its own for the users in etc_data, so this number
// is passed where the list handlers pass the count from their message.
constexpr int kMostNamed = 100;

void PP_CM_ERROR_TO_CLIENT(const ProtoMSG::MSG_CM_ERROR_TO_CLIENT& error) {
    // An error may be the answer that a waiting popup stands for. It is taken down before the
    // branches, so that both ways out of this handler leave the screen free.
    GameSystem()->RemovePopup(kTagWaiting);
    const auto users = readRecords<COMMUNITY_USER_BASE_INFO>(error.etc_data(), kMostNamed);
    // The special text needs names. A refusal that names nobody falls through to the general path,
    // so the player still hears of the error.
    if (eCommunityError{error.error()} == eCommunityError::NoteRefused && !users.empty())
        return CommunityManager::TellWhoRefusesNote(users);
    const auto start = readHourAndMinute(error.time_start());
    const auto end = readHourAndMinute(error.time_end());
    // The pointers lead into the two local optionals and are valid only during this call; the
    // receiver must copy a time that it wants to keep. Null stands for a time that was absent or
    // too short.
    CommunityMgr()->RecvErrorFromServer(eCommunityError{error.error()}, start ? &*start : nullptr,
                                        end ? &*end : nullptr);
}

} // namespace

void PacketProcessManager::AddCommunityHandlers() {
    on(PP_CM_REQ_CLIENT_COMMUNITY_INFO);
    on(PP_CM_RES_FRIEND_LIST);
    // This entry bypasses on() and spells out its parts: the id, the reading of the whole body and
    // the wrapper endingTheWait. A change made to on() does not reach it by itself.
    AddPPFunc(MsgId::CM_ADD_BUDDY_SUCCESS, this,
              endingTheWait(reading<PacketCMAddBuddySuccess>(Body::Whole, PP_CM_ADD_BUDDY_SUCCESS)));
    on(PP_CM_REMOVE_BUDDY_SUCCESS);
    on(PP_CM_RES_NOTE_LIST);
    on(PP_CM_RES_MODIFY_NOTE);
    on(PP_CM_SEND_NOTE_SUCCESS);
    on(PP_CM_SEND_NOTE_TO_CLIENT);
    on(PP_CM_REQ_CHATTING_TO_TARGET);
    on(PP_CM_START_CHATTING);
    on(PP_CM_SEND_CHATTING_TO_CLIENT);
    on(PP_CM_PREMIUM_CALL_ADMIN_SUCCESS);
    on(PP_CM_ERROR_TO_CLIENT);
}

void PacketProcessManager::SP_CM_RES_CLIENT_COMMUNITY_INFO(const COMMUNITY_GAME_SERVER_USER_INFO& user,
                                                           bool buddiesLoaded,
                                                           const std::vector<COMMUNITY_ADD_BUDDY_DATA>& buddies,
                                                           bool notesLoaded, bool allowsNotes, bool allowsChat) {
    // The loaded flags travel apart from the data, so that an empty list with buddiesLoaded set
    // can be told from a list that has not been loaded yet. Count and bytes come from the same
    // vector and therefore agree.
    ProtoMSG::RES_CM_CLIENT_COMMUNITY_INFO answer;
    answer.set_user_info(recordBytes(user));
    answer.set_is_buddy_loaded(buddiesLoaded);
    answer.set_buddy_data_count(std::ssize(buddies));
    answer.set_buddy_data_array(recordBytes(buddies));
    answer.set_is_note_loaded(notesLoaded);
    answer.set_is_allow_recv_note(allowsNotes);
    answer.set_is_allow_chat(allowsChat);
    sendToGameServer(answer);
}

void PacketProcessManager::SP_CM_UPDATE_CONFIG(const COMMUNITY_GAME_SERVER_USER_INFO& user,
                                               eCommunityConfigType type, int value) {
    // Set reports whether the packet could be filled. When it returns false nothing is sent, and
    // the caller is not told, as the method returns void.
    if (PacketCMUpdateConfig request; request.Set(user, type, value))
        GetNetworkMgr()->SendPacketToGameServer(&request);
}

void PacketProcessManager::SP_CM_ERROR_TO_COMMUNITY_SERVER(int userNum, Utf16View userCode, int serverNum,
                                                           int serverCode, eCommunityError error,
                                                           std::string_view extraBytes) {
    ProtoMSG::MSG_CM_ERROR_TO_COMMUNITYSERVER message;
    message.set_user_num(userNum);
    message.set_unique_value(textBytes(userCode));
    message.set_server_num(serverNum);
    message.set_server_code(serverCode);
    message.set_error(static_cast<int>(error));
    // Size and bytes go together: both are set or both stay unset. The bytes are copied into the
    // message, so the view that the caller passes need not outlive the call.
    if (!extraBytes.empty()) {
        message.set_etc_data_size(std::ssize(extraBytes));
        message.set_etc_data(std::string(extraBytes));
    }
    sendToGameServer(message);
}

void PacketProcessManager::SP_CM_REQ_FRIEND_LIST_TO_GAME_SERVER(int receiveError) {
    ProtoMSG::REQ_CM_FRIEND_LIST_TO_GAMESERVER request;
    request.set_req_user_info(ownCommunityRecord());
    request.set_recv_error(receiveError);
    sendToGameServer(request);
}

// The friend is named by code alone. PP_CM_REMOVE_BUDDY_SUCCESS reads such a code back from the
// answer, and the list changes only then, not when the request is sent.
void PacketProcessManager::SP_CM_REQ_REMOVE_BUDDY(Utf16View buddyCode) {
    ProtoMSG::REQ_CM_REMOVE_BUDDY request;
    request.set_req_user_info(ownCommunityRecord());
    request.set_buddy_unique(textBytes(buddyCode));
    sendToGameServer(request);
}

void PacketProcessManager::SP_CM_REQ_CHATTING_TO_GAME_SERVER(const COMMUNITY_USER_DETAIL_INFO& target) {
    ProtoMSG::REQ_CM_CHATTING_TO_GAMESERVER request;
    // The three fields match those that PP_CM_REQ_CHATTING_TO_TARGET reads on the side that is
    // asked. That handler needs all of them, so none may be left out here.
    request.set_req_user_info(ownCommunityRecord());
    request.set_req_user_etc_data(ownChatExtras());
    request.set_target_user_info(recordBytes(target));
    sendToGameServer(request);
}

void PacketProcessManager::SP_CM_RES_CHATTING_YES(const COMMUNITY_USER_DETAIL_INFO& requester,
                                                  const COMMUNITY_CHATTING_USER_ETC_DATA& requesterEtc,
                                                  const COMMUNITY_USER_DETAIL_INFO& target) {
    ProtoMSG::RES_CM_CHATTING_YES answer;
    // The first three records are those that arrived with the request and go back as the caller
    // passes them. Only the target's extras are made here, because the player who agrees is the
    // target.
    answer.set_req_user_info(recordBytes(requester));
    answer.set_req_user_etc_data(recordBytes(requesterEtc));
    answer.set_target_user_info(recordBytes(target));
    answer.set_target_user_etc_data(ownChatExtras());
    sendToGameServer(answer);
}

// The line travels as one whole COMMUNITY_CHATTING_DATA, the record that
// PP_CM_SEND_CHATTING_TO_CLIENT reads. It must therefore already hold the room index, the sender's
// index and the participants.
void PacketProcessManager::SP_CM_SEND_CHATTING_TO_COMMUNITY_SERVER(const COMMUNITY_CHATTING_DATA& line) {
    ProtoMSG::REQ_CM_CHATTING_SEND request;
    request.set_chatting_data(recordBytes(line));
    sendToGameServer(request);
}

// The participants are taken as a reference to an array of exactly two, which keeps the length in
// the type. As a plain pointer, recordBytes could no longer see that there are two entries.
void PacketProcessManager::SP_CM_END_CHATTING_TO_COMMUNITY_SERVER(
    int chatRoomIndex, int roomUserIndex, const COMMUNITY_CHATTING_USER_INFO (&participants)[2]) {
    ProtoMSG::REQ_CM_CHATTING_END request;
    request.set_chatting_room_index(chatRoomIndex);
    request.set_room_user_index(roomUserIndex);
    request.set_room_user_info_array(recordBytes(participants));
    sendToGameServer(request);
}

void PacketProcessManager::SP_CM_REQ_PREMIUM_CALL_ADMIN_TO_GAMESERVER(int roomNum, int flag) {
    ProtoMSG::REQ_CM_CALL_ADMIN_TO_GAMESERVER request;
    request.set_req_user_info(ownCommunityRecord());
    request.set_room_num(roomNum);
    request.set_flag(flag);
    sendToGameServer(request);
}

void PacketProcessManager::SP_CM_NOTE_FIND_USER(const std::vector<COMMUNITY_USER_BASE_INFO>& users) {
    // A search for nobody is not worth a message, so an empty list ends here and no answer will
    // follow.
    if (users.empty())
        return;
    ProtoMSG::MSG_CM_NOTE_FIND_USER request;
    request.set_send_user(ownCommunityRecord());
    request.set_find_user_count(std::ssize(users));
    request.set_find_user_array(recordBytes(users));
    // The template argument names the message type that the single sending is tied to. Here it is
    // the request's own type; SP_CM_SEND_NOTE names its answer RES_CM_SEND_NOTE instead.
    sendOnceToGameServer<ProtoMSG::MSG_CM_NOTE_FIND_USER>(request);
}

void PacketProcessManager::SP_CM_SEND_NOTE(const std::vector<COMMUNITY_USER_BASE_INFO>& recipients, Utf16View title,
                                           Utf16View text) {
    ProtoMSG::REQ_CM_SEND_NOTE request;
    request.set_send_user(ownCommunityRecord());
    request.set_recv_user_count(std::ssize(recipients));
    request.set_recv_user_array(recordBytes(recipients));
    request.set_title_data(textBytes(title));
    // The size is read from the field just filled, so it counts encoded bytes, not characters. The
    // data must be set first: the other way round the size would be that of a still empty field,
    // 0. The note's text follows the same order.
    request.set_title_size(std::ssize(request.title_data()));
    request.set_note_data(textBytes(text));
    request.set_note_size(std::ssize(request.note_data()));
    sendOnceToGameServer<ProtoMSG::RES_CM_SEND_NOTE>(request);
}

void PacketProcessManager::SP_CM_REQ_NOTE_LIST() {
    ProtoMSG::REQ_CM_NOTE_LIST request;
    request.set_req_user(ownCommunityRecord());
    sendToGameServer(request);
}

void PacketProcessManager::SP_CM_REQ_MODIFY_NOTE(eCommunityModifyNote change, eCommunityNoteType box,
                                                 const std::vector<int64_t>& noteIds) {
    ProtoMSG::REQ_CM_NOTE_MODIFY request;
    request.set_modify_type(static_cast<int>(change));
    request.set_req_user(ownCommunityRecord());
    request.set_note_type(static_cast<int>(box));
    // The count is in notes, not bytes: three ids give a count of 3 beside 24 bytes of 64-bit
    // numbers. PP_CM_RES_MODIFY_NOTE reads the answer's ids by the same pairing.
    request.set_note_count(std::ssize(noteIds));
    request.set_note_unique_no_array(recordBytes(noteIds));
    sendToGameServer(request);
}

void PacketProcessManager::SP_CM_UPDATE_NOTE_ETC_FLAG(int64_t noteId, eCommunityNoteEtcFlag flag) {
    // This request names the player by number and code only, where the other note requests send
    // the whole community record.
    const USERINFO_C& own = GetPlayerMgr()->GetUserInfo();
    ProtoMSG::REQ_CM_UPDATE_NOTE_ETC_FLAG request;
    request.set_user_num(own.userNum);
    request.set_user_unique(textBytes(own.userCode.utf16()));
    request.set_note_unique(noteId);
    request.set_etc_flag(static_cast<int>(flag));
    sendToGameServer(request);
}
