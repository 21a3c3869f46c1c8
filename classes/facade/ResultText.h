#pragma once

#include "facade/GameSystemMgr.h"
#include "rules/KWBDRuleExMgr.h"
#include "rules/RecordResult.h"

/// What the record on that rule board says; undecided for a board that is not open.
inline RecordResult resultOnBoard(int boardId) {
    RecordResult result;
    GetRuleMgr()->GetResult(boardId, result.winner, result.reason, result.score);
    return result;
}

inline Z4String resultText(const RecordResult& result) {
    Z4String text;
    GameSystemMgr::GetZurivResult(static_cast<int>(result.winner), static_cast<int>(result.reason),
                                  static_cast<int>(result.score), text);
    return text;
}
