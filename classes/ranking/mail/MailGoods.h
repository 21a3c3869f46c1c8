#pragma once

#include "platform_common/data/MobileItemInfo.h"
#include "platform_common/records/ShopRecords.h"

#include <vector>

/// One item of a mail's reward.
struct MailGoods {
    MAIL_DATA mail;
    const RewardItem& item;
    const ItemInfo& info;
};

/// What those of the player's mails hold, in their order. Mails, rewards and items that are unknown are left out.
std::vector<MailGoods> goodsOfMails(const std::vector<int64_t>& mailIds);
