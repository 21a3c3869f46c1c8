#pragma once

#include "platform_common/records/UserRecords.h"
#include "server/accounts/Account.h"
#include "server/core/Event.h"

#include <deque>
#include <string_view>
#include <unordered_map>

namespace server {

class Server;
class Store;

/// All accounts, and the one place where their money changes. Whatever is changed here inside a transaction is
/// undone with it, and is told to the player and to `changed` only once it has lasted.
///
/// A table with `account INTEGER REFERENCES accounts ON DELETE CASCADE` loses an account's rows with the account.
class Accounts {
public:
    /// Enough to try every screen.
    static constexpr Money kStartingMoney{10'000'000, 1'000};

    explicit Accounts(Server& server);

    /// Inside the transaction that makes it: the time for starting gifts. Guests and house players come here too.
    Event<Account&> created;
    /// Just before its row goes. Guests go when they sign out.
    Event<Account&> removing;
    /// Its money or standing.
    Event<Account&> changed;
    /// Inside the transaction, with the amounts added; those taken are negative.
    Event<Account&, Money> moneyMoved;
    /// For adding what another service knows to a profile.
    Event<const Account&, USERINFO_C&> describing;

    const std::vector<Account*>& all() const { return m_existing; }
    /// These give null when there is none.
    Account* byKey(int64_t key) const;
    Account* byId(std::string_view id) const;
    Account* byCode(std::string_view code) const;
    /// Whatever the case of its Latin letters.
    Account* byNickname(std::string_view nickname) const;

    /// The account of a token of the login SDK, which is made when there is none.
    Account& member(const std::string& token);
    Account& newGuest();
    /// A house player's id is its nickname.
    Account& newHousePlayer(const Standing& standing, Money money);
    void remove(Account& account);

    /// Not with what is set aside, nor a negative amount.
    bool canPay(const Account& account, Money price) const;
    /// False, with nothing taken, when the account cannot pay.
    [[nodiscard]] bool take(Account& account, Money price);
    /// The stake of a running game, in place of what was set aside before; 0 frees it. It stays in the purse, so
    /// there is nothing to give back when the server stops in the middle of the game.
    void setAside(Account& account, int64_t gold) { account.m_goldSetAside = gold; }
    void give(Account& account, Money amount);

    /// Edits and stores the standing, and sends the player the new profile.
    void update(Account& account, const std::function<void(Standing&)>& edit);

    USERINFO_C profile(const Account& account) const;
    void sendMoney(const Account& account) const;
    /// Gives the account a user number, unless it has one. False when all are in use.
    bool number(Account& account);

private:
    void load();
    Account& create(Account::Kind kind, Money money, const std::function<void(Account&)>& name);
    void store(const Account& account);
    void add(Account& account, Money amount);
    Account* find(const auto& matches) const;

    Store& m_store;
    std::deque<Account> m_accounts;
    std::vector<Account*> m_existing;                  ///< Without the removed ones, by key.
    std::unordered_map<uint16_t, Account*> m_numbered; ///< Whom each number was given to last.
    uint16_t m_lastUserNum = 0;
};

} // namespace server
