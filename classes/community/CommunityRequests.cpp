/*
 * Handles what passes between the player and others live: asking for a chat, being asked, starting
 * one, and calling an administrator, together with the texts for errors. RequestChatting starts a
 * wait that ProcessStartChatting or RecvErrorFromServer ends. An incoming request goes through
 * reasonToRefuseChat first, and only if that finds nothing does the player see a question. Errors
 * found on the client and those sent by the server both reach the player through ProcessError.
 */
#include "community/CommunityManager.h"
#include "community/chat/CommunityChatPopup.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "facade/handlers/CommunityHandlers.h"
#include "flow/cSceneManager.h"
#include "platform_common/RecordReader.h"
#include "platform_common/Waits.h"
#include "ranking/notices/CommonPopup.h"
#include "room/RoomBase.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"
#include "ui/ShownName.h"

#include <optional>

namespace {

bool isAtOwnBoard() {
    const RoomBase* room = GameSystem()->FindActiveRoom();
    return room && room->CheckGamer();
}

// The first reason that fits is the one sent, so the order counts: a player in the game scene who
// has also switched chats off is reported as PartnerInGame, not as ChatSwitchedOff.
std::optional<eCommunityError> reasonToRefuseChat() {
    const SCENE scene = GetSceneMgr()->getCurSceneEnum();
    if (CommunityChatPopup::s_instance)
        return eCommunityError::AlreadyChatting;
    if (scene == SCENE_GAME || isAtOwnBoard())
        return eCommunityError::PartnerInGame;
    if (!GetPlayerMgr()->settings.bCommunityTalkOn || scene == SCENE_LOGIN)
        return eCommunityError::ChatSwitchedOff;
    if (CommunityAllowChatHandler::CheckUse())
        return eCommunityError::ChatDeclined;
    return std::nullopt;
}

// Leaves the minutes out on the full hour: 9:00 uses the text with the hour alone, 9:30 the one
// with both numbers.
Z4String adminHourText(const tagSYSTEMTIME& time) {
    return time.minute == 0 ? tableText("IDSM_ADMIN_NOT_CONNECT_ADMIN_HH", +time.hour)
                            : tableText("IDSM_ADMIN_NOT_CONNECT_ADMIN_HH_MM", +time.hour, +time.minute);
}

/// Empty for an error that the player is not told of.
Z4String communityErrorText(eCommunityError error, const tagSYSTEMTIME* start, const tagSYSTEMTIME* end) {
    using enum eCommunityError;
    static const std::map<eCommunityError, const char*> kTextIds{
        {NoService, "IDS_NOT_CONNECT_COMMUNITY"},
        {NothingSelected, "IDS_SELECT_USER_LIST"},
        {AlreadyListed, "IDS_ALREADY_REGIST_BUDDY"},
        {ListFull, "IDS_MAX_REGIST_BUDDY"},
        {CannotAdd, "IDS_FAIL_MEMO_CHAN"},
        {PartnerAway, "IDS_TALK_STATE_OFF"},
        {ChatOver, "IDS_NOTE_EXIST_ROOM"},
        {NoSuchChat, "IDS_INVALID_ROOM"},
        {ChatDeclined, "IDS_DENYCHAT"},
        {AlreadyChatting, "IDS_ALREADY_CHAT"},
        {ChatSwitchedOff, "IDS_DENYCHAT_STATE"},
        {PartnerInGame, "IDS_ZURIV_LOBBYINFO_72"},
        {CallRefused, "IDS_ZURIV_ADD_41"},
        {CalledAlready, "IDS_ZURIV_ADD_40"},
        {NoteFailed, "IDS_COMMUNITY_ERROR"},
        {NoteRefused, "IDS_NOTE_SEND_INFO"},
        {KeptNotesFull, "IDS_MAX_SAVE_NOTE_ERROR"},
    };
    // Handled apart from the table because its text needs a number.
    if (error == TooManyRecipients)
        return tableText("IDS_NOTE_SEND_MAX", CommunityManager::UserOnceSencNoteCount());
    // These two need both times. If one is missing they fall through to the table, which does not
    // list them, so the result is empty and ProcessError shows no notice.
    if ((error == AdminOffDuty || error == AdminAway) && start && end)
        return tableText(error == AdminOffDuty ? "IDSM_ADMIN_NOT_CONNECT_ADMIN" : "IDSM_ADMIN_NOT_CONNECT_ADMIN2",
                         adminHourText(*start), adminHourText(*end));
    return kTextIds.contains(error) ? tableText(kTextIds.at(error)) : Z4String();
}

} // namespace

void CommunityManager::RequestChatting(const COMMUNITY_BUDDY_INFO* buddy) {
    const auto notice = [](const char* textId) { MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText(textId), 1); };
    // The order matters: the running wait is checked first so that a second press sends nothing,
    // and the null check must come before the blocked check, which reads the buddy's id.
    if (CheckWaitMode()) {
        notice("IDSM_SENDTALK_NOTICE_ING");
    } else if (!buddy) {
        ProcessError(eCommunityError::NothingSelected);
    } else if (CheckBadManByID(buddy->id.utf16())) {
        notice("IDSM_CHECK_REGISTERED_BADMAN");
    } else if (CommunityChatPopup::s_instance) {
        GameSystem()->Tell(tableText("IDS_PLEASE_CLOSE_CHAT_WINDOW"));
    } else {
        BeginWait();
        GetPacketProcessMan()->SP_CM_REQ_CHATTING_TO_GAME_SERVER(*buddy);
        notice("IDSM_SENDTALK_NOTICE");
    }
}

