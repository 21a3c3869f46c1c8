#include "facade/handlers/CommunityHandlers.h"

#include "dispatch/PacketProcessManager.h"
#include "state/PlayerMgr.h"

using mirel2d::Node;

void RoomReportGameHandler::Handler_Yes(Node*) {
    GetPacketProcessMan()->SP_REQ_GIBO112(m_roomNum, 0, m_reportKind, m_text);
    // PENDING(state): RoomReportPopup::OutSideClose();
}

void RoomReportTalkHandler::Handler_Yes(Node*) {
    GetPacketProcessMan()->SP_SV_ASK_BADUSER(false, m_report.roomNum, m_report.id, m_report.nickname,
                                             m_report.reason, m_report.watchers, m_report.chat);
    // PENDING(state): RoomReportPopup::OutSideClose();
}

void CommunityChatReportHandler::Handler_Yes(Node*) {
    constexpr int kInNoRoom = -1;
    GetPacketProcessMan()->SP_SV_ASK_BADUSER(false, kInNoRoom, m_partner.id.utf16(), m_partner.nickname.utf16(),
                                             u"1:1TALK", u"", m_lines);
    // PENDING(state): when the one-to-one chat popup is open, CommunityChatPopup::CallBack_ReportChatSuccess()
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
    constexpr eCommunityError kChatDeclined{12};
    GetPacketProcessMan()->SP_CM_ERROR_TO_COMMUNITY_SERVER(m_requester.userNum, m_requester.userCode.utf16(),
                                                           m_requester.serverNum, m_requester.serverCode,
                                                           kChatDeclined);
}

void AddFriendHandler::Handler_Yes(Node*) {
    // PENDING(state): CommunityMgr()->RequestAddBuddy(m_user.id.utf16(), m_type);
    (void)m_user, (void)m_type;
}

void InviteSettingHandler::Handler_Yes(Node*) {
    PlayerMgr& player = *GetPlayerMgr();
    player.settings.invite = player.settings.invite9 = true;
    player.SaveSetting();
    player.SendClientConfig();
}
