/*
 * Takes answers only from the part of the board set for the problem, and shows a wrong answer as a
 * stone.
 */
#include "room/board/BoardLayerMyosu.h"

#include "rules/KWBDRuleExMgr.h"
#include "z4render/node/CCZ4Node.h"

namespace {

/// The middle line belongs to both sides.
bool isOnSide(int line, ViewSide side) {
    // On 19 lines the middle is 9, counted from 0.
    constexpr int middle = kMaxBoardLines / 2;
    return side == VIEW_WHOLE || (side == VIEW_LOW ? line <= middle : line >= middle);
}

} // namespace

BoardLayerMyosu* BoardLayerMyosu::create() {
    return ccz4CreateNode<BoardLayerMyosu>();
}

bool BoardLayerMyosu::IsInCheckArea(int x, int y) const {
    return isOnSide(x, m_viewPart.x) && isOnSide(y, m_viewPart.y);
}

BoardLayerQuiz::Verdict BoardLayerMyosu::judgeOther(tagPOINTTTYPE point) {
    GetRuleMgr()->Put(RULEBOARD_MYOSU, point.x, point.y, GetNextColour(), 0, false);
    // With this verdict `Chacksu` does not advance the record.
    return kWrong;
}
