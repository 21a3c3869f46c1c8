#include "ranking/settings/SettingBoardItem.h"

#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "platform_common/data/DataRecords.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

SettingBoardItem* SettingBoardItem::simpleUI(const ZURIVBOARD_DATA& board, Chosen chosen) {
    const std::string file = board.rowFile.utf8(), scene = board.rowScene.utf8();
    return makeRow<SettingBoardItem>({file.c_str(), scene.c_str()}, &SettingBoardItem::ClearUI, board,
                                     std::move(chosen));
}

void SettingBoardItem::ClearUI(const ZURIVBOARD_DATA& board, Chosen chosen) {
    m_chosen = std::move(chosen);
    m_boardId = board.id;
    m_enabled = GetPlayerMgr()->mayUse(board);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>zuriv_board", m_enabled);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>zuriv_board_d", !m_enabled);
}

void SettingBoardItem::RefreshUI(int selectedBoardId) {
    const bool selected = selectedBoardId == m_boardId;
    GameSystemMgr::ShowZ4Sprite(this, "<scene>select", selected);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>board1", selected);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>board1_2", !selected);
}

void SettingBoardItem::onCommand(mirel2d::Ref*, const char* command) {
    const auto choose = [&] {
        if (m_enabled)
            m_chosen(m_boardId);
        else
            MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("IDSM_SETTINGPOPUP_DISITEM_SELECT"), 1);
    };
    pressButton(this, command, {{"<btn>select", choose}});
}
