/*
 * Connects the buttons of a try-out popup to its board layer: stepping, stone numbers, the
 * estimate request and the way out. createBoard has to come first, because step, showNumbers and
 * the estimate button use m_boardLayer without a null check.
 */
#include "lobby/helps/NoabogiPopupBase.h"

#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "ui/ButtonTable.h"

namespace {

// A replay changes scene at once, while an active room only brings up the question about leaving.
// With neither, the button does nothing.
void leaveScreenBelow() {
    if (GetSceneMgr()->getCurSceneEnum() == SCENE_GIBO_VIEW)
        GetSceneMgr()->ChangeScene(SCENE_GIBO);
    else if (GameSystem()->FindActiveRoom())
        MsgInterfaceMgr()->ShowOutRoomCheckPopup();
}

} // namespace

bool NoabogiPopupBase::createBoard(int boardId) {
    m_boardLayer = BoardLayerEx::create(boardId);
    showNumbers(false);
    return m_boardLayer->mountIn(getControl(BoardLayerEx::kFrame));
}

void NoabogiPopupBase::onCommand(mirel2d::Ref* /*sender*/, const char* command) {
    pressButton(this, command,
                {{"<btn>close|<btn>done", [&] { closePopup(); }},
                 {"<btn>noabog_bt1", [&] { step(0); }},
                 {"<btn>noabog_bt2", [&] { step(-5); }},
                 {"<btn>noabog_bt3", [&] { step(-1); }},
                 {"<btn>friend", [&] { GameSystem()->UseCalcPower(this, m_boardLayer->GetRuleBoardId()); }},
                 {"<btn>message", [&] { showNumbers(true); }},
                 {"<btn>erase", [&] { showNumbers(false); }},
                 {"<btn>exit", leaveScreenBelow}});
}

void NoabogiPopupBase::step(int moves) {
    m_boardLayer->MoveN(moves);
    m_boardLayer->RefreshUI();
}

// The two buttons replace each other: with numbers on, only "<btn>erase" is shown, and with
// numbers off only "<btn>message".
void NoabogiPopupBase::showNumbers(bool show) {
    m_boardLayer->SetShowStoneNumber(show);
    m_boardLayer->RefreshUI();
    GameSystemMgr::ShowZ4MenuItem(this, "<btn>message", !show);
    GameSystemMgr::ShowZ4MenuItem(this, "<btn>erase", show);
}
