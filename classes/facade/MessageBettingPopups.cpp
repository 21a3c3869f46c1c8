#include "facade/MessageInterfaceManager.h"

#include "facade/GameSystemMgr.h"
#include "platform_common/money/BettingFormulas.h"
#include "platform_common/money/ZurivPremium.h"
#include "room/RoomBase.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/PlayerMgr.h"

void MessageInterfaceManager::ShowBetCountOverPopup(int) {
    // PENDING(betting): GameSystem()->ShowPopup(BetNotciePopup::createPopup(0, count), kTagBetLimit);
}

void MessageInterfaceManager::ShowBetMoneyOverPopup() {
    // PENDING(betting): GameSystem()->ShowPopup(BetNotciePopup::createPopup(1, 0), kTagBetLimit);
}

void MessageInterfaceManager::ShowPlayBettingPopup() {
    const RoomBase* room = GameSystem()->FindActiveRoom();
    if (!room)
        return;
    const int roomNum = room->GetRoomNum();
    const auto state =
        GameSystem()->PossibleSectionBetting(roomNum, GetSectionByTotalMove(GetRuleMgr()->GetTotalMove(roomNum)));
    if (state == GameSystemMgr::kBettingPossible) {
        // PENDING(betting): GameSystem()->ShowPopup(SectionBettingPopup::createPopup(roomNum), kTagPlayBetting);
    } else if (state == GameSystemMgr::kBettingLimitReached) {
        // Only those without premium are told that it would raise the limit.
        if (ZurivPremium::IsPaidPremium(GetPlayerMgr()->GetUserInfo().premiumCode))
            GameSystem()->BettingOverNotify();
        else
            ShowBetCountOverPopup(room->GetBetCountInfo().back());
    }
}

void MessageInterfaceManager::ShowBettingInfoPopup() {
    // PENDING(betting): if (const RoomBase* room = GameSystem()->FindActiveRoom())
    // GameSystem()->ShowPopup(SectionBettingInfoPopup::createPopup(room->GetRoomNum()), kTagBettingInfo);
}

void MessageInterfaceManager::ShowMoneyRecordSelectPopup() {
    // PENDING(betting): GameSystem()->ShowPopup(MoneyRecordSelectPopup::createPopup(), kTagBetRecord);
}

void MessageInterfaceManager::ShowBettingRecordPopup() {
    // PENDING(betting): GameSystem()->ShowPopup(BetRecordPopup::createPopup(), kTagBetRecord);
}

void MessageInterfaceManager::ShowBettingLottoRecordPopup() {
    // PENDING(betting): GameSystem()->ShowPopup(BetLottoRecordPopup::createPopup(), kTagLottoRecord);
}

void MessageInterfaceManager::ShowMoneyRecrodPopup() {
    // PENDING(betting): GameSystem()->ShowPopup(BetMoneyRecordPopup::createPopup(), kTagMoneyRecord);
}

void MessageInterfaceManager::ShowAlarmLottoPopup() {
    // PENDING(betting): GameSystem()->ShowPopup(AlarmLottoPopup::createPopup(), kTagAlarm);
}
