#pragma once

#include "room/board/BoardLayerQuiz.h"
#include "rules/RuleBoardId.h"

/// The board of a lesson, with the record's marks. An answer may lead into one of the lesson's variations.
class BoardLayerStudy : public BoardLayerQuiz {
public:
    /// Posted after every redraw.
    static constexpr const char* kRefreshed = "REFRESH_STUDY_UI";

    static BoardLayerStudy* create();

    int GetRuleBoardId() const override { return RULEBOARD_STUDY; }
    void RefreshUI() override;
    /// On, as at first, touches are answers; off, a touch steps the lesson forward.
    void SetInteractive(bool interactive) { m_interactive = interactive; }

protected:
    bool touchDown(mirel2d::Vec2 place) override;
    void touchMoved(mirel2d::Vec2 place) override;
    Verdict judgeOther(tagPOINTTTYPE point) override;

private:
    bool m_interactive = true;
};
