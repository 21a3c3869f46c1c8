/*
 * Runs an attempt as a small state machine beside the rule board's current position. An accepted
 * answer sets `m_waiting`, which blocks aiming and judging until `UpdateNext` clears it. A wrong
 * one sets `kFailed`, and no more answers are taken until the state is set anew.
 */
#include "room/board/BoardLayerQuiz.h"

#include "facade/GameSystemMgr.h"
#include "rules/KWBDRuleExMgr.h"

int BoardLayerQuiz::SettingValue() {
    tagPOINTTTYPE unused;
    m_nextColour = GetRuleMgr()->GetNextTurn(GetRuleBoardId(), unused.x, unused.y);
    m_waiting = false;
    m_state = kSolving;
    return m_nextColour;
}

void BoardLayerQuiz::Resume(const Attempt& attempt) {
    m_state = attempt.state;
    m_nextColour = attempt.nextColour;
    m_waiting = attempt.isWaiting;
}

void BoardLayerQuiz::Retry() {
    m_state = kSolving;
    m_waiting = false;
    HideTarget(true);
    // A record stays in the variation that it was led into, until it is read afresh.
    if (std::string record; GetRuleMgr()->GetSgf(GetRuleBoardId(), record))
        GetRuleMgr()->SetSgf(GetRuleBoardId(), record);
    MoveN(0);
    RefreshUI();
}

bool BoardLayerQuiz::touchDown(mirel2d::Vec2 place) {
    // The touch is claimed, but the aim stays as it is.
    if (m_waiting)
        return true;
    const tagPOINTTTYPE point = geometry().nearestTo(place);
    return !isOver() && IsInCheckArea(point.x, point.y) && aimAt(point, m_nextColour);
}

BoardLayerQuiz::Verdict BoardLayerQuiz::Chacksu() {
    if (!IsShowTarget() || isOver() || m_waiting)
        return kNothingToJudge;
    tagPOINTTTYPE expected = kNoBoardPoint;
    GetRuleMgr()->GetNextTurn(GetRuleBoardId(), expected.x, expected.y);
    const Verdict verdict = m_point == expected ? kRight : judgeOther(m_point);
    if (verdict == kWrong) {
        m_state = kFailed;
        GameSystemMgr::GamePlayTurnSound(0);
    } else {
        if (verdict == kVariation)
            m_state = kInVariation;
        // This plays the player's own stone, for a variation too, since `judgeOther` has already
        // turned the record towards that point.
        GetRuleMgr()->Next(GetRuleBoardId());
        m_waiting = true;
        playMoveSound();
    }
    HideTarget(true);
    m_point = kNoBoardPoint;
    RefreshUI();
    return verdict;
}

void BoardLayerQuiz::PlayRightMove() {
    if (GetRuleMgr()->Next(GetRuleBoardId()))
        playMoveSound();
    m_waiting = true;
    HideTarget(true);
    RefreshUI();
}

void BoardLayerQuiz::UpdateNext() {
    if (GetRuleMgr()->Next(GetRuleBoardId()))
        playMoveSound();
    // Checked even when `Next` found no reply, so a record that ends on the player's own move is
    // settled here too.
    if (IsLast())
        m_state = m_state == kInVariation ? kFailed : kSolved;
    RefreshUI();
    m_waiting = false;
}
