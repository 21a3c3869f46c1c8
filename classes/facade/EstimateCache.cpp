#include "facade/EstimateCache.h"

#include "rules/KWBDRuleExMgr.h"

EstimateCache::Position EstimateCache::Position::of(int boardId) {
    KWBDRuleExMgr& rules = *GetRuleMgr();
    Position position{boardId,
                      rules.GetBoardSize(boardId),
                      rules.GetCurrMove(boardId),
                      rules.GetGameTurn(boardId),
                      rules.GetCaptured(boardId, STONE_BLACK),
                      rules.GetCaptured(boardId, STONE_WHITE),
                      rules.GetDum(boardId),
                      {}};
    rules.GetBoard(boardId, position.stones);
    return position;
}

const CALCRESULT2* EstimateCache::find(int boardId) const {
    return m_answered == Position::of(boardId) ? &m_answer : nullptr;
}

void EstimateCache::noteRequest(int boardId) {
    m_asked = Position::of(boardId);
}

void EstimateCache::store(const CALCRESULT2& answer) {
    m_answered = m_asked;
    m_answer = answer;
}
