#pragma once

#include "platform_common/data/DataFile.h"
#include "platform_common/data/DataRecords.h"

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

struct ItemInfo {
    int id = 0;
    ItemKind kind{};
    std::string code;
};

struct RewardItem {
    int itemId = 0;
    int count = 0;
    int days = 0; ///< how long a board, a timed item or a premium lasts

    bool operator==(const RewardItem&) const = default;
};

/// What a mail, a ranking or a purchase hands out.
struct RewardInfo {
    int id = 0;
    std::vector<RewardItem> items; ///< a count or a number of days that the file lacks is 0
};

struct ShopInfo {
    int id = 0;
    int rewardId = 0;
    GoodsPayType currency{};
    int price = 0;
    std::string code; ///< an offer without one cannot be bought
};

/// The items, rewards and offers that client and servers share. Of two records with one id the first stays; a
/// look-up gives null for an id that is missing.
class MobileItemInfo {
public:
    virtual ~MobileItemInfo() = default;

    /// False at the first file that cannot be read; what was read before it stays.
    virtual bool LoadData();
    virtual void Clear();

    void AddItemInfo(const ZURIV_ITEM_DATA& record);
    void AddRewardInfo(const ZURIV_REWARD_DATA& record);
    void AddShopInfo(const ZURIV_SHOP_DATA& record);

    const ItemInfo* GetItemInfo(int id) const { return findInfo(m_items, id); }
    const RewardInfo* GetRewardInfo(int id) const { return findInfo(m_rewards, id); }
    const ShopInfo* GetShopInfo(int id) const { return findInfo(m_offers, id); }
    /// The first offer with exactly this code; -1 when there is none.
    int GetShopIDByItemCode(std::string_view code) const;
    /// The first offer with this code in any letter case.
    const ShopInfo* GetShopInfoByItemCode(std::string_view code) const;

    /// How many items of a kind a reward holds, such as its gold; 0 for an unknown reward.
    int64_t CountInReward(int rewardId, ItemKind kind) const;

private:
    std::map<int, ItemInfo> m_items;
    std::map<int, RewardInfo> m_rewards;
    std::map<int, ShopInfo> m_offers;
};
