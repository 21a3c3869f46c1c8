#pragma once

#include "community/chat/HideChatList.h"
#include "dispatch/Registrations.h"
#include "mirel2d/input/KeyboardheightUpdateObserver.h"
#include "platform_common/records/CommunityRecords.h"
#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

class CCZ4ScrollLayer;

/// A one-to-one chat. Every line, the player's own too, is shown when the server relays it. Closing the popup ends
/// the chat; when the partner ends it, the popup says so and stays.
class CommunityChatPopup : public BaseZ4Popup, public mirel2d::KeyboardheightUpdateObserver {
public:
    static inline CommunityChatPopup* s_instance = nullptr;

    /// `ownIndex` is the player's place among the participants, 0 or 1.
    static CommunityChatPopup* createPopup(int chatRoomIndex, int ownIndex,
                                           const COMMUNITY_CHATTING_START_USER_DATA& participants);

    void AddChatData(const COMMUNITY_CHATTING_DATA& line);
    void SendChatLogic(Utf8View text) const;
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
    void EndChat();

    COMMUNITY_CHATTING_START_USER_DATA m_users{};
    COMMUNITY_CHATTING_DATA m_line{}; ///< A line of the player's, without its text.
    CCZ4ScrollLayer* m_list = nullptr;
    mirel2d::Rect m_listRect;
    mirel2d::Node* m_sendBar = nullptr;
    bool m_reported = false;
    HideChatList m_reportLines;
    Registrations m_listening{this};
    InstanceMark<CommunityChatPopup> m_mark{this};
};
