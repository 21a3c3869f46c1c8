/*
 * Opens the popups for placing bets, for their limits and for the records of bets and money.
 * Placing a bet is the one path with conditions: it needs an active room and a player who is no
 * guest, and then the state of the current section decides between a betting slip, a notice about
 * the limit and nothing. The record popups are opened without such checks.
 */
#include "betting/AlarmLottoPopup.h"
#include "betting/BetNotciePopup.h"
#include "betting/BetViews.h"
#include "betting/SectionBettingInfoPopup.h"
#include "betting/SectionBettingPopup.h"
#include "betting/records/BetLottoRecordPopup.h"
#include "betting/records/BetMoneyRecordPopup.h"
#include "betting/records/BetRecordPopup.h"
#include "betting/records/MoneyRecordSelectPopup.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "platform_common/money/ZurivPremium.h"
#include "room/RoomBase.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"

void MessageInterfaceManager::ShowBetCountOverPopup(int count) {
    GameSystem()->ShowPopup(BetNotciePopup::createPopup(BetNotciePopup::kCountUsedUp, count), kTagBetLimit);
}

void MessageInterfaceManager::ShowBetMoneyOverPopup() {
    GameSystem()->ShowPopup(BetNotciePopup::createPopup(BetNotciePopup::kMoneyUsedUp, 0), kTagBetLimit);
}

void MessageInterfaceManager::ShowPlayBettingPopup() {
    const RoomBase* room = GameSystem()->FindActiveRoom();
    // The room is tested first, so without one the guest check does not run at all.
    if (!room || GameSystem()->ProcessGuestCheck())
        return;
    // In such a room only the players themselves may go on to bet, and spectators are told why
    // they may not.
    if (room->GetRoomInfo().is8DanBetting && !room->CheckGamer()) {
        GameSystem()->Tell(tableText("IDSM_BETTING_ERROR_8DAN_WATCH"));
        return;
    }
    const int roomNum = room->GetRoomNum();
    // Taken once, so that the check for a possible bet and the comparison with the open slip speak
    // of the same section.
    const int section = GetSectionByRoomNum(roomNum);
    // Any state other than the two handled below ends the method without a popup.
    const auto state = GameSystem()->PossibleSectionBetting(roomNum, section);
    if (state == GameSystemMgr::kBettingPossible) {
        // A second slip would cover the stake of the first. One of an earlier round takes no more bets.
        const auto* open = dynamic_cast<SectionBettingPopup*>(GameSystem()->FindPopup(kTagPlayBetting));
        // If the slip for section 2 is open and the game is still in section 2, it stays as it is.
        // Once section 3 has begun, it is removed and a new one made.
        if (open && open->GetSection() == section)
            return;
        GameSystem()->RemovePopup(kTagPlayBetting);
        GameSystem()->ShowPopup(SectionBettingPopup::createPopup(roomNum), kTagPlayBetting);
    } else if (state == GameSystemMgr::kBettingLimitReached) {
        // Only those without premium are told that it would raise the limit.
        if (ZurivPremium::IsPaidPremium(GetPlayerMgr()->GetUserInfo().premiumCode))
            GameSystem()->BettingOverNotify();
        else
            ShowBetCountOverPopup(room->GetBetCountInfo().back());
    }
}

void MessageInterfaceManager::ShowBettingInfoPopup() {
    if (const RoomBase* room = GameSystem()->FindActiveRoom(); room && !GameSystem()->ProcessGuestCheck())
        GameSystem()->ShowPopup(SectionBettingInfoPopup::createPopup(room->GetRoomNum()), kTagBettingInfo);
}

void MessageInterfaceManager::ShowMoneyRecordSelectPopup() {
    // Shares its tag with the betting record popup, while the lotto and money records have tags of
    // their own.
    GameSystem()->ShowPopup(MoneyRecordSelectPopup::createPopup(), kTagBetRecord);
}

void MessageInterfaceManager::ShowBettingRecordPopup() {
    GameSystem()->ShowPopup(BetRecordPopup::createPopup(), kTagBetRecord);
}

void MessageInterfaceManager::ShowBettingLottoRecordPopup() {
    GameSystem()->ShowPopup(BetLottoRecordPopup::createPopup(), kTagLottoRecord);
}

void MessageInterfaceManager::ShowMoneyRecrodPopup() {
    GameSystem()->ShowPopup(BetMoneyRecordPopup::createPopup(), kTagMoneyRecord);
}

void MessageInterfaceManager::ShowAlarmLottoPopup() {
    GameSystem()->ShowPopup(AlarmLottoPopup::createPopup(), kTagGameNews);
}
