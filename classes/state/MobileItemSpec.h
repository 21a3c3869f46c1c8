#pragma once

#include "platform_common/data/MobileItemInfo.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

// The shared records together with how the client shows them. Members that end in "Id" are ids of the string table.

struct ItemMobileInfo : ItemInfo {
    int order = 0;
    std::string nameId, iconFile;
    std::string iconScene; ///< with "_d" added: the dimmed icon of an item that the player lacks
};

struct RewardMobileInfo : RewardInfo {
    std::string nameId, iconFile, iconScene;
};

struct ShopMobileInfo : ShopInfo {
    int order = 0;
    std::string category; ///< "CASH", "BOARD", "ITEM" or "ITEM_AOSONLY"
    std::string nameId, description1Id, description2Id;
    std::string questionNameId; ///< its name in the question before a purchase
    std::string iconFile, iconScene;
};

/// The items, rewards and offers with their names and icons. A detail record without its shared record is dropped.
class MobileItemSpec : public MobileItemInfo {
public:
    using Offers = std::vector<const ShopMobileInfo*>;

    bool LoadData() override;
    void Clear() override;

    void AddMobileItemInfo(const ZURIV_ITEM_MOBILE_DATA& detail);
    void AddMobileRewardInfo(const ZURIV_REWARD_MOBILE_DATA& detail);
    void AddMobileShopInfo(const ZURIV_SHOP_MOBILE_DATA& detail);

    /// By their order keys.
    std::vector<const ItemMobileInfo*> itemsInOrder() const;
    const ItemMobileInfo* GetItemMobileInfo(int id) const { return findInfo(m_shownItems, id); }
    const RewardMobileInfo* GetRewardMobileInfo(int id) const { return findInfo(m_shownRewards, id); }
    const ShopMobileInfo* GetShopMobileInfo(int id) const { return findInfo(m_shownOffers, id); }

    /// Replaces the list with the category's offers, by shop id.
    void GetShopItemByCategory(std::string_view category, Offers& offers) const;
    /// Adds them, and sorts the whole list by the offers' order keys.
    void AddShopItemByCategory(std::string_view category, Offers& offers) const;

private:
    std::map<int, ItemMobileInfo> m_shownItems;
    std::map<int, RewardMobileInfo> m_shownRewards;
    std::map<int, ShopMobileInfo> m_shownOffers;
};
