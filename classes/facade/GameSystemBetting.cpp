/*
 * Decides whether a bet can be placed on a section of a game, and sends the requests for betting
 * records. The paged requests are noted before they are sent, so that a page arriving later can be
 * matched to its list.
 */
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "platform_common/money/BettingFormulas.h"
#include "platform_common/money/ZurivPremium.h"
#include "room/RoomBase.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/PlayerMgr.h"

bool GameSystemMgr::CheckBettingCount(int placed) const {
    const USERINFO_C& player = GetPlayerMgr()->GetUserInfo();
    // With a limit of 3, a bet is possible after 0, 1 or 2 placed ones, but not after 3.
    return placed < ZurivPremium::benefitsOf(player).betsPerSection;
}

GameSystemMgr::SectionBettingState GameSystemMgr::PossibleSectionBetting(int roomNum, int section) const {
    const RoomBase* room = FindRoomByRoomNum(roomNum);
    if (!room || !room->GetRoomInfo().bettingRoom || !room->CheckOnGame())
        return kBettingClosed;
    // Only the section that the game's move count falls into takes bets.
    if (section != GetSectionByTotalMove(GetRuleMgr()->GetTotalMove(roomNum)))
        return kBettingWrongSection;
    const auto [unread, countedIndex, placed] = room->GetBetCountInfo();
    // Sections count from 1 and the index from 0. For section 3 the number placed matters only if
    // the index is 2; with another index it belongs to a different section, and the bet is
    // possible.
    return countedIndex != section - 1 || CheckBettingCount(placed) ? kBettingPossible : kBettingLimitReached;
}

void GameSystemMgr::RequestBeMoneyRecord(mirel2d::Node*) {
    GetPacketProcessMan()->REQ_SV_FINALBATTLEBET_INFO(kMaxBoardLines);
}

void GameSystemMgr::RequestBeMoneyRecord9(mirel2d::Node*) {
    GetPacketProcessMan()->REQ_SV_FINALBATTLEBET_INFO(kNineLines);
}

void GameSystemMgr::RequestBetRecord(int page, int pageSize, int lists) {
    m_awaitedBets.note(page);
    GetPacketProcessMan()->SP_REQ_FINALBET_INFO(page, pageSize, lists);
}

void GameSystemMgr::RequestBetLottoRecord(int page, int pageSize, int lists) {
    m_awaitedLottoEntries.note(page);
    GetPacketProcessMan()->SP_REQ_SV_JOIN_LOTTO_INFO(page, pageSize, lists);
}
