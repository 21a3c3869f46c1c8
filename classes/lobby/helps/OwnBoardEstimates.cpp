/*
 * Puts a cached estimate on the board and into the open estimate popup. showKnown notes a request
 * when that fails, and receiveAnswer stores the reply and tries again.
 */
#include "lobby/helps/OwnBoardEstimates.h"

#include "CommProtoMSG.pb.h"
#include "facade/GameSystemMgr.h"
#include "lobby/helps/CalcPowerPopup.h"
#include "platform_common/RecordReader.h"
#include "room/board/BoardLayerBase.h"

#include <bit>

bool OwnBoardEstimates::showKnown(BoardLayerBase& board) {
    if (show(board))
        return true;
    // Also reached when an estimate is cached but the estimate popup is not open, since show needs
    // both.
    m_cache.noteRequest(board.GetRuleBoardId());
    return false;
}

void OwnBoardEstimates::receiveAnswer(BoardLayerBase& board, const ProtoMSG::RES_SV_CALC_POWER_RESULT& answer) {
    const auto estimate = readRecord<CALCRESULT2>(answer.result());
    // An unreadable record or another board's answer is dropped before it can replace the cached
    // estimate.
    if (!estimate || answer.mobile_sub_num() != board.GetRuleBoardId())
        return;
    m_cache.store(*estimate);
    show(board);
}

bool OwnBoardEstimates::show(BoardLayerBase& board) const {
    const CALCRESULT2* estimate = m_cache.find(board.GetRuleBoardId());
    auto* popup = dynamic_cast<CalcPowerPopup*>(GameSystemMgr::FindPopupOn(&m_screen, kTagCalcPower));
    if (!estimate || !popup)
        return false;
    board.ShowEstimate(std::bit_cast<ByteGrid>(estimate->scoreMap));
    popup->SetCalcPowerInfo(*estimate);
    return true;
}
