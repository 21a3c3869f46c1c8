/*
 * Carries out the answers to community questions: reports, chat requests, new friends and the
 * invite setting. A handler keeps what the question was about in its members, so that the answer,
 * which brings only a Node, can be acted on later. Most answers end in a packet through
 * PacketProcessManager; refusing a chat and adding a friend go through CommunityManager, and the
 * invite setting through PlayerMgr.
 */
#include "facade/handlers/CommunityHandlers.h"

#include "community/CommunityManager.h"
#include "community/chat/CommunityChatPopup.h"
#include "community/reports/RoomReportPopup.h"
#include "dispatch/PacketProcessManager.h"
#include "state/PlayerMgr.h"

using mirel2d::Node;

void RoomReportGameHandler::Handler_Yes(Node*) {
    GetPacketProcessMan()->SP_REQ_GIBO112(m_roomNum, 0, m_reportKind, m_text);
    // The request takes its data from the handler's members, not from the popup, which is closed
    // once the request is made.
    RoomReportPopup::OutSideClose();
}

void RoomReportTalkHandler::Handler_Yes(Node*) {
    GetPacketProcessMan()->SP_SV_ASK_BADUSER(false, m_report.roomNum, m_report.id, m_report.nickname,
                                             m_report.reason, m_report.watchers, m_report.chat);
    RoomReportPopup::OutSideClose();
}

CommunityChatReportHandler::CommunityChatReportHandler(CommunityChatPopup* chat,
                                                       const COMMUNITY_USER_BASE_INFO& partner, Utf16View lines)
    : m_chat(chat), m_partner(partner), m_lines(lines) {}

CommunityChatReportHandler::~CommunityChatReportHandler() = default;

void CommunityChatReportHandler::Handler_Yes(Node*) {
    // A one-to-one chat takes place in no room, so the report shared with room talk gets -1 for
    // the room and an empty text for the watchers.
    constexpr int kInNoRoom = -1;
    GetPacketProcessMan()->SP_SV_ASK_BADUSER(false, kInNoRoom, m_partner.id.utf16(), m_partner.nickname.utf16(),
                                             u"1:1TALK", u"", m_lines);
    m_chat->CallBack_ReportChatSuccess();
}

CommunityAllowChatHandler::CommunityAllowChatHandler(const COMMUNITY_USER_DETAIL_INFO& requester,
                                                     const COMMUNITY_CHATTING_USER_ETC_DATA& chatData,
                                                     const COMMUNITY_USER_DETAIL_INFO& target)
    : m_requester(requester), m_chatData(chatData), m_target(target) {
    ++s_use_cnt;
}

void CommunityAllowChatHandler::Handler_Yes(Node*) {
    GetPacketProcessMan()->SP_CM_RES_CHATTING_YES(m_requester, m_chatData, m_target);
}

void CommunityAllowChatHandler::Handler_No(Node*) {
    // A refusal needs only the requester and the reason ChatDeclined, while a yes sends all three
    // records back.
    CommunityManager::RefuseChat(m_requester, eCommunityError::ChatDeclined);
}

void AddFriendHandler::Handler_Yes(Node*) {
    CommunityMgr()->RequestAddBuddy(m_user.id.utf16(), m_type);
}

void InviteSettingHandler::Handler_Yes(Node*) {
    PlayerMgr& player = *GetPlayerMgr();
    // Both flags are set before saving and sending, so that the stored settings and the
    // configuration sent out include the change.
    player.settings.invite = player.settings.invite9 = true;
    player.SaveSetting();
    player.SendClientConfig();
}
