/*
 * Turns packed records into three maps keyed by id and answers look-ups on them. A load empties
 * the maps, then takes items, rewards and offers in that order, handing each record to the add
 * method for its type. Rewards name items and offers name rewards by id alone, and loading does
 * not check these links, so a look-up that follows one must allow for a missing id.
 */
#include "platform_common/data/MobileItemInfo.h"

#include "LeadingNumber.h"
#include "STRINGUTIL.h"
#include "platform_common/ElementAt.h"

#include <sstream>

namespace {

// Empty pieces are dropped, not read as 0: "5,,7" gives two numbers, and the 7 moves up to the
// second place.
std::vector<int> commaSeparatedNumbers(const std::string& text) {
    std::vector<int> numbers;
    std::istringstream pieces(text);
    for (std::string piece; std::getline(pieces, piece, ',');) {
        if (!piece.empty())
            numbers.push_back(leadingInt(piece));
    }
    return numbers;
}

template <class Record>
bool addEachRecord(MobileItemInfo& tables, void (MobileItemInfo::*add)(const Record&)) {
    std::vector<Record> records;
    const bool read = LoadExcelDataByVector(Record::kFile, records);
    for (const Record& record : records)
        (tables.*add)(record);
    return read;
}

} // namespace

bool MobileItemInfo::LoadData() {
    Clear();
    return addEachRecord(*this, &MobileItemInfo::AddItemInfo) &&
           addEachRecord(*this, &MobileItemInfo::AddRewardInfo) &&
           addEachRecord(*this, &MobileItemInfo::AddShopInfo);
}

void MobileItemInfo::Clear() {
    m_items.clear();
    m_rewards.clear();
    m_offers.clear();
}

void MobileItemInfo::AddItemInfo(const ZURIV_ITEM_DATA& record) {
    const ItemInfo item{record.id, record.kind, record.code.utf8()};
    m_items.emplace(item.id, item);
}

void MobileItemInfo::AddRewardInfo(const ZURIV_REWARD_DATA& record) {
    const std::vector<int> counts = commaSeparatedNumbers(record.counts.utf8());
    const std::vector<int> days = commaSeparatedNumbers(record.days.utf8());
    RewardInfo reward{record.id, {}};
    for (const int itemId : commaSeparatedNumbers(record.itemIds.utf8())) {
        // The size before the push is this item's place, which pairs it with its count and days.
        // With items "7,8" and counts "3", item 8 gets count 0.
        const auto index = std::ssize(reward.items);
        reward.items.push_back({itemId, valueAt(counts, index), valueAt(days, index)});
    }
    m_rewards.emplace(reward.id, reward);
}

void MobileItemInfo::AddShopInfo(const ZURIV_SHOP_DATA& record) {
    const ShopInfo offer{record.id, record.rewardId, record.currency, record.price, record.code.utf8()};
    m_offers.emplace(offer.id, offer);
}

int MobileItemInfo::GetShopIDByItemCode(std::string_view code) const {
    // The map runs in order of id, so among offers that share a code the lowest id wins, whatever
    // their order in the file.
    for (const auto& [id, offer] : m_offers) {
        if (offer.code == code)
            return id;
    }
    return -1;
}

const ShopInfo* MobileItemInfo::GetShopInfoByItemCode(std::string_view code) const {
    for (const auto& [id, offer] : m_offers) {
        if (std::ranges::equal(offer.code, code, {}, STRINGUTIL::_tolowercase, STRINGUTIL::_tolowercase))
            return &offer;
    }
    return nullptr;
}

int64_t MobileItemInfo::CountInReward(int rewardId, ItemKind kind) const {
    const RewardInfo* reward = GetRewardInfo(rewardId);
    if (!reward)
        return 0;
    int64_t count = 0;
    // An item listed twice counts twice, and an item id without a record adds nothing.
    for (const RewardItem& held : reward->items) {
        const ItemInfo* item = GetItemInfo(held.itemId);
        if (item && item->kind == kind)
            count += held.count;
    }
    return count;
}
