#pragma once

#include "ui/popup/BaseZ4Popup.h"

#include <vector>

/// Calls an administrator into the player's game, for one of four reasons.
class RoomReportCallAdminPopup : public BaseZ4Popup {
public:
    static RoomReportCallAdminPopup* simpleUI(int roomNum);

    void onCommand(mirel2d::Ref*, const char* command) override;

private:
    void InitUI(int roomNum);
    void CallBack_ClickItem(int index);

    int m_roomNum = 0;
    int m_checked = 0;
    std::vector<CCZ4UILayer*> m_rows; ///< owned by the list
};
