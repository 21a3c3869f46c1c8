#pragma once

#include "mirel2d/input/KeyboardheightUpdateObserver.h"
#include "ui/Instances.h"
#include "ui/TextEntry.h"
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

    void onCommand(mirel2d::Ref*, const char* command) override;
    void CallBack_UpdateKeyboardHeight(int height) override;

private:
    bool InitPopup(const RoomChatDataList& history);
    void OnSend();
    void ShowWhetherSendable();
    void SlideTo(float y, float seconds, std::function<void()> then = {});
    void CloseAction();

    CCZ4ScrollLayer* m_list = nullptr;
    TextEntry m_entry;
    float m_restingY = 0;
    InstanceMark<RoomChatPopup> m_mark{this};
};
