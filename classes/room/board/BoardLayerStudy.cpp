/*
 * Adds the record's marks to each redraw and then tells observers about it. Touches either go to
 * the quiz as answers or step the record, depending on `m_interactive`.
 */
#include "room/board/BoardLayerStudy.h"

#include "facade/GameSystemMgr.h"
#include "mirel2d/base/NotificationCenter.h"
#include "room/board/StoneObject.h"
#include "rules/KWBDRuleExMgr.h"

BoardLayerStudy* BoardLayerStudy::create() {
    return ccz4CreateNode<BoardLayerStudy>();
}

void BoardLayerStudy::RefreshUI() {
    // The stones come first, because `StoneObject::ChangeInfo` hides marks and a mark's picture
    // depends on the stone's colour.
    BoardLayerQuiz::RefreshUI();
    const auto marks = std::make_unique<MarkGrid>();
    GetRuleMgr()->GetMark(RULEBOARD_STUDY, *marks);
    for (int x = 0; x < GetBoardLine(); ++x)
        for (int y = 0; y < GetBoardLine(); ++y)
            GetStoneObject(x, y)->ChangeMark((*marks)[x][y]);
    mirel2d::NotificationCenter::getInstance()->postNotification(kRefreshed);
}

bool BoardLayerStudy::touchDown(mirel2d::Vec2 place) {
    if (m_interactive)
        return BoardLayerQuiz::touchDown(place);
    if (GetRuleMgr()->Next(RULEBOARD_STUDY))
        GameSystemMgr::GamePlayTurnSound(0);
    RefreshUI();
    return true;
}

void BoardLayerStudy::touchMoved(mirel2d::Vec2 place) {
    // The quiz's version calls the virtual `touchDown`, which would step the lesson again with
    // every movement of the finger.
    if (m_interactive)
        BoardLayerQuiz::touchMoved(place);
}

BoardLayerQuiz::Verdict BoardLayerStudy::judgeOther(tagPOINTTTYPE point) {
    return GetRuleMgr()->GoinSibling(RULEBOARD_STUDY, point.x, point.y) ? kVariation : kWrong;
}
