#pragma once

#include "room/board/BoardLayerQuiz.h"
#include "rules/Navigation.h"
#include "rules/RuleBoardId.h"

/// The board of a problem. A wrong stone stays on it, outside the record, until `Retry`.
class BoardLayerMyosu : public BoardLayerQuiz {
public:
    static BoardLayerMyosu* create();

    int GetRuleBoardId() const override { return RULEBOARD_MYOSU; }
    /// The corner that the problem keeps to; answers outside it are not taken.
    void SetViewPart(ViewPart part) { m_viewPart = part; }
    ViewPart GetViewPart() const { return m_viewPart; }
    bool IsInCheckArea(int x, int y) const override;

protected:
    Verdict judgeOther(tagPOINTTTYPE point) override;

private:
    ViewPart m_viewPart;
};
