/*
 * Shows one board design as a row and reports a press on it. Making the row only stores the board
 * and the callback; its sprites get their state from RefreshUI, which the owner has to call after
 * creation and after each change of choice. The row never marks itself: a press hands the id to
 * the callback.
 */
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
    // The address is kept, not a copy, so the record has to outlive the row.
    m_board = &board;
}

void SettingBoardItem::RefreshUI(int choice) {
    const bool enabled = GetPlayerMgr()->mayUse(*m_board);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>zuriv_board", enabled);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>zuriv_board_d", !enabled);
    // This compares addresses, so it marks the row only if the player manager returns the very
    // record the row was made from.
    const bool selected = GetPlayerMgr()->boardInUse(choice) == m_board;
    GameSystemMgr::ShowZ4Sprite(this, "<scene>select", selected);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>board1", selected);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>board1_2", !selected);
}

void SettingBoardItem::onCommand(mirel2d::Ref*, const char* command) {
    const auto choose = [&] {
        // The right to use the board is asked again at the press, as it may have changed since the
        // sprites were last drawn.
        if (GetPlayerMgr()->mayUse(*m_board))
            m_chosen(m_board->id);
        else
            MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("IDSM_SETTINGPOPUP_DISITEM_SELECT"), 1);
    };
    pressButton(this, command, {{"<btn>select", choose}});
}
