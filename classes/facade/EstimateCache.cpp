/*
 * Files estimates under a full snapshot of the board and finds the snapshot for an answer through
 * the order of the requests. noteRequest() keeps the popup's position and the callback that asks
 * for it, and sendWhenFree() has to be called again until the request can go out. Each answer or
 * refusal takes the oldest request off the queue. After a lost connection forgetAwaited() empties
 * that queue, and repeatRequest() marks the popup's position as due again.
 */
#include "facade/EstimateCache.h"

#include "mirel2d/base/Clock.h"
#include "rules/KWBDRuleExMgr.h"

#include <utility>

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

bool EstimateCache::isPossible(int boardId) {
    const int lines = GetRuleMgr()->GetBoardSize(boardId);
    return lines == kMaxBoardLines || lines == kNineLines;
}

const CALCRESULT2* EstimateCache::find(int boardId) const {
    const auto known = m_known.find(Position::of(boardId));
    return known == m_known.end() ? nullptr : &known->second;
}

void EstimateCache::noteRequest(int boardId, std::function<void()> send) {
    m_shown = Position::of(boardId);
    m_send = std::move(send);
    m_isDue = !isAwaited(*m_shown);
    m_isRepeated = false;
    sendWhenFree();
}

bool EstimateCache::isAwaited(const Position& position) const {
    return !m_asked.empty() && m_asked.back() == position && mirel2d::Clock::monotonicSeconds() < m_freeAt;
}

void EstimateCache::sendWhenFree() {
    constexpr double kPatience = 10;
    const double now = mirel2d::Clock::monotonicSeconds();
    // m_isDue is tested first because it is only true once m_shown is set, which the next test
    // dereferences.
    if (!m_isDue || m_known.contains(*m_shown) || now < m_freeAt)
        return;
    m_asked.push_back(*m_shown);
    // A request sent at second 100 holds back the next until 110, or until the queue has run
    // empty.
    m_freeAt = now + kPatience;
    m_isDue = false;
    m_send();
}

bool EstimateCache::store(int boardId, const CALCRESULT2& answer) {
    // With boards 1 and 2 asked for in that order, an answer for board 2 drops the request for
    // board 1.
    while (!m_asked.empty() && m_asked.front().boardId != boardId)
        m_asked.pop_front(); // The server has passed it over.
    if (!m_asked.empty())
        m_known[m_asked.front()] = answer;
    // This removes the entry that was the key just now, so it has to come after the storing.
    return endRequest();
}

bool EstimateCache::endRequest() {
    std::optional<Position> answered;
    if (!m_asked.empty()) {
        answered = m_asked.front();
        m_asked.pop_front();
    }
    if (m_asked.empty())
        m_freeAt = 0;
    return answered == m_shown;
}

void EstimateCache::forgetAwaited() {
    m_asked.clear();
    m_freeAt = 0;
    m_isDue = false;
}

bool EstimateCache::repeatRequest() {
    if (!m_shown || m_known.contains(*m_shown))
        return true;
    // The first call gives true and the second false, until noteRequest() resets the mark. Nothing
    // is sent here; sendWhenFree() does that.
    m_isDue = !std::exchange(m_isRepeated, true);
    return m_isDue;
}
