#include "server/shop/Items.h"

#include "platform_common/records/ShopRecords.h"
#include "server/accounts/Accounts.h"
#include "server/accounts/SignIn.h"
#include "server/shop/Catalogue.h"
#include "server/shop/Premium.h"
#include "server/shop/RecordList.h"

namespace server {
namespace {

constexpr double kItemCheckSeconds = 60;

/// `ends` is in epoch seconds, and null for a counted item.
constexpr const char* kItemTable = R"(
    CREATE TABLE IF NOT EXISTS items (
        account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, item INTEGER NOT NULL,
        count INTEGER NOT NULL CHECK (count >= 0), ends INTEGER, PRIMARY KEY (account, item)))";

} // namespace

Items::Items(Server& server)
    : m_store(server.store()), m_accounts(server.service<Accounts>()), m_catalogue(server.service<Catalogue>()),
      m_premium(server.service<Premium>()) {
    m_store.define(kItemTable);
    server.on<PROTO_REQ_MOBILE_ITEM_LIST>([this](Account& player, const auto&) { sendList(player); });
    server.service<SignIn>().signingIn.subscribe([this](Account& player) { sendList(player); });
    m_accounts.created.subscribe([this](Account& player) { giveStartingItems(player); });
    m_expiry = server.timers().every(kItemCheckSeconds, [this] { dropExpired(); });
    dropExpired();
}

void Items::giveStartingItems(Account& player) {
    if (player.isHouse())
        return;
    give(player, kHintItemCode, kStartingHints);
    giveDays(player, kAIGameItemCode, kStartingAIDays);
}

bool Items::giveReward(Account& player, int rewardId) {
    const RewardInfo* reward = m_catalogue.GetRewardInfo(rewardId);
    return reward && m_store.transaction([&] {
        return std::ranges::all_of(reward->items,
                                   [&](const RewardItem& item) { return giveRewardItem(player, item); });
    });
}

bool Items::giveRewardItem(Account& player, const RewardItem& item) {
    const ItemInfo* info = m_catalogue.GetItemInfo(item.itemId);
    if (!info)
        return false;
    switch (info->kind) {
    case kItemDiamond:
        m_accounts.give(player, {.diamonds = item.count});
        return true;
    case kItemGold:
        m_accounts.give(player, {.gold = item.count});
        return true;
    case kItemBoard:
    case kItemTimed:
        giveDays(player, item.itemId, item.days);
        return true;
    case kItemPremiumSilver:
    case kItemPremiumGold:
        return m_premium.start(player, info->kind, item.days);
    default:
        give(player, item.itemId, item.count);
        return true;
    }
}

void Items::give(Account& player, int itemCode, int64_t count) {
    m_store.run("INSERT INTO items (account, item, count) VALUES (?, ?, ?) "
                "ON CONFLICT DO UPDATE SET count = count + excluded.count",
                player.key, itemCode, count);
    announce(player);
}

void Items::giveDays(Account& player, int itemCode, int days) {
    m_store.run("INSERT INTO items (account, item, count, ends) VALUES (?1, ?2, 1, ?3 + ?4) "
                "ON CONFLICT DO UPDATE SET ends = max(ends, ?3) + ?4",
                player.key, itemCode, epochSeconds(), days * kSecondsPerDay);
    announce(player);
}

int64_t Items::count(const Account& player, int itemCode) const {
    return m_store
        .value("SELECT count FROM items WHERE account = ? AND item = ? AND (ends IS NULL OR ends > ?)", player.key,
               itemCode, epochSeconds())
        .value_or(0);
}

bool Items::use(Account& player, int itemCode) {
    const bool used = m_store.run("UPDATE items SET count = count - 1 "
                                  "WHERE account = ? AND item = ? AND count > 0 AND ends IS NULL",
                                  player.key, itemCode) > 0;
    if (used)
        announce(player);
    return used;
}

void Items::dropExpired() {
    for (const auto& [key] :
         m_store.rows<int64_t>("DELETE FROM items WHERE ends <= ? RETURNING account", epochSeconds())) {
        if (const Account* player = m_accounts.byKey(key))
            announce(*player);
    }
}

void Items::announce(const Account& player) {
    m_store.afterCommit([this, &player] { sendList(player); });
}

void Items::sendList(const Account& player) const {
    std::vector<MOBILE_ITEM_DATA> items;
    for (const auto& [code, count, ends] : m_store.rows<int32_t, int64_t, int64_t>(
             "SELECT item, count, ends FROM items WHERE account = ? AND count > 0 ORDER BY item", player.key)) {
        items.push_back(
            {.itemCode = code, .unread4 = {}, .count = count, .endTime = ends ? UTCTime::of(ends) : UTCTime()});
    }
    PROTO_RES_MOBILE_ITEM_LIST news;
    news.set_user_cn(wireText(player.code));
    setRecordList(news, items);
    player.send(news);
}

} // namespace server
