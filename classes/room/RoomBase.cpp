#include "room/RoomBase.h"

#include "platform_common/GameTerms.h"
#include "rules/KWBDRuleExMgr.h"

RoomBase::~RoomBase() {
    KWBDRuleExMgr::sharedClass()->Close(GetRoomNum());
}

bool RoomBase::Initialize(const ROOMINFO& info) {
    m_roomInfo = info;
    return KWBDRuleExMgr::sharedClass()->Open(GetRoomNum());
}

int RoomBase::GetBoardLines() const {
    return BoardLineInfo::GetBoardLineNumByIndex(m_roomInfo.boardLineIndex);
}

double RoomBase::GetWinnerRate(int moveNum) const {
    if (m_roomInfo.state == RoomState::Ended && m_roomInfo.isLiveMatch) {
        unsigned winner = 0, reason = 0, score = 0;
        KWBDRuleExMgr::sharedClass()->GetResult(GetRoomNum(), winner, reason, score);
        return winner == STONE_BLACK ? 99.0 : 1.0;
    }
    if (m_winRateMap.empty())
        return 0;
    const auto rate = m_winRateMap.find(moveNum);
    return (rate != m_winRateMap.end() ? *rate : *m_winRateMap.rbegin()).second;
}
