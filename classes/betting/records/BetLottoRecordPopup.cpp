/*
 * Feeds the shared wager list with lotto entries. GameSystem keeps the records by kind: request
 * asks for more of them, stored and forget read and empty them, and rowFor turns one of them into
 * a row.
 */
#include "betting/records/BetLottoRecordPopup.h"

#include "betting/records/BetLottoRecordRows.h"
#include "betting/records/RecordViews.h"
#include "flow/cSceneManager.h"
#include "ui/Making.h"

BetLottoRecordPopup* BetLottoRecordPopup::createPopup() {
    return makePopup<BetLottoRecordPopup>({kRecordListArt, "luck"}, &BetLottoRecordPopup::CreateWin);
}

WagerListPopup::Stored BetLottoRecordPopup::stored(BetListKind kind) const {
    return GameSystem()->GetLottoList(kind);
}

void BetLottoRecordPopup::forget(BetListKind kind) {
    GameSystem()->GetLottoList(kind) = {};
}

void BetLottoRecordPopup::request(int page, int pageSize, int kinds) {
    GameSystem()->RequestBetLottoRecord(page, pageSize, kinds);
}

// The index is not checked, so it must lie within the records of that kind. An entry that is still
// open gets the row that can be selected; every other result gets the settled row.
WagerRow* BetLottoRecordPopup::rowFor(BetListKind kind, std::size_t index) const {
    const S_JOIN_LOTTO_INFO& entry = GameSystem()->GetLottoList(kind).records[index];
    if (entry.result == BetResult::Open)
        return BettingLottoItem::simpleUI(kRecordListArt, "list_betlotto_progress", entry);
    return FinalBetLottoItem::simpleUI(kRecordListArt, "list_betlotto", entry);
}

// This list is also opened from inside a room, and no way leads from there into another.
bool BetLottoRecordPopup::mayWatch() const {
    return GetSceneMgr()->getCurSceneEnum() != SCENE_GAME;
}
