/*
 * Turns touches on the active room's board into an aimed stone. Each touch first goes through
 * colourToAim, which removes the target when it is not the player's turn. With the drag setting on
 * the stone follows the finger; otherwise NormalTouch decides.
 */
#include "room/board/BoardLayer.h"

#include "facade/GameSystemMgr.h"
#include "room/RoomBase.h"
#include "state/PlayerMgr.h"
#include "z4render/node/CCZ4Node.h"

using namespace mirel2d;

BoardLayer* BoardLayer::create() {
    return ccz4CreateNode<BoardLayer>();
}

int BoardLayer::GetRuleBoardId() const {
    return GameSystem()->GetActiveRoomNum();
}

bool BoardLayer::touchDown(Vec2 place) {
    const int colour = colourToAim();
    if (colour == STONE_EMPTY)
        return false;
    const tagPOINTTTYPE point = geometry().nearestTo(place);
    if (GetPlayerMgr()->settings.drag)
        return aimAt(point, colour);
    NormalTouch(point, colour);
    return false;
}

void BoardLayer::touchMoved(Vec2 place) {
    const int colour = colourToAim();
    if (const tagPOINTTTYPE point = geometry().nearestTo(place); colour != STONE_EMPTY && point != m_point)
        aimAt(point, colour);
}

void BoardLayer::NormalTouch(tagPOINTTTYPE point, int colour) {
    // A second touch on the target plays it, but only on a magnified board. This test precedes
    // aimAt, which would replace the target.
    if (GetPressMode() == kPressZoomedIn && point == GameSystem()->GetTargetPoint())
        GameSystem()->PutStone(point.x, point.y);
    else if (!aimAt(point, colour))
        ZoomOut();
}

int BoardLayer::colourToAim() {
    const RoomBase* room = GameSystem()->FindActiveRoom();
    if (room && room->CheckMyTurn())
        return room->GetMyStone();
    HideTarget(true);
    return STONE_EMPTY;
}
