/*
 * Tells the player about the paid membership: one popup announces when it ends, the other compares
 * its benefits with playing without it. The end time arrives as a number and is split into
 * calendar parts for the text. Every button of the announcement reports it as seen before anything
 * else happens. The comparison takes its figures from the premium data, one record for each
 * column.
 */
#include "ranking/account/MembershipPopups.h"

#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "platform_common/PCTime.h"
#include "platform_common/money/ZurivPremium.h"
#include "records/shop/ShopScene.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"

using namespace mirel2d;

namespace {

/// One column of the table of benefits, which is the server's.
void fillBenefits(CCZ4UILayer* row, const char* column, CPremiumData::ePremiumDataIdx record) {
    // The column name is the suffix of the text controls: line "fee" in column "with" fills
    // "<text>fee_with", and a feePercent of 5 reads "5%".
    const PremiumInfo& benefits = *CPremiumData::GetInstance()->GetPremiumData(record);
    const auto set = [&](const char* line, const Z4String& value) {
        GameSystemMgr::SetFontString(row, formatText("<text>%s_%s", line, column), value);
    };
    set("refill", NumToStringByComma(benefits.refilledMoney));
    set("stake", NumToStringByComma(benefits.stakeLimit));
    set("bet", NumToStringByComma(benefits.sectionBetLimit));
    set("bets", NumToString(benefits.betsPerSection));
    set("fee", formatText("%d%%", benefits.feePercent));
}

} // namespace

PremiumExpirePopup* PremiumExpirePopup::createPopup(int64_t endTime) {
    return makePopup<PremiumExpirePopup>(
        {.file = InfoPopup::kFile, .multiScene = "Membership", .open = ePopupActionType::None, .asks = true},
        &PremiumExpirePopup::InitUI, endTime);
}

void PremiumExpirePopup::InitUI(int64_t endTime) {
    AutoButtonTouchDisableTrue(); // the player has only asked for the lobby
    const tagSYSTEMTIME end = PCTime(endTime).GetSystemTime();
    GameSystemMgr::SetFontString(
        this, "<text>info2", tableText("IDSM_MEMBER_NOTICE", end.year, end.month, end.day, end.hour, end.minute));
}

void PremiumExpirePopup::onCommand(Ref*, const char* command) {
    // Reports the notice as seen, then closes; both ways out of the popup pass through here.
    const auto acknowledge = [&] {
        GetPacketProcessMan()->SP_REQ_NOTICE_PREMIUM();
        closePopup();
    };
    // The popup is already closed when the shop opens, so nothing after acknowledge may touch its
    // members.
    const auto seeBenefits = [&] {
        acknowledge();
        ShopScene::Open(SHOPITEM_PREMIUM);
    };
    pressButton(this, command, {{"<btn>close|<btn>confirm", acknowledge}, {"<btn>ViewBenefits", seeBenefits}});
}

PremiumInfoPopup* PremiumInfoPopup::createPopup(int kind) {
    // Any kind other than kSilverStar is shown as gold.
    const bool silver = kind == kSilverStar;
    return makePopup<PremiumInfoPopup>({.file = kFile,
                                        .multiScene = silver ? "Silver_star_info" : "Gold_star_info",
                                        .open = ePopupActionType::None},
                                       &PremiumInfoPopup::InitUI, silver);
}

void PremiumInfoPopup::InitUI(bool silver) {
    // The scene and its row must be of the same metal, so both are chosen by the same flag;
    // without the list or the row art the popup stays without a table.
    if (auto* row = addRow(silver ? "Silver_star_info_in_aos" : "Gold_star_info_in_aos", "<scroll>2")) {
        // Both metals are compared with the same record, that of a player without membership.
        fillBenefits(row, "without", CPremiumData::kNoPremium);
        fillBenefits(row, "with", silver ? CPremiumData::kMobileSilver : CPremiumData::kMobileGold);
    }
}
