/*
 * Steps the replayed record one move per tap, with a sound only when it moved.
 */
#include "room/board/BoardLayerExGibo.h"

#include "rules/KWBDRuleExMgr.h"
#include "z4render/node/CCZ4Node.h"

BoardLayerExGibo* BoardLayerExGibo::create() {
    return ccz4CreateNode<BoardLayerExGibo>();
}

bool BoardLayerExGibo::touchDown(mirel2d::Vec2 place) {
    // Adding the margin measures from the skin's edge.
    const bool back = place.x + geometry().margin() < BoardGeometry::kSide / 2;
    if (back ? GetRuleMgr()->Prev(RULEBOARD_GIBO) : GetRuleMgr()->Next(RULEBOARD_GIBO))
        playMoveSound();
    RefreshUI();
    return false;
}
