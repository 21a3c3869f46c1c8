/*
 * Loads items, rewards and offers from pairs of tables and hands out pointers to the joined
 * entries. In each pair the shared records go into the base class, then every detail record looks
 * up its partner by id and is stored with a copy of it. The entries live in maps, so a walk over
 * them runs by id. Pointers given out are valid until the next Clear, with which LoadData also
 * begins.
 */
#include "state/MobileItemSpec.h"

#include <algorithm>

namespace {

/// Adds nothing unless both files can be read.
template <class Shared, class Detail>
bool addJoinedRecords(MobileItemSpec& spec, void (MobileItemInfo::*addShared)(const Shared&),
                      void (MobileItemSpec::*addDetail)(const Detail&)) {
    std::vector<Shared> shared;
    std::vector<Detail> details;
    if (!LoadExcelDataByVector(Shared::kFile, shared) || !LoadExcelDataByVector(Detail::kFile, details))
        return false;
    // The shared records must all be in before the details, which are dropped when their id is not
    // found.
    for (const Shared& record : shared)
        (spec.*addShared)(record);
    for (const Detail& record : details)
        (spec.*addDetail)(record);
    return true;
}

} // namespace

bool MobileItemSpec::LoadData() {
    Clear();
    // Stops at the first pair that cannot be read. Pairs joined before it stay, so after a false
    // result the spec may be partly filled.
    return addJoinedRecords(*this, &MobileItemInfo::AddItemInfo, &MobileItemSpec::AddMobileItemInfo) &&
           addJoinedRecords(*this, &MobileItemInfo::AddRewardInfo, &MobileItemSpec::AddMobileRewardInfo) &&
           addJoinedRecords(*this, &MobileItemInfo::AddShopInfo, &MobileItemSpec::AddMobileShopInfo);
}

void MobileItemSpec::Clear() {
    // The base class name is needed here; a plain Clear() would call this override again without
    // end.
    MobileItemInfo::Clear();
    m_shownItems.clear();
    m_shownRewards.clear();
    m_shownOffers.clear();
}

void MobileItemSpec::AddMobileItemInfo(const ZURIV_ITEM_MOBILE_DATA& detail) {
    // As with rewards and offers below, emplace keeps the first entry, so a second detail record
    // with the same id changes nothing.
    if (const ItemInfo* item = GetItemInfo(detail.id))
        m_shownItems.emplace(item->id, ItemMobileInfo{*item, detail.order, detail.nameId.utf8(),
                                                      detail.iconFile.utf8(), detail.iconScene.utf8()});
}

void MobileItemSpec::AddMobileRewardInfo(const ZURIV_REWARD_MOBILE_DATA& detail) {
    if (const RewardInfo* reward = GetRewardInfo(detail.id))
        m_shownRewards.emplace(reward->id, RewardMobileInfo{*reward, detail.nameId.utf8(), detail.iconFile.utf8(),
                                                            detail.iconScene.utf8()});
}

void MobileItemSpec::AddMobileShopInfo(const ZURIV_SHOP_MOBILE_DATA& detail) {
    if (const ShopInfo* offer = GetShopInfo(detail.id))
        m_shownOffers.emplace(offer->id, ShopMobileInfo{*offer, detail.order, detail.category.utf8(),
                                                        detail.nameId.utf8(), detail.description1Id.utf8(),
                                                        detail.description2Id.utf8(), detail.questionNameId.utf8(),
                                                        detail.iconFile.utf8(), detail.iconScene.utf8()});
}

std::vector<const ItemMobileInfo*> MobileItemSpec::itemsInOrder() const {
    std::vector<const ItemMobileInfo*> items;
    for (const auto& [id, item] : m_shownItems)
        items.push_back(&item);
    // Equal order keys stay sorted by id: ids 5, 6 and 7 with the keys 2, 1 and 2 come out as 6,
    // 5, 7.
    std::ranges::stable_sort(items, {}, &ItemMobileInfo::order);
    return items;
}

void MobileItemSpec::GetShopItemByCategory(std::string_view category, Offers& offers) const {
    offers.clear();
    for (const auto& [id, offer] : m_shownOffers) {
        if (offer.category == category)
            offers.push_back(&offer);
    }
}

void MobileItemSpec::AddShopItemByCategory(std::string_view category, Offers& offers) const {
    // A list of its own, because GetShopItemByCategory empties the one it is given and would lose
    // the offers gathered so far.
    Offers added;
    GetShopItemByCategory(category, added);
    offers.insert(offers.end(), added.begin(), added.end());
    std::ranges::stable_sort(offers, {}, &ShopMobileInfo::order);
}
