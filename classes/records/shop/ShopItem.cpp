/*
 * Builds the rows of the shop from table entries and turns a press into a question to the player.
 * A row keeps only the ids of its offers, so askToBuy looks up the offer and compares the balance
 * at the time of the press. Memberships pass through askToBuyPremium first, which can refuse
 * before the same question is reached.
 */
#include "records/shop/ShopItem.h"

#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "platform_common/GFUtil_SV.h"
#include "records/shop/GoodsIcon.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

namespace {

/// Null for one that cannot be bought.
const ShopInfo* offerOnSale(int shopId) {
    const ShopInfo* offer = Spec()->itemSpec().GetShopInfo(shopId);
    // An offer without a code is treated like one that is not in the table, so callers have only
    // null to check.
    return offer && !offer->code.empty() ? offer : nullptr;
}

void askToBuy(int shopId) {
    const ShopInfo* offer = offerOnSale(shopId);
    if (!offer)
        return;
    PlayerMgr& player = *GetPlayerMgr();
    // Every currency other than gold is compared with the diamonds.
    const int64_t money = offer->currency == kPaidInGold ? player.GetUserInfo().money : player.diamonds;
    // A balance equal to the price is enough: for a price of 500, 500 leads to the buying question
    // and 499 to the notice about lacking money.
    if (money >= offer->price)
        MsgInterfaceMgr()->ShowBuyNoticePopup(shopId, false);
    else
        MsgInterfaceMgr()->ShowBuyNoticeLackMoney(shopId);
}

// The checks run in this order and the first that applies ends the press, so at most one refusal
// is shown.
void askToBuyPremium(int shopId) {
    const auto refuse = [](const char* textId) {
        constexpr float kSeconds = 3;
        MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText(textId), kSeconds);
    };
    if (GFUtil_SV::IsQuarvelinSNO(GetPlayerMgr()->GetUserInfo().siteNo))
        return refuse("IDSM_SHOP_BUY_ERR_4");
    // A true result ends the press without a notice from here.
    if (GameSystem()->CheckProcessBuyMobilePremiumItem(false))
        return;
    // If the offer is not on sale, this check is skipped, and askToBuy then does nothing for the
    // same reason.
    if (const ShopInfo* offer = offerOnSale(shopId); offer && GameSystem()->CheckMailBoxFromReward(offer->rewardId))
        return refuse("IDSM_SHOP_BUY_ERR_3");
    askToBuy(shopId);
}

} // namespace

ShopItem* ShopItem::simpleUI(const ShopMobileInfo& offer, SHOPITEM_TYPE tab) {
    // Every tab other than diamonds and boards gets the "item" scene.
    const char* scene = tab == SHOPITEM_CASH ? "cry" : tab == SHOPITEM_BOARD ? "board" : "item";
    return makeRow<ShopItem>({kShopArt, scene}, &ShopItem::InitUI, offer, tab);
}

void ShopItem::InitUI(const ShopMobileInfo& offer, SHOPITEM_TYPE tab) {
    constexpr float kDescriptionSpacing = 1.5f;
    const auto show = [&](const char* label, Utf8View text) {
        return GameSystemMgr::SetFontString(this, label, text);
    };

    m_shopId = offer.id;
    setTag(offer.id);
    showGoodsIcon(this, "<layer>icon", offer.iconFile, offer.iconScene);
    show("<text>name", tableText(offer.nameId));
    // A diamond row ends here: its price goes through a text format with digit grouping, and its
    // description labels are not written.
    if (tab == SHOPITEM_CASH) {
        show("<text>price", tableText("IDSM_SHOP_PRICE_FORMAT", NumToStringByComma(offer.price)));
        return;
    }
    show("<text>price", std::to_string(offer.price));
    const Z4String first = tableText(offer.description1Id), second = tableText(offer.description2Id);
    // A board row has a label for each description. The other rows join both in one label with a
    // line break, and the spacing is set only if that label was found.
    if (tab == SHOPITEM_BOARD) {
        show("<text>desc", first);
        show("<text>desc_sub", second);
    } else if (auto* description = show("<text>desc", formatText("%s\n%s", first, second))) {
        description->setLineSpacing(kDescriptionSpacing);
    }
}

void ShopItem::onCommand(mirel2d::Ref*, const char* command) {
    pressButton(this, command, {{"<btn>btn", [&] { askToBuy(m_shopId); }}});
}

ShopPremiumItem* ShopPremiumItem::simpleUI(const ShopPremiumInfo& offer) {
    return makeRow<ShopPremiumItem>({kShopArt, offer.rowScene.c_str()}, &ShopPremiumItem::InitUI, offer);
}

void ShopPremiumItem::InitUI(const ShopPremiumInfo& offer) {
    m_kind = offer.kind;
    m_shopIds = offer.shopIds;
    setTag(offer.id);
    showGoodsIcon(this, "<layer>Star_icon", offer.iconFile, offer.iconScene);
    // Labels count from 1 and the array from 0, so m_shopIds[0] fills price1. An id without an
    // entry empties its label, so the text from the art does not remain.
    for (size_t i = 0; i < m_shopIds.size(); ++i) {
        const ShopInfo* sale = Spec()->itemSpec().GetShopInfo(m_shopIds[i]);
        GameSystemMgr::SetFontString(this, formatText("<_text>price%d", i + 1),
                                     sale ? std::to_string(sale->price) : "");
    }
    for (size_t i = 0; i < offer.descriptionIds.size(); ++i)
        GameSystemMgr::SetFontString(this, formatText("<text>desc%d", i + 1), tableText(offer.descriptionIds[i]));
}

void ShopPremiumItem::onCommand(mirel2d::Ref*, const char* command) {
    // The first two buttons buy the offers whose prices stand in price1 and price2, so the order
    // of m_shopIds must match the labels.
    pressButton(this, command,
                {{"<btn>btn1", [&] { askToBuyPremium(m_shopIds[0]); }},
                 {"<btn>btn2", [&] { askToBuyPremium(m_shopIds[1]); }},
                 {"<btn>btn3", [&] { MsgInterfaceMgr()->ShowPremiumInfoPopup(m_kind); }}});
}
