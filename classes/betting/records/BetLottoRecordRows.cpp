/*
 * Fills the rows of lotto entries. simpleUI has a row made and set up by show, which stores the
 * record before the row's own ClearUI reads it. Both kinds of row write their common part through
 * showEntry and then add their date and marks.
 */
#include "betting/records/BetLottoRecordRows.h"

#include "betting/records/RecordViews.h"
#include "facade/GameSystemMgr.h"
#include "rules/Stone.h"
#include "text/DateText.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/Making.h"

void BetLottoRecordBase::show(const S_JOIN_LOTTO_INFO& record, Type type) {
    m_record = record;
    SetType(type);
    ClearUI();
}

// Any textChoice other than 0 takes the second wording, which becomes the last part of the info
// line. A payout of 0 is written as a dash instead of an amount.
void BetLottoRecordBase::showEntry() {
    const Z4String origin = tableText(m_record.textChoice == 0 ? "IDSM_BETLOTTO_TEXT1" : "IDSM_BETLOTTO_TEXT2");
    RefreshUI();
    showRecordPlayers(this, m_record.playerNickname);
    showRecordText(this, "<text>info2",
                   tableText("IDSM_BETLOTTO_TEXT3", +m_record.firstNumber, +m_record.secondNumber, origin));
    showRecordText(this, "<text>total2", m_record.payout == 0 ? Z4String("-") : roundedGoldText(m_record.payout));
}

BettingLottoItem* BettingLottoItem::simpleUI(const char* file, const char* scene, const S_JOIN_LOTTO_INFO& record) {
    return makeRow<BettingLottoItem>({file, scene}, &BettingLottoItem::show, record, Type::Open);
}

// An open entry has a dash where a settled one has its date. STONE_EMPTY is neither black nor
// white, so it hides both colour marks.
void BettingLottoItem::ClearUI() {
    showEntry();
    GameSystemMgr::SetFontString(this, "<text>date2", "-");
    showBackedColour(this, STONE_EMPTY);
}

FinalBetLottoItem* FinalBetLottoItem::simpleUI(const char* file, const char* scene,
                                               const S_JOIN_LOTTO_INFO& record) {
    return makeRow<FinalBetLottoItem>({file, scene}, &FinalBetLottoItem::show, record, Type::Settled);
}

void FinalBetLottoItem::ClearUI() {
    showEntry();
    showRecordText(this, "<text>date2", listDateText(record().time));
    showResultMark(this, record().result);
}
