#pragma once

#include "platform_common/ShopCodes.h"
#include "server/core/Server.h"
#include "server/core/Wire.h"

namespace server {

class Accounts;

/// Free gold for players who have run short, a few times a day. `benefitsOf` says when and how much.
class Refills {
public:
    static constexpr int kPerDay = 3;

    explicit Refills(Server& server);

    /// A service that holds some of the player's gold sets its refusal here.
    Event<const Account&, std::optional<RefillRefusal>&> asking;

private:
    void refill(Account& player, const REQ_SV_FREEREFILL_MONEY&);
    std::optional<RefillRefusal> refusalFor(const Account& player) const;
    int leftToday(const Account& player) const;
    void sendCount(const Account& player) const;

    Store& m_store;
    Accounts& m_accounts;
};

} // namespace server
