/*
 * Builds one row of the player's item list from an item's spec and from what the player holds,
 * then offers the shop on a press. The row draws its texts and icon once, when it is made. The
 * press doesn't rely on that picture: it looks the holding up again by the stored id, so an item
 * that ran out in the meantime counts as lacking.
 */
#include "ranking/profile/UserInfoPopupItemListItem.h"

#include "facade/GameSystemMgr.h"
#include "ranking/profile/NineInfoLayer.h"
#include "records/shop/GoodsIcon.h"
#include "records/shop/ShopScene.h"
#include "state/ClientTime.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

using namespace mirel2d;

namespace {

// 99 itself is still written as a number; from 100 on the text becomes the one below.
constexpr int kMostShown = 99;
constexpr const char* kMoreThanShown = "99+";

/// Null when the player has none, or its time is over.
const MOBILE_ITEM_DATA* heldItem(int itemId) {
    const MOBILE_ITEM_DATA* entry = GetPlayerMgr()->GetMobileItemDataByItemCode(itemId);
    // An end time equal to a default UTCTime means no end, so it is accepted without a look at the
    // clock. An item that ends exactly now still counts as held.
    const bool held = entry && entry->count > 0 &&
                      (entry->endTime == UTCTime() || entry->endTime >= GetClientTime()->GetUTCTime());
    return held ? entry : nullptr;
}

// The unit gets finer as the end nears: 12 days left gives days alone, 3 days and 5 hours gives
// both, 5 hours gives hours, and less than one hour gives minutes. An item the player lacks reads
// as 0 days.
Z4String itemTimeText(const MOBILE_ITEM_DATA* held) {
    constexpr int kDaysWithoutHours = 10;
    if (!held)
        return tableText("IDSM_ITEM_DAY_FMT", 0);
    const PCTimeSpan left = held->endTime - GetClientTime()->GetUTCTime();
    // The item without an end must be caught here, because the difference computed for it is no
    // real time left.
    if (left.GetDays() > kMostShown || held->endTime == UTCTime())
        return kMoreThanShown;
    if (left.GetDays() >= kDaysWithoutHours)
        return tableText("IDSM_ITEM_DAY_FMT", left.GetDays());
    if (left.GetDays() > 0)
        return tableText("IDSM_ITEM_DAY_FMT2", left.GetDays(), left.GetHour());
    return left.GetHour() > 0 ? tableText("IDS_HOUR_FMT1", left.GetHour())
                              : tableText("IDS_MINUTE_FMT1", left.GetMin());
}

Z4String itemCountText(const MOBILE_ITEM_DATA* held) {
    const int64_t count = held ? held->count : 0;
    return count > kMostShown ? Z4String(kMoreThanShown) : tableText("IDS_ZURIV_CALCPOWER_2", count);
}

} // namespace

UserInfoPopupItemListItem* UserInfoPopupItemListItem::simpleUI(int itemId) {
    const ItemMobileInfo* item = Spec()->itemSpec().GetItemMobileInfo(itemId);
    if (!item)
        return nullptr;
    return makeRow<UserInfoPopupItemListItem>({NineInfoLayer::kFile, "profile_item"},
                                              &UserInfoPopupItemListItem::InitUI, *item);
}

void UserInfoPopupItemListItem::InitUI(const ItemMobileInfo& item) {
    // Only the id is kept, for the lookup at the press.
    m_iItemId = item.id;
    const MOBILE_ITEM_DATA* held = heldItem(item.id);
    const bool timed = item.kind == kItemTimed || item.kind == kItemBoard;
    GameSystemMgr::SetFontString(this, "<text>name", tableText(item.nameId));
    GameSystemMgr::SetFontString(this, "<text>desc", timed ? itemTimeText(held) : itemCountText(held));
    showGoodsIcon(this, "<layer>bg", item.iconFile, held ? item.iconScene : item.iconScene + "_d");
}

void UserInfoPopupItemListItem::onCommand(Ref*, const char* command) {
    pressButton(this, command, {{"<btn>item", [&] { OfferInShop(); }}});
}

void UserInfoPopupItemListItem::OfferInShop() const {
    // An unknown id does nothing, and so does an item that is still held.
    const ItemInfo* item = Spec()->itemSpec().GetItemInfo(m_iItemId);
    if (item && !heldItem(m_iItemId))
        ShopScene::Open(item->kind == kItemBoard ? SHOPITEM_BOARD : SHOPITEM_ITEM);
}
