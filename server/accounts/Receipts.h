#pragma once

#include "server/accounts/Account.h"

#include <functional>
#include <string_view>

namespace server {

class Server;
class Store;

/// What has a price each time. The answer may be lost with the connection. From ProblemTry on they are for
/// a problem, and the receipts rely on that order.
enum class PaidAnswer { Hint, Estimate, ProblemTry, ProblemMove }; ///< As they are stored.

/// What each player has paid for last, one of each kind. After a lost connection just that can be had again for
/// nothing, once; what was for a problem, also after others. Whoever asks for it again over the same connection has
/// got it, and pays; so has whoever logs out.
class Receipts {
public:
    explicit Receipts(Server& server);

    /// `subject` tells a position or a problem from all others.
    bool isOwed(const Account& player, PaidAnswer kind, std::string_view subject) const;
    /// Before it is given: has `pay` take the price, unless it is owed, in one transaction with the receipt. False,
    /// with nothing changed, when `pay` gives false.
    [[nodiscard]] bool settle(const Account& player, PaidAnswer kind, std::string_view subject,
                              const std::function<bool()>& pay);
    /// They have arrived, or are of no use any more.
    void forget(const Account& player, PaidAnswer kind);
    void forget(const Account& player, PaidAnswer kind, std::string_view subject);

private:
    Store& m_store;
};

} // namespace server
