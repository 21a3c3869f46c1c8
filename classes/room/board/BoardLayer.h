#pragma once

#include "room/board/BoardLayerBase.h"

/// The board of the active room, in the online game and in the game against the AI. On the player's turn a touch
/// aims a stone; the scene's place button plays it.
class BoardLayer : public BoardLayerBase {
public:
    static BoardLayer* create();

    int GetRuleBoardId() const override;

protected:
    bool touchDown(mirel2d::Vec2 place) override;
    void touchMoved(mirel2d::Vec2 place) override;

private:
    /// The player's colour on the player's turn. Otherwise none, and the target goes away.
    int colourToAim();
    /// A touch while the setting "drag" is off.
    void NormalTouch(tagPOINTTTYPE point, int colour);
};
