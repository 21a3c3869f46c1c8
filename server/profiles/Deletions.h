#pragma once

#include "server/accounts/Account.h"
#include "server/core/Timers.h"
#include "server/core/Wire.h"

namespace server {

class Accounts;
class Server;
class Store;
struct Admission;

/// Accounts whose owners want them gone. Until the period is over, a sign-in can do nothing but take that back.
class Deletions {
public:
    explicit Deletions(Server& server);

private:
    void decide(Account& player, const PROTO_REQ_MOBILE_WITHDRAWAL& request);
    void holdBackIfPending(Account& player, Admission& admission);
    void removeDue();

    Store& m_store;
    Accounts& m_accounts;
    Timer m_sweep;
};

} // namespace server
