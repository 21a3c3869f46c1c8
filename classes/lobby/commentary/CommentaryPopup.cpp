/*
 * Lists the remarks on one move of the current game scene and steps between the moves that have
 * any. The move number is the only state: opening, Prev and Next set it, and UpdateUI rebuilds the
 * whole list from it. The remarks stay in the scene's guide map, which is ordered by move and can
 * hold several for one move.
 */
#include "lobby/commentary/CommentaryPopup.h"

#include "facade/GameSystemMgr.h"
#include "lobby/commentary/CommentaryListItem.h"
#include "room/online/GameScene.h"
#include "rules/KWBDRuleExMgr.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Gliding.h"
#include "ui/Making.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

using namespace mirel2d;

namespace {

/// The theme's red and black for words on a card.
constexpr Color4B kMoveNumberColor{158, 56, 36, 255};
constexpr Color4B kRemarkColor{38, 48, 47, 255};

} // namespace

CommentaryPopup* CommentaryPopup::createPopup() {
    return makePopup<CommentaryPopup>({.file = "spr/zuriv_matching.z4spr",
                                       .multiScene = "exposition",
                                       .dimmed = false,
                                       .open = ePopupActionType::None},
                                      [](CommentaryPopup& popup) {
                                          popup.CreateWin();
                                          popup.InitPopup();
                                      });
}

void CommentaryPopup::CreateWin() {
    riseIntoPlace(*this);
}

void CommentaryPopup::InitPopup() {
    // The starting move is the total of the active room, which need not have a remark.
    m_moveNum = GetRuleMgr()->GetTotalMove(GameSystem()->GetActiveRoomNum());
    UpdateUI();
}

CCZ4ScrollLayer* CommentaryPopup::GetChatList() const {
    return getControlAs<CCZ4ScrollLayer>("<scroll>chat_list");
}

void CommentaryPopup::UpdateUI() {
    CCZ4ScrollLayer* list = GetChatList();
    if (!list)
        return;
    // The list is emptied before the scene is looked up, so without a scene no old remarks remain.
    list->removeAllItems();
    const GameScene* scene = GameScene::current();
    if (!scene)
        return;
    list->addItem(CommentaryListItem::simpleUI(kMoveNumberColor, tableText("IDS_REFERENCETEXT", m_moveNum)));
    for (auto [remark, end] = scene->GetGuideMap().equal_range(m_moveNum); remark != end; ++remark)
        list->addItem(CommentaryListItem::simpleUI(kRemarkColor, remark->second.text.utf8()));
    // The heading is always the first item, so a count of one means that the move has no remarks.
    if (list->getItemCount() == 1)
        list->addItem(CommentaryListItem::simpleUI(kRemarkColor, tableText("commentary_none")));
}

void CommentaryPopup::OnClickPrev() {
    const GameScene* scene = GameScene::current();
    if (!scene)
        return;
    // lower_bound gives the first remark on this move or a later one, so the one before it belongs
    // to an earlier move. With remarks on moves 10 and 25, Prev goes from 30 to 25 and then to 10,
    // where it stays.
    if (const auto notEarlier = scene->GetGuideMap().lower_bound(m_moveNum);
        notEarlier != scene->GetGuideMap().begin()) {
        m_moveNum = std::prev(notEarlier)->first;
        UpdateUI();
    }
}

void CommentaryPopup::OnClickNext() {
    const GameScene* scene = GameScene::current();
    if (!scene)
        return;
    // upper_bound passes over all remarks on the current move. With several on move 10 and one on
    // 25, a single press goes from 10 to 25. After the last one nothing changes.
    if (const auto later = scene->GetGuideMap().upper_bound(m_moveNum); later != scene->GetGuideMap().end()) {
        m_moveNum = later->first;
        UpdateUI();
    }
}

void CommentaryPopup::onCommand(Ref*, const char* command) {
    pressButton(this, command,
                {{"<btn>previous_question", [&] { OnClickPrev(); }, Click::Silent},
                 {"<btn>next_question", [&] { OnClickNext(); }, Click::Silent},
                 {"<btn>close|<btn>room_chat_close_back", [&] { closePopup(); }, Click::Silent}});
}
