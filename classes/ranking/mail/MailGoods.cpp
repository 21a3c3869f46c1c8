#include "ranking/mail/MailGoods.h"

#include <unordered_map>

#include "SingletonPack.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"

std::vector<MailGoods> goodsOfMails(const std::vector<int64_t>& mailIds) {
    const MobileItemSpec& catalogue = Spec()->itemSpec();
    std::unordered_map<int64_t, const MAIL_DATA*> mailsById;
    for (const MAIL_DATA& mail : GetPlayerMgr()->mails)
        mailsById.emplace(+mail.mail_unique, &mail);

    std::vector<MailGoods> goods;
    for (const int64_t id : mailIds) {
        const auto mail = mailsById.find(id);
        const RewardInfo* reward =
            mail != mailsById.end() ? catalogue.GetRewardInfo(mail->second->reward_id) : nullptr;
        if (!reward)
            continue;
        for (const RewardItem& item : reward->items) {
            if (const ItemInfo* info = catalogue.GetItemInfo(item.itemId))
                goods.push_back({*mail->second, item, *info});
        }
    }
    return goods;
}
