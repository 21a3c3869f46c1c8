/*
 * Fills the rows of bets. simpleUI has a row made and set up by show, which stores record, type
 * and style before ClearUI reads them. Both row classes write their common part through showGame;
 * a settled row adds odds, payout and result, and when unfolded also the lines of showDetails. Its
 * buttons do not alter the row itself but ask the list popup to put a new one in its place.
 */
#include "betting/records/BetRecordRows.h"

#include "betting/BetViews.h"
#include "betting/records/BetRecordPopup.h"
#include "betting/records/RecordViews.h"
#include "platform_common/money/SectionBetItem.h"
#include "text/DateText.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

namespace {

constexpr std::int64_t kFaceValueUnit = 10'000;

/// The stake times its odds, without bonus and items.
std::int64_t earningsOf(const S_FINALBET_INFO& bet) {
    // A stake of 2,000 at a rate of 185 makes 370,000, which is 3,700 after the division by 100. A
    // lost bet has earned nothing, whatever its odds.
    if (bet.result == BetResult::Lost)
        return 0;
    // Unsigned, since amounts from the wire may overflow.
    return static_cast<std::int64_t>(static_cast<std::uint64_t>(bet.stake) * bet.rateHundredths) / 100;
}

// A bonus counts for a won bet alone; any other result shows it as 0. Amounts from 10,000 up are
// written by NumToStringByComma, smaller ones by MoneyToString.
Z4String betBonusText(const S_FINALBET_INFO& bet) {
    const std::int64_t bonus = bet.result == BetResult::Won ? bet.bonus : 0;
    return formatText("%sG", bonus >= kFaceValueUnit ? NumToStringByComma(bonus) : MoneyToString(bonus));
}

/// Null for an item that the records do not name.
const char* betItemLabel(int code) {
    return SectionBetItem::IsPCPlusItem(code)       ? "IDSM_BETTINGBONUS"
           : SectionBetItem::IsMobilePlusItem(code) ? "IDSM_MOBILE_BETTINGBONUS"
           : SectionBetItem::IsProtectItem(code)    ? "IDSM_PROTECT"
                                                    : nullptr;
}

/// In ten thousands, for those who count in them.
Z4String faceValueText(int code) {
    // Where the table has a word for ten thousand, a value of 50,000 is written as 5; where that
    // word is empty, the whole number is written out.
    const std::int64_t value = SBItem()->GetFaceValue(code);
    return tableText("IDSM_TENTHOUSAND").empty() ? NumToStringByComma(value) : NumToString(value / kFaceValueUnit);
}

// A bet without items gets a dash. Codes that betItemLabel does not know are left out, and the
// separator is added only once some text is there, so that no line starts with it. A void bet gets
// one more text after its items.
std::string betItemsText(const S_FINALBET_INFO& bet) {
    const std::vector<int> codes = SBItem()->GetItemCodeListFromFlags(static_cast<int>(bet.itemFlags));
    if (codes.empty())
        return "-";
    std::string text;
    for (const int code : codes) {
        if (const char* label = betItemLabel(code))
            text += formatText("%s%s%s", text.empty() ? "" : " / ", tableText(label), faceValueText(code));
    }
    if (bet.result == BetResult::Void)
        text += formatText(" %s", tableText("IDS_PLAY_MONEY_RECHARGE"));
    return text;
}

} // namespace

void BetRecordBase::show(const S_FINALBET_INFO& record, Type type, Style style) {
    m_record = record;
    SetType(type);
    SetStyle(style);
    ClearUI();
}

void BetRecordBase::showGame() {
    // The base class has to be named here. A plain call would reach the row's own ClearUI, which
    // calls showGame again, without end.
    WagerRow::ClearUI();
    showRecordPlayers(this, m_record.playerNickname);
    showRecordText(this, "<text>date2", listDateText(m_record.time));
}

BettingItem* BettingItem::simpleUI(const char* file, const char* scene, const S_FINALBET_INFO& record) {
    return makeRow<BettingItem>({file, scene}, &BettingItem::show, record, Type::Open, Style::Plain);
}

void BettingItem::ClearUI() {
    showGame();
    showRecordText(this, "<text>betting_money3", roundedGoldText(record().stake));
    showBackedColour(this, record().colour);
}

FinalBetItem* FinalBetItem::simpleUI(const char* file, const char* scene, const S_FINALBET_INFO& record,
                                     Style style) {
    return makeRow<FinalBetItem>({file, scene}, &FinalBetItem::show, record, Type::Settled, style);
}

void FinalBetItem::ClearUI() {
    const S_FINALBET_INFO& bet = record();
    showGame();
    showRecordText(this, "<text>betting_money3",
                   formatText("%s (%s)", roundedGoldText(bet.stake), multiplierText(bet.rateHundredths)));
    showRecordText(this, "<text>total4", roundedGoldText(bet.payout));
    showResultMark(this, bet.result);
    if (GetStyle() == Style::Unfolded)
        showDetails();
}

void FinalBetItem::showDetails() {
    const S_FINALBET_INFO& bet = record();
    // The label of a value is that of its caption with a 1 added, such as "<text>earn" and
    // "<text>earn1", so the scene needs both.
    const auto showLine = [this](const char* caption, const char* captionId, Utf8View value) {
        GameSystemMgr::SetFontString(this, caption, tableText(captionId));
        showRecordText(this, formatText("%s1", caption).c_str(), value);
    };
    // Any colour other than black is named as white.
    const Z4String colour = tableText(bet.colour == STONE_BLACK ? "IDSM_BLACK" : "IDSM_WHITE");
    showLine("<text>stone", "IDSM_BETRECORD_DESC4",
             tableText("IDSM_BETRECORD_DESC4_1", colour, +bet.detail[0], +bet.detail[1]));
    showLine("<text>earn", "IDSM_BETRECORD_DESC5", NumToStringEx(earningsOf(bet), false, false));
    showLine("<text>betting_bonus", "IDSM_BETRECORD_DESC6", betBonusText(bet));
    showLine("<text>item_bonus", "IDSM_BETRECORD_DESC7", betItemsText(bet));
}

void FinalBetItem::onCommand(mirel2d::Ref*, const char* command) {
    // The row depends on the popup around it to be replaced; if listPopup finds none, the press
    // does nothing.
    if (auto* popup = listPopup<BetRecordPopup>()) {
        pressButton(this, command,
                    {{"<btn>open", [&] { popup->ActionItem(this, Style::Unfolded); }},
                     {"<btn>fold", [&] { popup->ActionItem(this, Style::Folded); }}});
    }
}
