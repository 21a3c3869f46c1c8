#pragma once

#include "room/board/BoardLayerBase.h"

/// What problems and lessons share: the player aims at a point, `Chacksu` judges it against the record's next
/// move, and after a right answer the owner lets the record reply with `UpdateNext`.
class BoardLayerQuiz : public BoardLayerBase {
public:
    enum State : int { kUnset = 0, kSolving = 1, kFailed = 2, kSolved = 3, kInVariation = 5 };
    enum Verdict : int { kNothingToJudge = -1, kRight = 1, kWrong = 2, kVariation = 3 };

    /// Starts solving from the position shown. Returns the colour that the player has.
    int SettingValue();
    /// Judges the point aimed at, and redraws.
    Verdict Chacksu();
    /// Answers for the player, as a hint does.
    void PlayRightMove();
    /// Plays the record's reply. At its end the player has solved it, or failed when that was a variation.
    void UpdateNext();
    /// Back to the first position.
    void Retry();

    /// What the rule board does not know of an attempt.
    struct Attempt {
        int state;
        int nextColour;
        bool isWaiting;
    };
    Attempt attempt() const { return {m_state, m_nextColour, m_waiting}; }
    void Resume(const Attempt& attempt);

    int GetState() const { return m_state; }
    /// Whether the record's reply is still to come; touches do nothing meanwhile.
    bool IsWaiting() const { return m_waiting; }
    void SetWaiting(bool waiting) { m_waiting = waiting; }
    int GetNextColour() const { return m_nextColour; }

protected:
    bool touchDown(mirel2d::Vec2 place) override;
    void touchMoved(mirel2d::Vec2 place) override { touchDown(place); }

    virtual bool IsInCheckArea(int /*x*/, int /*y*/) const { return true; }
    /// Deals with an answer that is not the record's next move: `kWrong`, or `kVariation` once the record is set to
    /// go on with that point.
    virtual Verdict judgeOther(tagPOINTTTYPE point) = 0;

private:
    bool isOver() const { return m_state == kFailed || m_state == kSolved; }

    int m_state = kUnset;
    int m_nextColour = STONE_EMPTY;
    bool m_waiting = false;
};
