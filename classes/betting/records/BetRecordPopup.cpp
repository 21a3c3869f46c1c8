/*
 * Feeds the shared wager list with bets and lets the settled ones unfold. GameSystem holds the
 * records; rowFor makes a selectable row for an open bet and a folded row for a settled one. A
 * press on a settled row comes back to ActionItem, which swaps that row for one of the same bet in
 * the other style.
 */
#include "betting/records/BetRecordPopup.h"

#include "betting/records/RecordViews.h"
#include "text/TableText.h"
#include "ui/Making.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

namespace {

constexpr float kFoldingScrollSeconds = 0.1f;

FinalBetItem* settledBetRow(const S_FINALBET_INFO& bet, BetRecordBase::Style style) {
    const char* scene = style == BetRecordBase::Style::Unfolded ? "list_end2" : "list_end1";
    return FinalBetItem::simpleUI(kRecordListArt, scene, bet, style);
}

} // namespace

BetRecordPopup* BetRecordPopup::createPopup() {
    return makePopup<BetRecordPopup>({kRecordListArt, "betting"}, &BetRecordPopup::CreateWin);
}

void BetRecordPopup::SetContents() {
    WagerListPopup::SetContents();
    GameSystemMgr::SetFontString(this, "<text>text", tableText("IDSM_BETRECORD_DESC"));
    GameSystemMgr::SetFontString(this, "<_text>no_betting", tableText("IDSM_NO_BETTING_LIST_MSG"));
}

WagerListPopup::Stored BetRecordPopup::stored(BetListKind kind) const {
    return GameSystem()->GetFinalBetList(kind);
}

void BetRecordPopup::forget(BetListKind kind) {
    GameSystem()->GetFinalBetList(kind) = {};
}

void BetRecordPopup::request(int page, int pageSize, int kinds) {
    GameSystem()->RequestBetRecord(page, pageSize, kinds);
}

WagerRow* BetRecordPopup::rowFor(BetListKind kind, std::size_t index) const {
    const S_FINALBET_INFO& bet = GameSystem()->GetFinalBetList(kind).records[index];
    if (bet.result == BetResult::Open)
        return BettingItem::simpleUI(kRecordListArt, "list_progress", bet);
    return settledBetRow(bet, BetRecordBase::Style::Folded);
}

// A row that is not in the list is ignored. The replacement is made before the old row is removed,
// because it takes its record from that row, and because the list must stay as it is when no
// replacement can be made.
void BetRecordPopup::ActionItem(BetRecordBase* row, BetRecordBase::Style style) {
    const int index = list()->getIndexOfItem(row);
    FinalBetItem* changed = index >= 0 ? settledBetRow(row->record(), style) : nullptr;
    if (!changed)
        return;
    list()->lockUpdateItem();
    // Removal and insertion use the same index, so the bet keeps its place among the others.
    list()->removeItemByIndex(index);
    list()->insertItem(index, changed);
    list()->unlockUpdateItem();
    // An unfolded row carries more lines and may reach out of view, so it is scrolled into sight.
    if (style == BetRecordBase::Style::Unfolded)
        list()->ensureVisibleItem(changed, kFoldingScrollSeconds);
}
