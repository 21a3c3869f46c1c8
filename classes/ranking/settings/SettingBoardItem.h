#pragma once

#include "ui/layer/CCZ4UILayerEx.h"

#include <functional>

struct ZURIVBOARD_DATA;

/// A board design in the settings. One that has to be bought can be chosen only while the player owns it.
class SettingBoardItem : public CCZ4UILayerEx {
public:
    using Chosen = std::function<void(int boardId)>;

    static SettingBoardItem* simpleUI(const ZURIVBOARD_DATA& board, Chosen chosen);

    /// Marks the row if it is that board's.
    void RefreshUI(int selectedBoardId);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void ClearUI(const ZURIVBOARD_DATA& board, Chosen chosen);

    Chosen m_chosen;
    int m_boardId = -1;
    bool m_enabled = false;
};
