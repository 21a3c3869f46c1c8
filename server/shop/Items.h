#pragma once

#include "server/core/Server.h"
#include "server/core/Wire.h"

struct RewardItem;

namespace server {

class Accounts;
class Catalogue;
class Premium;

/// What players own besides money: items that are counted (hints, bet items) and items that run out (boards, time
/// with the AI). The player hears of every change once its transaction has lasted.
class Items {
public:
    /// What a new account starts with.
    static constexpr int kStartingHints = 10;
    static constexpr int kStartingAIDays = 30;

    explicit Items(Server& server);

    /// Hands out all of a reward, its money and premium too. False, with nothing given, for an unknown reward and
    /// for a premium while one is running.
    [[nodiscard]] bool giveReward(Account& player, int rewardId);
    void give(Account& player, int itemCode, int64_t count);
    /// The days are added to what is left.
    void giveDays(Account& player, int itemCode, int days);

    /// 1 or 0 for an item that runs out.
    int64_t count(const Account& player, int itemCode) const;
    bool holds(const Account& player, int itemCode) const { return count(player, itemCode) > 0; }
    /// Takes one of a counted item; false when there is none.
    [[nodiscard]] bool use(Account& player, int itemCode);

private:
    bool giveRewardItem(Account& player, const RewardItem& item);
    void giveStartingItems(Account& player);
    void dropExpired();
    void announce(const Account& player);
    void sendList(const Account& player) const;

    Store& m_store;
    Accounts& m_accounts;
    const Catalogue& m_catalogue;
    Premium& m_premium;
    Timer m_expiry;
};

} // namespace server
