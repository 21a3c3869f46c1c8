/*
 * Lets the player pick one of four reasons and hands it, with the room number, to the manager as a
 * call for an administrator. InitUI builds the rows and marks the first, a press on a row moves
 * the mark through CallBack_ClickItem, and the select button sends the marked one.
 */
#include "community/reports/RoomReportCallAdminPopup.h"

#include "community/CommunityManager.h"
#include "community/reports/RoomReportPopup.h"
#include "facade/GameSystemMgr.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

RoomReportCallAdminPopup* RoomReportCallAdminPopup::simpleUI(int roomNum) {
    return makePopup<RoomReportCallAdminPopup>({.file = RoomReportPopup::kArt, .multiScene = "call", .asks = true},
                                               &RoomReportCallAdminPopup::InitUI, roomNum);
}

void RoomReportCallAdminPopup::InitUI(int roomNum) {
    m_roomNum = roomNum;
    auto* list = getControlAs<CCZ4ScrollLayer>("<scroll>reason_list");
    for (const char* reasonId : {"IDS_ZURIV_ADD_50", "IDS_ZURIV_ADD_51", "IDS_ZURIV_ADD_52", "IDS_ZURIV_ADD_53"}) {
        CCZ4UILayerEx* row = CCZ4UILayerEx::simpleUI(RoomReportPopup::kArt, "call_list");
        if (!list || !row)
            return;
        GameSystemMgr::SetFontString(row, "<text>reason", tableText(reasonId));
        // The index from addItem is also used on m_rows, so both must hold the same rows in the
        // same order.
        row->setCommandTarget([this, index = list->addItem(row)](Node*, const char* command) {
            pressButton(this, command, {{"<btn>item_btn", [&] { CallBack_ClickItem(index); }}});
        });
        m_rows.push_back(row);
    }
    CallBack_ClickItem(0);
}

void RoomReportCallAdminPopup::CallBack_ClickItem(int index) {
    m_checked = index;
    for (CCZ4UILayer* row : m_rows)
        GameSystemMgr::ShowZ4Sprite(row, "<scene>check_flag", row == m_rows[index]);
}

// The request counts reasons from 1, so the first row, index 0, goes out as 1.
void RoomReportCallAdminPopup::onCommand(mirel2d::Ref*, const char* command) {
    pressButton(this, command,
                {{"<btn>close|<btn>cancel", [&] { closePopup(); }},
                 {"<btn>select", [&] { CommunityMgr()->RequestCallAdmin(m_checked + 1, m_roomNum); }}});
}
