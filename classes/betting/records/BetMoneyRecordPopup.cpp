/*
 * Lists the player's games for a stake, one board size at a time. CreateWin subscribes to changes,
 * shows what GameSystem already holds and sends a request; the notification that follows calls
 * RefreshUI, which fills the list from the stored games of the chosen size. A change of tab sends
 * its own request and waits for the same notification.
 */
#include "betting/records/BetMoneyRecordPopup.h"

#include "betting/records/BetMoneyItem.h"
#include "betting/records/RecordViews.h"
#include "dispatch/Notifications.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Controls.h"
#include "ui/FillList.h"
#include "ui/Making.h"
#include "z4render/sprite/CCZ4Sprite.h"

BetMoneyRecordPopup* BetMoneyRecordPopup::createPopup() {
    return makePopup<BetMoneyRecordPopup>({kRecordListArt, "wager"}, &BetMoneyRecordPopup::CreateWin);
}

void BetMoneyRecordPopup::CreateWin() {
    // Listening starts before the request goes out, so that its answer cannot be missed.
    m_listening.notification(Notification::kBetRecordsChanged, &BetMoneyRecordPopup::RefreshUI);
    SetContents();
    GetPacketProcessMan()->REQ_SV_FINALBATTLEBET_INFO(m_boardLines);
}

void BetMoneyRecordPopup::SetContents() {
    GameSystemMgr::SetFontString(this, "<text>text", tableText("IDSM_BETMONEYRECORD_DESC"));
    GameSystemMgr::SetFontString(this, "<_text>no_betting", tableText("IDSM_NO_MONEYBETTING_LIST_MSG"));
    RefresTab();
    RefreshUI();
}

void BetMoneyRecordPopup::RefreshUI(mirel2d::Ref*) {
    const CCZ4ScrollLayer* list =
        fillList(this, "<scroll>scroll", GameSystem()->GetFinalBattleBetList(m_boardLines),
                 [](const S_FINALBATTLE_INFO& game) {
                     return BetMoneyItem::simpleUI(kRecordListArt, "list_end1_ios", game);
                 });
    // The notice for an empty list also appears when fillList returns no list at all.
    GameSystemMgr::ShowZ4Sprite(this, "<scene>no_betting", !list || list->getItemCount() == 0);
}

void BetMoneyRecordPopup::RefresTab() {
    setSpriteScene(this, "<scene>tab1_1", m_boardLines == kMaxBoardLines ? "tab1" : "tab2");
}

// The rows change with the answer.
void BetMoneyRecordPopup::changeBoard(int lines) {
    // The exchange stores the new size and compares the old one with it, so a press on the current
    // tab sends nothing. The size has to be stored before RefresTab and the later RefreshUI, which
    // both read it.
    if (std::exchange(m_boardLines, lines) == lines)
        return;
    RefresTab();
    GetPacketProcessMan()->REQ_SV_FINALBATTLEBET_INFO(lines);
}

void BetMoneyRecordPopup::onCommand(mirel2d::Ref*, const char* command) {
    pressButton(this, command,
                {{"<btn>close|<btn>close_center", [&] { ZeviFinishAction(); }},
                 {"<btn>tab1", [&] { changeBoard(kMaxBoardLines); }},
                 {"<btn>tab2", [&] { changeBoard(kNineLines); }}});
}
