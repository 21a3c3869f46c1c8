/*
 * Shows the day's problems as small boards and starts the one that is pressed. ClearUI first has
 * the day info assign a problem to each slot, then loads each problem onto its own rule board,
 * draws a thumbnail of it and marks the solved ones. A press runs the other way: the button's
 * number becomes a slot, the assignment is renewed, the slot is stored as the current play and
 * MyosuMgr starts its problem.
 */
#include "records/study/MyosuTodayItem.h"

#include "facade/GameSystemMgr.h"
#include "records/study/CornerView.h"
#include "records/study/StudyRows.h"
#include "room/board/BoardLayerThumbnail.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/MyosuManager.h"
#include "state/SpecMgr.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"
#include "z4render/drawing/CCZ4ClippingLayer.h"

namespace {

/// Each slot has a rule board of its own from here on, which the next row takes over.
constexpr int kFirstPreviewBoard = 10011;
constexpr float kPreviewScale = 0.7f;

} // namespace

MyosuTodayItem* MyosuTodayItem::simpleUI() {
    return makeRow<MyosuTodayItem>({kStudyArt, "today"}, &MyosuTodayItem::ClearUI);
}

void MyosuTodayItem::ClearUI() {
    chooseProblems();
    for (int slot = 0; slot < kSlotCount; ++slot) {
        showPreview(slot);
        GameSystemMgr::ShowZ4Sprite(this, formatText("<scene>check%d", slot + 1),
                                    MyosuMgr()->dayInfo().CheckClearStage(slot));
    }
}

// The day's sequence is brought up to date before it is read. Each level fills two neighbouring
// slots: level 0 gives slots 0 and 1, level 2 gives slots 4 and 5.
void MyosuTodayItem::chooseProblems() {
    UserMyosuDayInfo& day = MyosuMgr()->dayInfo();
    day.UpdateMyosuDaySequence();
    for (int level = 0; level < UserMyosuDayInfo::kLevelCount; ++level) {
        auto &first = m_slots[2 * level], &second = m_slots[2 * level + 1];
        day.GetMyosuDayInfo(level, first.group, first.index, second.group, second.index);
    }
}

void MyosuTodayItem::showPreview(int slot) {
    // Slot 3, for instance, loads onto rule board 10014.
    const int boardId = kFirstPreviewBoard + slot;
    const MyosuInfo* problem = Spec()->GetMyosuInfo(m_slots[slot].group, m_slots[slot].index);
    mirel2d::Node* frame = getControl(formatText("<layer>board%d", slot + 1));
    // The slot stays without a preview if the art lacks its frame, the spec has no such problem or
    // the record does not load. The null test has to precede the use of sgfFile.
    if (!frame || !problem || !MyosuManager::LoadOnRuleBoard(boardId, problem->sgfFile))
        return;
    BoardLayerThumbnail* board = BoardLayerThumbnail::create(boardId);
    showViewPart(*board, GetRuleMgr()->GetViewPart(boardId), frame->getContentSize(), kPreviewScale);
    // The window has the frame's size, so the parts of the scaled board that reach beyond it are
    // cut off.
    auto* window = CCZ4ClippingLayer::createClippingLayer({{0, 0}, frame->getContentSize()}, board);
    window->setIgnoreAnchorPointForPosition(true);
    frame->addChild(window);
}

void MyosuTodayItem::OnClickBoard(int slot) {
    chooseProblems(); // the day may have changed since the boards were drawn
    MyosuMgr()->dayInfo().SetCurrentPlay(slot);
    MyosuMgr()->PlayMyosu(MyosuManager::kDailyProblem, m_slots[slot].group, m_slots[slot].index);
}

void MyosuTodayItem::onCommand(mirel2d::Ref*, const char* command) {
    // The art numbers its buttons from 1 and the slots count from 0, so the first button opens
    // slot 0.
    pressNumberedButton(this, command, "<btn>board", 1, kSlotCount, [&](int number) { OnClickBoard(number - 1); });
}
