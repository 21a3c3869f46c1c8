#pragma once

#include "room/board/BoardLayerBase.h"
#include "rules/RuleBoardId.h"

/// The replay of a game record. A tap on the left half steps back, one on the right half forward.
class BoardLayerExGibo : public BoardLayerBase {
public:
    static BoardLayerExGibo* create();

    int GetRuleBoardId() const override { return RULEBOARD_GIBO; }

protected:
    bool touchDown(mirel2d::Vec2 place) override;
};
