#include "betting/FreeChargePopup.h"

#include "betting/BetViews.h"
#include "records/shop/ShopScene.h"
#include "state/MoneyText.h"
#include "state/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

FreeChargePopup* FreeChargePopup::createPopup(int kind, int64_t amount, int count) {
    constexpr int kBetOpen = 5, kStockBetOpen = 6, kTooPoorToPlay = 7;
    return makePopup<FreeChargePopup>({"spr/basic_popup.z4spr", "Free_charge"}, [&](FreeChargePopup& popup) {
        const auto show = [&](Utf8View news, Utf8View guide) {
            showText(&popup, "<text>Free_charge_text1", news);
            showText(&popup, "<text>info2", guide);
        };
        if (kind == kBetOpen || kind == kStockBetOpen)
            show(tableText(kind == kBetOpen ? "IDSM_FREE_REFILL_BETTING" : "IDSM_FREE_REFILL_STOCK"),
                 tableText("IDSM_FREE_REFILL_GUIDE"));
        else if (kind == kTooPoorToPlay)
            show(tableText("IDSM_FREE_REFILL_NOT_ENOUGH_MONEY"), tableText("IDSM_FREE_REFILL_GUIDE2"));
        else if (kind == 1 || kind == 2)
            show(tableText(formatText("IDSM_FREE_CHARGE_%d", kind), MoneyToStringWithG(amount)),
                 tableText("IDSM_FREE_CHARGE_4", count));
        else
            show(numberedText("IDSM_FREE_CHARGE_", kind), tableText("IDSM_FREE_CHARGE_4", count));
    });
}

void FreeChargePopup::onCommand(mirel2d::Ref*, const char* command) {
    pressButton(this, command,
                {{"<btn>close|<btn>confirm", [&] { closePopup(); }},
                 {"<btn>ViewBenefits", [] { ShopScene::Open(SHOPITEM_PREMIUM); }}});
}
