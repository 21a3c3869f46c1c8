#pragma once

#include "server/core/Event.h"

#include <string>

namespace server {

class Account;
class Accounts;
class Server;
class Store;

/// Each player's folder used to have a database of its own, with the accounts of those who had played while the
/// server was started from there. ./run puts such databases beside the server's, as "earlier-*.sqlite".
class EarlierAccounts {
public:
    explicit EarlierAccounts(Server& server);

    /// Gives a new account what its player had in one of them, which loses it, and the friends and blocked players
    /// of all of them, as far as these are here already.
    void bringOver(Account& player);

    /// A player has such an account now. Inside a transaction.
    Event<const Account&> broughtOver;

private:
    void bringOverFrom(const std::string& database, Account& player);

    Store& m_store;
    Accounts& m_accounts;
    std::string m_folder;
};

} // namespace server
