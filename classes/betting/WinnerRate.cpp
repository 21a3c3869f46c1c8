#include "betting/WinnerRate.h"

#include "betting/BetViews.h"
#include "cUtil.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "room/RoomBase.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/PlayerMgr.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"
#include "z4render/sprite/CCZ4Sprite.h"

WinnerRate* WinnerRate::createPopup() {
    constexpr float kRefreshSeconds = 0.2f;
    constexpr const char* kFile = "spr/basic_popup.z4spr";
    return makePopup<WinnerRate>({kFile, "Odds", false}, [&](WinnerRate& popup) {
        popup.m_gauge = mirel2d::CCZ4Sprite::spriteMultiSceneWithFile(kFile, "gauge1");
        if (mirel2d::Node* layer = popup.getControl("<layer>gauge"); layer && popup.m_gauge)
            layer->addChild(popup.m_gauge);
        popup.showRate();
        popup.schedule(&WinnerRate::Update, kRefreshSeconds);
    });
}

void WinnerRate::Update(float) {
    constexpr int kLastFreeMove = 30, kLastMove = 250;
    if (!GameSystem()->FindActiveRoom())
        return;
    if (GetRuleMgr()->GetTotalMove(GameSystem()->GetActiveRoomNum()) <=
        (GetPlayerMgr()->HasRunningPremium() ? kLastMove : kLastFreeMove))
        return showRate();
    unschedule(&WinnerRate::Update);
    closePopup();
}

void WinnerRate::showRate() {
    const RoomBase* room = GameSystem()->FindActiveRoom();
    const double black = room ? room->GetWinnerRate(GetRuleMgr()->GetTotalMove(room->GetRoomNum())) : 0;
    showText(this, "<text>stone_black_number", formatText("%.1f%%", black));
    showText(this, "<text>stone_white_number", formatText("%.1f%%", black > 0 ? 100 - black : 0.0));
    cUtil::UpdateGauge(getControl("<layer>gauge"), m_gauge, static_cast<float>(black / 100), false);
}

void WinnerRate::onCommand(mirel2d::Ref*, const char* command) {
    const auto bet = [&] {
        if (GameSystem()->ProcessGuestCheck())
            return;
        MsgInterfaceMgr()->ShowPlayBettingPopup();
        closePopup();
    };
    pressButton(this, command, {{"<btn>close|<btn>close1", [&] { closePopup(); }}, {"<btn>betting", bet}});
}
