#pragma once

// The answers to questions about other players: reports, chats, friends and invitations.

#include "UTF16StringEx.h"
#include "facade/handlers/AnswerHandler.h"
#include "platform_common/records/CommunityRecords.h"

#include <utility>

class CommunityChatPopup;

/// Whether to report a game.
class RoomReportGameHandler : public AnswerHandler<RoomReportGameHandler> {
public:
    RoomReportGameHandler(int roomNum, int reportKind, Utf16View text)
        : m_roomNum(roomNum), m_reportKind(reportKind), m_text(text) {}
    void Handler_Yes(mirel2d::Node*);

private:
    int m_roomNum;
    int m_reportKind;
    UTF16StringEx m_text;
};

/// Whether to report what somebody said in a room.
class RoomReportTalkHandler : public AnswerHandler<RoomReportTalkHandler> {
public:
    struct Report {
        int roomNum;
        UTF16StringEx id, nickname, reason, watchers, chat;
    };

    explicit RoomReportTalkHandler(Report report) : m_report(std::move(report)) {}
    void Handler_Yes(mirel2d::Node*);

private:
    Report m_report;
};

/// Whether to report lines of a one-to-one chat.
class CommunityChatReportHandler : public AnswerHandler<CommunityChatReportHandler> {
public:
    CommunityChatReportHandler(CommunityChatPopup* chat, const COMMUNITY_USER_BASE_INFO& partner, Utf16View lines);
    ~CommunityChatReportHandler() override;
    void Handler_Yes(mirel2d::Node*);

private:
    mirel2d::RefPtr<CommunityChatPopup> m_chat;
    COMMUNITY_USER_BASE_INFO m_partner;
    UTF16StringEx m_lines;
};

/// Whether to chat with a friend who asks for it.
class CommunityAllowChatHandler : public AnswerHandler<CommunityAllowChatHandler> {
public:
    CommunityAllowChatHandler(const COMMUNITY_USER_DETAIL_INFO& requester,
                              const COMMUNITY_CHATTING_USER_ETC_DATA& chatData,
                              const COMMUNITY_USER_DETAIL_INFO& target);
    ~CommunityAllowChatHandler() override { --s_use_cnt; }

    /// Whether a request still waits for its answer.
    static bool CheckUse() { return s_use_cnt > 0; }
    void Handler_Yes(mirel2d::Node*);
    void Handler_No(mirel2d::Node*);

private:
    static inline int s_use_cnt = 0;

    COMMUNITY_USER_DETAIL_INFO m_requester;
    COMMUNITY_CHATTING_USER_ETC_DATA m_chatData;
    COMMUNITY_USER_DETAIL_INFO m_target;
};

/// Whether to add a user to the friends, or to the blocked.
class AddFriendHandler : public AnswerHandler<AddFriendHandler> {
public:
    AddFriendHandler(const SMALLUSERINFO& user, eCommunityBuddyType type) : m_user(user), m_type(type) {}
    void Handler_Yes(mirel2d::Node*);

private:
    SMALLUSERINFO m_user;
    eCommunityBuddyType m_type;
};

/// Whether to switch both kinds of invitation on.
class InviteSettingHandler : public AnswerHandler<InviteSettingHandler> {
public:
    void Handler_Yes(mirel2d::Node*);
};
