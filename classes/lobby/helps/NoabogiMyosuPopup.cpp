/*
 * Runs a board for trying out moves on a problem, with one button to return to the starting
 * position and one to close. Opening and restarting share startAgain, which needs the board layer
 * that ClearUI creates.
 */
#include "lobby/helps/NoabogiMyosuPopup.h"

#include "room/board/BoardLayerEx.h"
#include "rules/KWBDRuleExMgr.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

NoabogiMyosuPopup* NoabogiMyosuPopup::createPopup(int boardId, int moveOffset) {
    return makePopup<NoabogiMyosuPopup>(
        {.file = "spr/zuriv_matching.z4spr", .multiScene = "study3", .dimmed = false}, &NoabogiMyosuPopup::ClearUI,
        boardId, moveOffset);
}

bool NoabogiMyosuPopup::ClearUI(int boardId, int moveOffset) {
    // Kept for later restarts, which step by the same offset.
    m_moveOffset = moveOffset;
    if (!createBoard(boardId))
        return false;
    startAgain();
    return true;
}

void NoabogiMyosuPopup::onCommand(mirel2d::Ref* sender, const char* command) {
    // Commands not handled here go on to the base class.
    if (!pressButton(this, command,
                     {{"<btn>noabog_bt4", [&] { startAgain(); }}, {"<btn>noabog_bt7", [&] { closePopup(); }}}))
        NoabogiPopupBase::onCommand(sender, command);
}

void NoabogiMyosuPopup::startAgain() {
    m_boardLayer->ReFreshBDRule();
    // The count comes from the problem's rule board: at move 10 with an offset of -2 it steps 8.
    step(m_moveOffset + GetRuleMgr()->GetCurrMove(RULEBOARD_MYOSU));
}
