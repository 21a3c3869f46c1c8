#pragma once

#include "room/board/BoardLayerBase.h"

/// The try-out board: a copy of another rule board, on which the player plays both colours. The copy lives as long
/// as the view.
class BoardLayerEx : public BoardLayerBase {
public:
    /// The id says what is copied: `RULEBOARD_NOABOGI` the active room, `RULEBOARD_GIBO_NOABOGI` the replay,
    /// `RULEBOARD_MYOSU_NOABOGI` the problem.
    static BoardLayerEx* create(int ownId);
    explicit BoardLayerEx(int ownId) : m_ownId(ownId) {}
    ~BoardLayerEx() override;
    bool init() override;

    int GetRuleBoardId() const override { return m_ownId; }
    /// Copies the source again, which forgets what was tried. A problem starts at its first position, the others
    /// where their source stands.
    void ReFreshBDRule();
    /// Whether a stone was tried, so that there are numbers to show.
    bool IsEnableShowCount() const { return m_firstOwnMove > 0; }

protected:
    bool touchDown(mirel2d::Vec2 place) override;
    void touchMoved(mirel2d::Vec2 place) override;
    void touchLifted(mirel2d::Vec2 place) override;
    void touchOver() override { HideTarget(true); }
    bool marksTarget() const override { return false; }
    /// The player's own stones count from 1.
    int shownNumber(int moveNumber) const override;

private:
    int sourceId() const;

    int m_ownId;
    int m_firstOwnMove = 0; ///< 0 until a stone is tried.
};
