/*
 * Adds up the contents of the received mails and lists one line per total. SetUI() does all of it
 * while the popup is being made: the goods go into a Receipt, which turns its sums into texts, and
 * each text becomes a row. Nothing is read from the player's mails after that, so they may be
 * removed once the popup exists.
 */
#include "ranking/mail/ReceiveNoticePopup.h"

#include "facade/GameSystemMgr.h"
#include "ranking/mail/MailGoods.h"
#include "state/SpecMgr.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/FillList.h"
#include "ui/Making.h"

namespace {

constexpr char kReceiptArt[] = "spr/basic_popup.z4spr";

// Sums first and words later, so that the same item from several mails makes one line. The maps
// are ordered by item id, and so are the lines within each group.
struct Receipt {
    using Amounts = std::map<int, int64_t>; ///< by item id

    int64_t diamonds = 0;
    int64_t gold = 0;
    Amounts premiumDays, boardDays, itemCounts;

    // Diamonds and gold are summed whatever their item id; the rest is kept apart by id.
    // Memberships, boards and timed items add their days, the counted kinds their count: two mails
    // with 7 days of the same board give 14. A kind not named here adds nothing and does not
    // appear in the summary.
    void add(const RewardItem& item, ItemKind kind) {
        if (kind == kItemDiamond)
            diamonds += item.count;
        else if (kind == kItemGold)
            gold += item.count;
        else if (kind == kItemPremiumSilver || kind == kItemPremiumGold)
            premiumDays[item.itemId] += item.days;
        else if (kind == kItemBoard || kind == kItemTimed)
            boardDays[item.itemId] += item.days;
        else if (kind == kItemBetPlus || kind == kItemCounted || kind == kItemBetProtection)
            itemCounts[item.itemId] += item.count;
    }

    std::vector<std::string> lines() const {
        std::vector<std::string> lines;
        const auto addItems = [&](const Amounts& amounts, const char* unitId) {
            for (const auto& [itemId, amount] : amounts) {
                // An item without a mobile record has no name to show, so its line is left out.
                if (const ItemMobileInfo* item = Spec()->itemSpec().GetItemMobileInfo(itemId))
                    lines.push_back(formatText("%s(%d%s)", tableText(item->nameId), amount, tableText(unitId)));
            }
        };
        // The order of these steps is the order on screen: memberships, diamonds, gold, boards and
        // timed items, counted items. A currency that was not received gets no line.
        addItems(premiumDays, "IDSM_DAY");
        if (diamonds > 0)
            lines.push_back(formatText("%s : %s", tableText("IDSM_ITEM_10001_DESC"), NumToStringByComma(diamonds)));
        if (gold > 0)
            lines.push_back(
                formatText("%s : %s", tableText("IDSM_ITEM_10002_DESC"), NumToStringByCommaWithG(gold)));
        addItems(boardDays, "IDSM_DAY");
        addItems(itemCounts, "IDSM_COUNT");
        return lines;
    }
};

CCZ4UILayerEx* makeReceiptLine(const std::string& text) {
    return makeRow<CCZ4UILayerEx>({kReceiptArt, "receive_list"}, [&](CCZ4UILayerEx& row) {
        GameSystemMgr::SetFontString(&row, "<text>select_reason", text);
    });
}

} // namespace

ReceiveNoticePopup* ReceiveNoticePopup::createPopup(const std::vector<int64_t>& mailIds) {
    return makePopup<ReceiveNoticePopup>({kReceiptArt, "receive"}, &ReceiveNoticePopup::SetUI, mailIds);
}

void ReceiveNoticePopup::SetUI(const std::vector<int64_t>& mailIds) {
    Receipt receipt;
    // The goods exist only for this loop, which is enough because add() keeps numbers and no
    // references.
    for (const MailGoods& goods : goodsOfMails(mailIds))
        receipt.add(goods.item, goods.info.kind);
    fillList(this, "<scroll>info", receipt.lines(), makeReceiptLine);
}

void ReceiveNoticePopup::onCommand(mirel2d::Ref*, const char* command) {
    pressButton(this, command, {{"<btn>close|<btn>confirm", [&] { closePopup(); }}});
}
