/*
 * Holds what rooms have in common: the room's info, its two seats and a rule board kept under the
 * room's number. Initialize opens that board and the destructor closes it, so Initialize must come
 * before the methods that play or read moves. The board answers for moves, captures and results,
 * while the running flags of the two clocks tell whose turn it is.
 */
#include "room/RoomBase.h"

#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "lobby/ResultPopupInfo.h"
#include "platform_common/GameTerms.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"

namespace {

constexpr float kIllegalMoveNoticeSeconds = 2.5f;

} // namespace

RoomBase::~RoomBase() {
    // Asks for an existing manager only, so a room that is destroyed after it does not need one to
    // close its board.
    if (KWBDRuleExMgr* rules = KWBDRuleExMgr::existing())
        rules->Close(GetRoomNum());
}

bool RoomBase::Initialize(const ROOMINFO& info) {
    m_roomInfo = info;
    return GetRuleMgr()->Open(GetRoomNum());
}

int RoomBase::GetBoardLines() const {
    return BoardLineInfo::GetBoardLineNumByIndex(m_roomInfo.boardLineIndex);
}

eStone RoomBase::GetMyStone() const {
    const std::string me = GetPlayerMgr()->GetUserInfo().nickname.utf8();
    // Without a nickname there is nothing to look up on the board, so the player counts as having
    // no colour.
    return me.empty() ? STONE_EMPTY : GetRuleMgr()->GetColourOf(GetRoomNum(), me);
}

GameUser* RoomBase::FindGamer(int colour) {
    // Null for a colour other than black or white, which callers have to test for.
    return colour == STONE_BLACK ? &m_blackGamer : colour == STONE_WHITE ? &m_whiteGamer : nullptr;
}

eStone RoomBase::FindActiveColour() const {
    if (!CheckOnGame())
        return STONE_EMPTY;
    // Empty also during a game, while neither clock runs.
    return m_blackGamer.m_time.isRunning ? STONE_BLACK : m_whiteGamer.m_time.isRunning ? STONE_WHITE : STONE_EMPTY;
}

void RoomBase::ChangeTurn(eStone colour) {
    if (!CheckOnGame())
        return;
    // At most one clock runs afterwards, and FindActiveColour reads the turn from it. A colour
    // that is neither black nor white stops both.
    m_blackGamer.m_time.isRunning = colour == STONE_BLACK;
    m_whiteGamer.m_time.isRunning = colour == STONE_WHITE;
}

BDCLNT RoomBase::MakeBasic() const {
    BDCLNT head{};
    MakeBasic(head);
    return head;
}

bool RoomBase::PlayOwnStone(int x, int y) {
    KWBDRuleExMgr* rules = GetRuleMgr();
    if (rules->Put(GetRoomNum(), x, y, STONE_TO_MOVE, 0, true)) {
        PlayMoveSound();
        return true;
    }
    // Ko and suicide get a notice, as their reason is hard to see on the board. Other refusals
    // just return false.
    const RuleError error = rules->GetLastError(GetRoomNum());
    if (error == RULE_KO || error == RULE_SUICIDE) {
        const char* reason = error == RULE_KO ? "IDSM_PLAY_ILLEGAL_KO" : "IDSM_PLAY_ILLEGAL_SUICIDE";
        MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText(reason), kIllegalMoveNoticeSeconds);
    }
    return false;
}

void RoomBase::PlayMoveSound() const {
    KWBDRuleExMgr* rules = GetRuleMgr();
    int captures = rules->GetLastCaptureCount(GetRoomNum());
    // Away from the last move, the captures are worked out anew for the move now reached, since
    // the sound depends on their number.
    if (!rules->IsLastMove(GetRoomNum())) {
        eStone colour = STONE_EMPTY;
        GameSystemMgr::TurnCaptureStoneCount(GetRoomNum(), rules->GetTotalMove(GetRoomNum()), colour, captures);
    }
    GameSystemMgr::GamePlayTurnSound(captures);
}

RESULT_POPUP_INFO RoomBase::DescribeResult(const RecordResult& result) const {
    RESULT_POPUP_INFO info;
    info.roomNum = GetRoomNum();
    info.winnerColour = static_cast<int>(result.winner);
    info.resultKind = static_cast<int>(result.reason);
    // The record keeps the score in tenths: 65 becomes 6.5.
    info.score = static_cast<float>(result.score) / 10;
    // Without a winning colour the name stays empty.
    if (const GameUser* winner = FindGamer(info.winnerColour))
        info.nickName = winner->m_userInfo.nickname.utf16();
    return info;
}

double RoomBase::GetWinnerRate(int moveNum) const {
    // Once a live match has ended, its result replaces the estimates: 99 if black won, 1
    // otherwise.
    if (m_roomInfo.state == RoomState::Ended && m_roomInfo.isLiveMatch) {
        unsigned winner = 0, reason = 0, score = 0;
        GetRuleMgr()->GetResult(GetRoomNum(), winner, reason, score);
        return winner == STONE_BLACK ? 99.0 : 1.0;
    }
    if (m_winRateMap.empty())
        return 0;
    const auto rate = m_winRateMap.find(moveNum);
    // A move without a rate of its own gets that of the highest move number known: with rates for
    // moves 10 and 20, move 15 gets the one for 20.
    return (rate != m_winRateMap.end() ? *rate : *m_winRateMap.rbegin()).second;
}
