/*
 * Shows a piece of news and a line of guidance, both picked by kind while the popup is made. The
 * amount matters only for kRefilled and kNotShortOfGold, and the count only where the guidance
 * tells the refills left. One pair of buttons just closes the popup, the other button closes it
 * and goes on to the shop.
 */
#include "betting/FreeChargePopup.h"

#include "betting/BetViews.h"
#include "state/PlayerMgr.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

FreeChargePopup* FreeChargePopup::createPopup(int kind, int64_t amount, int count) {
    return makePopup<FreeChargePopup>({.file = "spr/basic_popup.z4spr",
                                       .multiScene = "Free_charge",
                                       .open = ePopupActionType::None,
                                       .asks = true},
                                      &FreeChargePopup::InitUI, kind, amount, count);
}

void FreeChargePopup::InitUI(int kind, int64_t amount, int count) {
    const auto show = [&](Utf8View news, Utf8View guide) {
        GameSystemMgr::SetFontString(this, "<text>Free_charge_text1", news);
        GameSystemMgr::SetFontString(this, "<text>info2", guide);
    };
    const Z4String refillsLeft = tableText("IDSM_FREE_CHARGE_4", count);
    switch (kind) {
    case kRefilled:
    case kNotShortOfGold:
        // The kind is part of the text's id: kRefilled, which is 1, reads IDSM_FREE_CHARGE_1.
        // Giving these kinds other values would pick other texts.
        return show(tableText(formatText("IDSM_FREE_CHARGE_%d", kind), MoneyToStringWithG(amount)), refillsLeft);
    case kBetIsOpen:
        return show(tableText("IDSM_FREE_REFILL_BETTING"), tableText("IDSM_FREE_REFILL_GUIDE"));
    case kStockBetIsOpen:
        return show(tableText("IDSM_FREE_REFILL_STOCK"), tableText("IDSM_FREE_REFILL_GUIDE"));
    case kTooPoorToPlay:
        // The guidance depends on the player's current freeRefillsLeft here, not on the count that
        // was passed in.
        return show(
            tableText("IDSM_FREE_REFILL_NOT_ENOUGH_MONEY"),
            tableText(GetPlayerMgr()->freeRefillsLeft > 0 ? "IDSM_FREE_REFILL_GUIDE2" : "IDSM_FREE_CHARGE_3"));
    default:
        // Serves kRefillsUsedUp and also a kind that has no case above, which therefore needs a
        // text under its own number.
        return show(numberedText("IDSM_FREE_CHARGE_", kind), refillsLeft);
    }
}

void FreeChargePopup::onCommand(mirel2d::Ref*, const char* command) {
    // The answer to a refill may come into a game.
    const auto goToShop = [&] {
        closePopup();
        GameSystem()->ShowBenefitsInShop();
    };
    pressButton(this, command,
                {{"<btn>close|<btn>confirm", [&] { closePopup(); }}, {"<btn>ViewBenefits", goToShop}});
}
