#pragma once

#include "room/board/BoardLayerEx.h"
#include "ui/popup/BaseZ4Popup.h"

/// What the popups for trying moves out (noabogi) share: a board of their own over the whole screen, and most of
/// its buttons.
class NoabogiPopupBase : public BaseZ4Popup {
public:
    BoardLayerEx* GetBoardLayer() const { return m_boardLayer; }

    void onCommand(mirel2d::Ref* sender, const char* command) override;

protected:
    /// False when the art has no place for one.
    bool createBoard(int boardId);
    /// Steps through the copy; 0 goes to its start.
    void step(int moves);
    void showNumbers(bool show);

    mirel2d::RefPtr<BoardLayerEx> m_boardLayer;
};
