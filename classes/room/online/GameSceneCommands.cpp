// What the game scene's buttons and the back key do.

#include "betting/WinnerRate.h"
#include "community/reports/RoomReportPopup.h"
#include "facade/ForMembers.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "ranking/shortcuts/ViewBenefitsPopup.h"
#include "room/RoomBase.h"
#include "room/board/BoardLayer.h"
#include "room/online/GameScene.h"
#include "room/online/ProtectScoreChecker.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/PlayerMgr.h"
#include "state/SoundMgr.h"
#include "ui/ButtonTable.h"
#include "ui/popup/BaseZ4Popup.h"

using namespace mirel2d;

// The buttons' state dates from the last refresh, so turn and game state are tested again at the
// press. Without an active room every press is dropped.
void GameScene::OnCommand(Node*, const char* command) {
    using enum ProtectScoreCheckType;
    const RoomBase* room = GameSystem()->FindActiveRoom();
    if (!room)
        return;
    const int roomNum = room->GetRoomNum();
    // Pass, count and resign send nothing from here: an allowed action opens a popup that is given
    // the action and the room number, and one that is not allowed is ignored silently.
    const auto confirmIf = [roomNum](bool allowed, ProtectScoreCheckType action) {
        if (allowed)
            ProtectScoreChecker::ShowProtectScorePopup(action, roomNum);
    };
    const auto askForHint = [room] {
        if (room->CheckMyTurn())
            GameSystem()->UseAIStroke(false);
    };
    const auto report = [] {
        GameSystem()->ShowPopup(RoomReportPopup::simpleUI(GameSystem()->GetActiveRoomNum()), kTagRoomReport);
    };
    pressButton(this, command,
                {{"<btn>chacksu", [&] { placeStone(*room); }, Click::Silent},
                 {"<btn>pass", [&] { confirmIf(room->CheckMyTurn(), Pass); }},
                 {"<btn>gaga", [&] { confirmIf(room->CheckAllowCountHouse(), AskToCount); }},
                 {"<btn>giveup", [&] { confirmIf(room->CheckOnGame() && room->CheckGamer(), Resign); }},
                 {"<btn>close", [&] { CheckOutRoom(*room); }},
                 {"<btn>sin", askForHint},
                 {"<btn>friend", [&] { GameSystem()->UseCalcPower(this, roomNum); }},
                 {"<btn>noabogi", [&] { GameSystem()->UseNoabogi(this, roomNum, 0); }},
                 {"<btn>message", [&] { ToggleShowStoenNumber(true); }},
                 {"<btn>erase", [&] { ToggleShowStoenNumber(false); }},
                 {"<btn>setting", [] { GameSystem()->ShowSettingPopup(); }},
                 {"<btn>chat", forMembers([&] { openChat(); })},
                 {"<btn>exposition", forMembers([&] { openCommentary(); })},
                 {"<btn>accuse", forMembers(report)},
                 {"<btn>betting", [] { MsgInterfaceMgr()->ShowPlayBettingPopup(); }},
                 {"<btn>betting_info", [] { MsgInterfaceMgr()->ShowBettingInfoPopup(); }},
                 {"<btn>Odds", forMembers([&] { openOdds(*room); })}});
}

void GameScene::onKeyReleased(KeyCode key, Event*) {
    const RoomBase* room = GameSystem()->FindActiveRoom();
    // An open popup on top keeps the scene from acting on the key.
    if (key != KeyCode::Back || !GetSceneMgr()->GetKeyBackEnable() || !room || BaseZ4Popup::topmost())
        return;
    // Zooming out comes before leaving, so on a zoomed board the first press only zooms out. For a
    // player in a running game that is all the key does here; watchers, and players whose game is
    // not running, go on to CheckOutRoom.
    if (m_boardLayer && m_boardLayer->GetPressMode() == BoardLayer::kPressZoomedIn) {
        m_boardLayer->ZoomOut();
    } else if (!room->CheckGamer() || !room->CheckOnGame()) {
        CheckOutRoom(*room);
    }
}

void GameScene::placeStone(const RoomBase& room) {
    StopStrokeAni(); // a hint that is on its way, too
    // The target point counts only while the target is shown on the board; without one, or out of
    // turn, no stone is sent.
    if (room.CheckMyTurn() && m_boardLayer->IsShowTarget()) {
        const auto [x, y] = GameSystem()->GetTargetPoint();
        GameSystem()->PutStone(x, y);
    }
}

void GameScene::CheckOutRoom(const RoomBase& room) {
    // Only a player is asked first; a watcher leaves at once. questionBeforeLeaving draws the same
    // line, with null for watchers and for a scene without a room.
    if (room.CheckGamer())
        MsgInterfaceMgr()->ShowOutRoomCheckPopup();
    else
        GameSystem()->RequestOutRoom();
}

const char* GameScene::questionBeforeLeaving() const {
    const RoomBase* room = GameSystem()->FindActiveRoom();
    return room && room->CheckGamer() ? "IDSM_CHECK_OUTROOM" : nullptr;
}

void GameScene::ToggleShowStoenNumber(bool show) {
    m_boardLayer->SetShowStoneNumber(show);
    // The redraw brings the new choice onto the stones. It calls the layer directly because
    // RefreshBoard would also make it forget a count.
    m_boardLayer->RefreshUI();
}

void GameScene::openOdds(const RoomBase& room) {
    if (!room.GetRoomInfo().isLiveMatch)
        return;
    const int moves = GetRuleMgr()->GetTotalMove(room.GetRoomNum());
    // The upper limit is tested first, so that beyond it everyone gets the message, premium or
    // not, and nobody is shown the benefits popup for odds that are not to be had. Both tests are
    // strict: at exactly kLastFreeMove the odds still open without premium, provided that move is
    // not beyond kLastMove.
    if (moves > WinnerRate::kLastMove) {
        GameSystem()->ShowMessageBox(this, "IDSM_BETTING_RATE_AI_LIMIT");
    } else if (moves > WinnerRate::kLastFreeMove && !GetPlayerMgr()->HasRunningPremium()) {
        GameSystem()->ShowPopup(ViewBenefitsPopup::createPopup(), kTagGameCommand2);
    } else {
        GameSystem()->ShowPopup(WinnerRate::createPopup(), kTagGameCommand);
    }
}
