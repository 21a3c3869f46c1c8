/*
 * Answers questions about rewards, premium items and item scenes from the player's state and the
 * item tables. The checks change nothing in that state; only CheckProcessBuyMobilePremiumItem does
 * more than answer, as it also shows a notice.
 */
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"
#include "text/TableText.h"

#include <algorithm>

// True means the player already has a silver or gold premium and has been told so; the caller
// should then stop the purchase.
bool GameSystemMgr::CheckProcessBuyMobilePremiumItem(bool fromMailBox) {
    constexpr int kFirstSilverCode = 5, kFirstGoldCode = 7, kLastGoldCode = 8;
    constexpr int kMailBoxTextOffset = 4;
    const int code = GetPlayerMgr()->GetUserInfo().premiumCode;
    if (code < kFirstSilverCode || code > kLastGoldCode)
        return false;
    // Codes 5 and 6 give 1, codes 7 and 8 give 2, and the mailbox adds 4. Code 7 from the mailbox
    // thus picks text 6.
    const int reason = (code < kFirstGoldCode ? 1 : 2) + (fromMailBox ? kMailBoxTextOffset : 0);
    MsgInterfaceMgr()->ShowNoticeSmallPopup(numberedText("IDSM_SHOP_BUY_ERR_", reason), 3);
    return true;
}

bool GameSystemMgr::CheckMailBoxFromReward(int rewardId) const {
    return std::ranges::any_of(GetPlayerMgr()->mails,
                               [&](const MAIL_DATA& mail) { return mail.reward_id == rewardId; });
}

// One premium item in the reward is enough. An unknown reward, or an entry whose item is unknown,
// counts as not premium.
bool GameSystemMgr::CheckMobilePremiumItem(int rewardId) const {
    const MobileItemInfo& items = Spec()->itemSpec();
    const RewardInfo* reward = items.GetRewardInfo(rewardId);
    return reward && std::ranges::any_of(reward->items, [&](const RewardItem& entry) {
               const ItemInfo* item = items.GetItemInfo(entry.itemId);
               return item && (item->kind == kItemPremiumSilver || item->kind == kItemPremiumGold);
           });
}

// Null for a code without a scene, so check before use. The names are literals and must not be
// freed.
const char* GameSystemMgr::GetItemSceneNameByItemCode(int itemCode) {
    static const std::map<int, const char*> kScenes{
        {1300001, "item_plus_500"},     {1300011, "item_plus_1000"},    {1300021, "item_plus_3000"},
        {1300031, "item_plus_5000"},    {1400001, "item_protect_500"},  {1400011, "item_protect_1000"},
        {1400021, "item_protect_3000"}, {1400031, "item_protect_5000"},
    };
    const auto scene = kScenes.find(itemCode);
    return scene == kScenes.end() ? nullptr : scene->second;
}
