#pragma once

#include "community/chat/ChatEntry.h"
#include "mirel2d/input/KeyboardheightUpdateObserver.h"
#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

class CCZ4ScrollLayer;
class RoomChatDataList;
struct RoomChatData;

/// A room's chat, which slides in below the board. The history stays with the room; the player's own line is shown
/// when the server relays it.
class RoomChatPopup : public BaseZ4Popup, public mirel2d::KeyboardheightUpdateObserver {
public:
    static inline RoomChatPopup* s_instance = nullptr;
    static RoomChatPopup* GetInstance() { return s_instance; }

    static RoomChatPopup* createPopup(const RoomChatDataList& history);

    /// Shows a line, on as many rows as it takes.
    void AddData(const RoomChatData& line);
    /// The room has taken lines back that were lost on their way.
    void ShowDraft() { m_entry.ShowDraft(); }

    void onEnter() override;
    void onCommand(mirel2d::Ref*, const char* command) override;
    void CallBack_UpdateKeyboardHeight(int height) override;

private:
    bool InitPopup(const RoomChatDataList& history);
    void SlideTo(float y, float seconds, std::function<void()> then = {});
    void CloseAction();

    CCZ4ScrollLayer* m_list = nullptr;
    ChatEntry m_entry;
    float m_restingY = 0;
    InstanceMark<RoomChatPopup> m_mark{this};
};
