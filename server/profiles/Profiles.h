#pragma once

#include "server/accounts/Account.h"
#include "server/core/Event.h"
#include "server/core/Wire.h"

namespace server {

class Accounts;
class Server;
class Store;

/// Nicknames, starting grades, and the profiles that players look at.
class Profiles {
public:
    explicit Profiles(Server& server);

    /// A member has chosen a name. Once for each, inside the transaction that stores it.
    Event<Account&> named;

private:
    bool isTaken(const std::string& nickname) const;
    void checkNickname(Account& player, const REQ_SV_CHECK_NEWNICKNAME& request);
    void setUp(Account& player, const REQ_SV_FIRST_SET& request);
    void chooseGrade(Account& player, const REQ_SV_SELECT_RANK& request);
    void show(Account& player, const REQ_SV_USERINFO& request);
    void showRating(Account& player, const REQ_SV_RATING_GAME_USERINFO&);

    Store& m_store;
    Accounts& m_accounts;
};

} // namespace server
