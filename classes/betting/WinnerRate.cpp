/*
 * Shows both players' winning chances as two percentages and a gauge, renewed on a timer. InitUi
 * builds the gauge and starts the timer; at each tick Update reads the active room's rate at its
 * current move and hands it to UpdateGauge, until the move limit closes the popup.
 */
#include "betting/WinnerRate.h"

#include "betting/BetViews.h"
#include "cUtil.h"
#include "facade/MessageInterfaceManager.h"
#include "room/RoomBase.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/PlayerMgr.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"
#include "z4render/sprite/CCZ4Sprite.h"

namespace {

constexpr const char* kGaugeArt = "spr/basic_popup.z4spr";
constexpr float kGaugeRefreshSeconds = 0.2f;

} // namespace

WinnerRate* WinnerRate::createPopup() {
    return makePopup<WinnerRate>({.file = kGaugeArt, .multiScene = "Odds", .dimmed = false}, &WinnerRate::InitUi);
}

void WinnerRate::InitUi() {
    adjustUINodeToPivot(true);
    schedule(&WinnerRate::Update, kGaugeRefreshSeconds);
    m_gaugeLayer = getControl("<layer>gauge");
    m_gauge = m_gaugeLayer ? mirel2d::CCZ4Sprite::spriteMultiSceneWithFile(kGaugeArt, "gauge1") : nullptr;
    if (m_gauge)
        m_gaugeLayer->addChild(m_gauge);
    cUtil::UpdateGauge(m_gaugeLayer, m_gauge, 0, true);
}

// The premium is asked about at every tick, so the limit follows a change while the popup is open.
// Without one, move 30 is still shown and move 31 closes the popup. With no active room the last
// figures stay.
void WinnerRate::Update(float) {
    const RoomBase* room = GameSystem()->FindActiveRoom();
    if (!room)
        return;
    const int moves = GetRuleMgr()->GetTotalMove(room->GetRoomNum());
    if (moves <= (GetPlayerMgr()->HasRunningPremium() ? kLastMove : kLastFreeMove))
        UpdateGauge(room->GetWinnerRate(moves) / 100);
    else
        ZeviFinishAction();
}

// A share of 0.62 gives "62.0%", "38.0%" and a gauge at 0.62; a share above 1 counts as 1. While
// no rate is known both sides read "0%", since white would otherwise come out at 100%.
void WinnerRate::UpdateGauge(double blackShare) {
    const bool known = blackShare > 0;
    const double black = std::min(blackShare, 1.0) * 100;
    GameSystemMgr::SetFontString(this, "<text>stone_black_number", known ? formatText("%.1f%%", black) : "0%");
    GameSystemMgr::SetFontString(this, "<text>stone_white_number",
                                 known ? formatText("%.1f%%", 100 - black) : "0%");
    cUtil::UpdateGauge(m_gaugeLayer, m_gauge, known ? static_cast<float>(black / 100) : 0, true);
}

void WinnerRate::onCommand(mirel2d::Ref*, const char* command) {
    const auto bet = [&] { openBetting(); };
    pressButton(this, command, {{"<btn>close|<btn>close1", [&] { ZeviFinishAction(); }}, {"<btn>betting", bet}});
}

void WinnerRate::openBetting() {
    MsgInterfaceMgr()->ShowPlayBettingPopup();
    ZeviFinishAction();
}

// The timer stops first, so that no tick reaches a popup that is being closed.
void WinnerRate::ZeviFinishAction() {
    unschedule(&WinnerRate::Update);
    closePopup();
}
