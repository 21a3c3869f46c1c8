/*
 * Follows each mail id to its reward and on to the reward's items, giving one entry per known
 * item.
 */
#include "ranking/mail/MailGoods.h"

#include "SingletonPack.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"

std::vector<MailGoods> goodsOfMails(const std::vector<int64_t>& mailIds) {
    const MobileItemSpec& catalogue = Spec()->itemSpec();
    std::vector<MailGoods> goods;
    for (const int64_t id : mailIds) {
        const MAIL_DATA* mail = GetPlayerMgr()->FindMailDataByUnique(id);
        const RewardInfo* reward = mail ? catalogue.GetRewardInfo(mail->reward_id) : nullptr;
        if (!reward)
            continue;
        for (const RewardItem& item : reward->items) {
            // The mail is copied and so outlives its removal from the player's list; item and info
            // stay references into the catalogue.
            if (const ItemInfo* info = catalogue.GetItemInfo(item.itemId))
                goods.push_back({*mail, item, *info});
        }
    }
    return goods;
}
