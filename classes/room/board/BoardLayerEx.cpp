/*
 * Opens a rule board under the view's own id, loads it with the source's record and moves it to a
 * starting position, so that touches put stones there and not on the source. The first move put by
 * touch is remembered, because the numbering starts from it.
 */
#include "room/board/BoardLayerEx.h"

#include "facade/GameSystemMgr.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/PlayerMgr.h"

using namespace mirel2d;

BoardLayerEx* BoardLayerEx::create(int ownId) {
    auto* board = makeAutoreleased<BoardLayerEx>(ownId);
    return board->init() ? board : nullptr;
}

BoardLayerEx::~BoardLayerEx() {
    if (KWBDRuleExMgr* rules = KWBDRuleExMgr::existing())
        rules->Close(m_ownId);
}

bool BoardLayerEx::init() {
    ReFreshBDRule();
    return BoardLayerBase::init();
}

int BoardLayerEx::sourceId() const {
    if (m_ownId == RULEBOARD_GIBO_NOABOGI)
        return RULEBOARD_GIBO;
    return m_ownId == RULEBOARD_MYOSU_NOABOGI ? RULEBOARD_MYOSU : GameSystem()->GetActiveRoomNum();
}

void BoardLayerEx::ReFreshBDRule() {
    KWBDRuleExMgr& rules = *GetRuleMgr();
    const int source = sourceId();
    // Cleared before the copy, so that no old numbering is left when the record cannot be read.
    m_firstOwnMove = 0;
    rules.Open(m_ownId);
    // As text, because the blob has no setup stones.
    if (std::string record; !rules.GetSgf(source, record) || !rules.SetSgf(m_ownId, record))
        return;
    if (source == RULEBOARD_MYOSU)
        MoveN(0);
    else if (rules.IsLastMove(source))
        MoveLast();
    else
        rules.Play(m_ownId, rules.GetCurrNode(source));
}

int BoardLayerEx::shownNumber(int moveNumber) const {
    // With 31 as the first own move, move 33 shows 3, while move 30 gives 0.
    return m_firstOwnMove > 0 ? moveNumber - m_firstOwnMove + 1 : 0;
}

bool BoardLayerEx::touchDown(Vec2 place) {
    const bool dragging = GetPlayerMgr()->settings.drag;
    if (dragging)
        touchMoved(place);
    else
        touchLifted(place);
    // Without dragging the stone is already down, so the touch is not followed further.
    return dragging;
}

void BoardLayerEx::touchMoved(Vec2 place) {
    aimAt(geometry().nearestTo(place), GetRuleMgr()->GetGameTurn(m_ownId));
}

void BoardLayerEx::touchLifted(Vec2 place) {
    KWBDRuleExMgr& rules = *GetRuleMgr();
    const auto [x, y] = geometry().nearestTo(place);
    if (!rules.Put(m_ownId, x, y, STONE_TO_MOVE, 0, true))
        return;
    // Going back before the first own stone restarts the count: with 31 remembered, a stone put as
    // move 29 becomes number 1.
    if (const int move = rules.GetCurrMove(m_ownId); m_firstOwnMove < 1 || m_firstOwnMove > move)
        m_firstOwnMove = move;
    playMoveSound();
    RefreshUI();
}
