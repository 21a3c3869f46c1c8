#pragma once

#include "platform_common/data/DataRecords.h"
#include "server/core/Server.h"
#include "server/core/Wire.h"

namespace server {

class Accounts;

/// The silver and the gold star: starts a membership, ends it in time and tells the player what each gives.
/// Other services read `Account::premiumCode`, and `benefitsOf` that.
class Premium {
public:
    explicit Premium(Server& server);

    /// False while a membership is running.
    [[nodiscard]] bool start(Account& player, ItemKind star, int days);

private:
    void endExpired();
    void acknowledgeEnd(Account& player, const PROTO_REQ_NOTICE_PREMIUM&);
    void change(Account& player, const std::function<void(Standing&)>& edit);

    Timers& m_timers;
    Store& m_store;
    Accounts& m_accounts;
    Timer m_expiry;
};

} // namespace server
