#pragma once

#include "room/RoomTypes.h"
#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

class RoomBase;

/// Says that the game stands still because somebody lost the connection, and offers what can be done about it.
class RoomDisconnectPopup : public BaseZ4Popup {
public:
    static inline RoomDisconnectPopup* s_instance = nullptr;
    static RoomDisconnectPopup* Instance() { return s_instance; }

    /// Null when there is no such room.
    static RoomDisconnectPopup* CreatePopup(int roomNum, RoomDisconnectPopupType type);

    RoomDisconnectPopupType GetType() const { return m_type; }
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void InitUI(const RoomBase& room, RoomDisconnectPopupType type);
    void showText(Utf8View text);
    void UpdateWaitTimeText(float dt = 0);
    void UpdateExitButtonState(float dt);

    void reconnect();
    void stopWaiting();
    void leaveForIntro();

    int m_roomNum = 0;
    RoomDisconnectPopupType m_type = RoomDisconnectPopupType::Own;
    InstanceMark<RoomDisconnectPopup> m_mark{this};
};
