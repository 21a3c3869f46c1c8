#pragma once

#include "ui/layer/CCZ4UILayerEx.h"

#include <functional>

struct ZURIVBOARD_DATA;

/// A board design in the settings. One that has to be bought can be chosen only while the player owns it.
class SettingBoardItem : public CCZ4UILayerEx {
public:
    using Chosen = std::function<void(int boardId)>;

    static SettingBoardItem* simpleUI(const ZURIVBOARD_DATA& board, Chosen chosen);

    /// Shows whether the board can be chosen now, and marks it if that choice brings it into use.
    void RefreshUI(int choice);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void ClearUI(const ZURIVBOARD_DATA& board, Chosen chosen);

    Chosen m_chosen;
    const ZURIVBOARD_DATA* m_board = nullptr; ///< SpecMgr's
};
