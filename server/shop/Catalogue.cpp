#include "server/shop/Catalogue.h"

namespace server {

Catalogue::Catalogue(Server& server) {
    for (const auto& item : readSharedTable<ZURIV_ITEM_DATA>(server))
        AddItemInfo(item);
    for (const auto& reward : readSharedTable<ZURIV_REWARD_DATA>(server))
        AddRewardInfo(reward);
    for (const auto& offer : readSharedTable<ZURIV_SHOP_DATA>(server))
        AddShopInfo(offer);
}

bool Catalogue::isPremiumReward(int rewardId) const {
    return CountInReward(rewardId, kItemPremiumSilver) + CountInReward(rewardId, kItemPremiumGold) > 0;
}

} // namespace server
