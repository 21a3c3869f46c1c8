#pragma once

#include "community/chat/HideChatList.h"
#include "dispatch/Registrations.h"
#include "mirel2d/input/KeyboardheightUpdateObserver.h"
#include "platform_common/records/CommunityRecords.h"
#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

class CCZ4ScrollLayer;

class CommunityChatSendUILayer;

/// A one-to-one chat. Every line, the player's own too, is shown when the server relays it. A popup that goes ends
/// its chat. A chat that ends otherwise leaves the popup, with its lines and the report, to the player.
class CommunityChatPopup : public BaseZ4Popup, public mirel2d::KeyboardheightUpdateObserver {
public:
    /// The chat that goes on.
    static inline CommunityChatPopup* s_instance = nullptr;

    /// `ownIndex` is the player's place among the participants, 0 or 1.
    static CommunityChatPopup* createPopup(int chatRoomIndex, int ownIndex,
                                           const COMMUNITY_CHATTING_START_USER_DATA& participants);

    /// A line of another chat is dropped.
    void AddChatData(const COMMUNITY_CHATTING_DATA& line);
    void SendChatLogic(Utf8View text) const;
    /// The server has ended the chat.
    void SayOver(Utf8View why);
    /// The player has.
    void EndChat();
    void OnClickReport();
    void CallBack_ReportChatSuccess();

    void onCommand(mirel2d::Ref*, const char* command) override;
    /// Keeps the input bar and the newest lines above a soft keyboard.
    void CallBack_UpdateKeyboardHeight(int height) override;

private:
    bool InitPopup(int chatRoomIndex, int ownIndex, const COMMUNITY_CHATTING_START_USER_DATA& participants);
    const COMMUNITY_CHATTING_START_USER_DATA::Participant& GetOppUserData() const {
        return *m_users.partnerOf(m_line.senderIndex);
    }
    void AddNotiText(mirel2d::Color4B colour, const std::string& text);
    void UpdateRecvChatScrollRect(float coveredHeight);
    void PP_CM_END_CHATTING_TO_CLIENT();
    void onClosePopup() override { EndChat(); }

    COMMUNITY_CHATTING_START_USER_DATA m_users{};
    COMMUNITY_CHATTING_DATA m_line{}; ///< A line of the player's, without its text.
    CCZ4ScrollLayer* m_list = nullptr;
    mirel2d::Rect m_listRect;
    CommunityChatSendUILayer* m_sendBar = nullptr;
    bool m_reported = false;
    HideChatList m_reportLines;
    Registrations m_listening{this};
    InstanceMark<CommunityChatPopup> m_mark{this};
};