void CommunityManager::ProcessAllowChat(const COMMUNITY_USER_DETAIL_INFO& requester,
                                        const COMMUNITY_CHATTING_USER_ETC_DATA& etc,
                                        const COMMUNITY_USER_DETAIL_INFO& target) const {
    // A refusal goes straight back to the requester, without a question on this player's screen.
    if (const auto reason = reasonToRefuseChat())
        return RefuseChat(requester, *reason);
    auto* handler = CommunityAllowChatHandler::CreateHandler(requester, etc, target);
    CommonPopup* question = GameSystem()->AskYesNo(tableText("IDS_ZURIV_BUDDY_20", shownName(requester.nickname)) +
                                                       "\n" + tableText("IDS_ZURIV_BUDDY_21"),
                                                   kTagMessageBox, handler->yes(), handler->no());
    if (!question)
        return;
    // The same no() serves the button and the closing of the popup, so leaving the question
    // unanswered also counts as a refusal.
    question->setOnClosePopupTarget(handler->no()); // also when the player goes to another screen
    question->AutoCloseAction(kChatQuestionSeconds);
}

void CommunityManager::RefuseChat(const COMMUNITY_USER_DETAIL_INFO& requester, eCommunityError reason) {
    GetPacketProcessMan()->SP_CM_ERROR_TO_COMMUNITY_SERVER(requester.userNum, requester.userCode.utf16(),
                                                           requester.serverNum, requester.serverCode, reason);
}

void CommunityManager::ProcessStartChatting(int chatRoomIndex, int ownIndex, std::string_view participants) {
    // Comes before the checks, so that unreadable data does not leave the manager waiting.
    EndWait();
    const auto both = readRecord<COMMUNITY_CHATTING_START_USER_DATA>(participants);
    if (!both || !isChatUserIndex(ownIndex))
        return;
    // There is one chat at a time, so an older window is told that its chat is over before the new
    // one is made.
    if (CommunityChatPopup::s_instance)
        CommunityChatPopup::s_instance->SayOver(tableText("IDS_NOTE_EXIST_ROOM"));
    CommunityChatPopup* chat = CommunityChatPopup::createPopup(chatRoomIndex, ownIndex, *both);
    // The player may have sat down to play since the chat was agreed. The popup is made even then,
    // because ending the chat goes through it.
    if (chat && isAtOwnBoard())
        chat->EndChat();
    else
        GameSystem()->ShowPopup(chat, kTagChat);
}

// Starts a wait without checking for one that is already running. The packet takes the room before
// the reason, the reverse of the parameters here.
void CommunityManager::RequestCallAdmin(int reason, int roomNum) {
    BeginWait();
    GetPacketProcessMan()->SP_CM_REQ_PREMIUM_CALL_ADMIN_TO_GAMESERVER(roomNum, reason);
}

void CommunityManager::RecvPremiumCallAdminSuccess(int roomNum, Utf16View requesterId, Utf16View targetId) const {
    const std::u16string ownId = GetPlayerMgr()->GetUserInfo().id.utf16();
    // The message names both users, and the text depends on which of them this player is: the one
    // who called gets IDS_ZURIV_ADD_38, the one the call is about IDS_ZURIV_ADD_62. Anybody else,
    // or a player no longer in that room, sees nothing.
    const bool called = requesterId.compare(ownId) == 0;
    if (GameSystem()->FindActiveRoom(roomNum) && (called || targetId.compare(ownId) == 0))
        MsgInterfaceMgr()->ShowAlarmPopup(eAlarmType::None,
                                          tableText(called ? "IDS_ZURIV_ADD_38" : "IDS_ZURIV_ADD_62"));
}

void CommunityManager::ProcessError(eCommunityError error, const tagSYSTEMTIME* start,
                                    const tagSYSTEMTIME* end) const {
    // These two errors do double work: an open chat window is told that it is over, and the notice
    // below still appears, since both have a text in the table.
    const bool saysOver = error == eCommunityError::ChatOver || error == eCommunityError::NoSuchChat;
    if (saysOver && CommunityChatPopup::s_instance) // the others are about a request
        CommunityChatPopup::s_instance->SayOver(tableText("IDS_NOTE_EXIST_ROOM"));
    if (const Z4String text = communityErrorText(error, start, end); !text.empty())
        MsgInterfaceMgr()->ShowNoticeLargePoup(text, 1);
}

void CommunityManager::RecvErrorFromServer(eCommunityError error, const tagSYSTEMTIME* start,
                                           const tagSYSTEMTIME* end) {
    // Only errors from the server end the wait. ProcessError leaves it alone, because the client
    // also calls it for mistakes such as an empty selection, which answer no request.
    EndWait();
    ProcessError(error, start, end);
}
