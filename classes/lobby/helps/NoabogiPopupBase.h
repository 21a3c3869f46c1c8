#pragma once

#include "ui/popup/BaseZ4Popup.h"

class BoardLayerEx;

/// What the popups for trying moves out (noabogi) share: a board of their own over the whole screen, and most of
/// its buttons.
class NoabogiPopupBase : public BaseZ4Popup {
public:
    BoardLayerEx* GetBoardLayer() const { return m_boardLayer; }

    void onCommand(mirel2d::Ref* sender, const char* command) override;

protected:
    void createBoard(int boardId);
    /// Steps through the copy; 0 goes to its start.
    void step(int moves);
    void showNumbers(bool show);

    BoardLayerEx* m_boardLayer = nullptr;
};
