#pragma once

#include "server/core/Server.h"
#include "server/core/Wire.h"

namespace server {

class Accounts;
class SignIn;

/// Three groups of two channels. People see only the people of their own channel; rooms and house players are in
/// all of them. Each group acts as a server of its own: a move to another group goes over a new connection.
class Channels {
public:
    explicit Channels(Server& server);

    /// The channel if there is such a one, else that in which everybody starts.
    static Channel orDefault(Channel wanted);

    /// Before a move over a new connection: whether something keeps the player where the old one is.
    Event<const Account&, bool&> leavingGroup;
    /// The account is in its new channel already. On the way to another group's it has no session, and this is told
    /// again once it has arrived.
    Event<Account&> moved;

private:
    /// A player between two connections.
    struct Move {
        Account* account;
        Timer expiry;
    };

    void list(Account& player, const REQ_SV_ALLCHANINFO& request);
    void enter(Account& player, const REQ_SV_ENTERCHAN& request);
    void sendToOtherGroup(Account& player);
    void arrive(Session& session, const REQ_SV_CONNECT_MOVECHAN& request);

    Server& m_server;
    Accounts& m_accounts;
    SignIn& m_signIn;
    std::map<std::string, Move> m_moves; ///< By the pass that the player was given.
};

} // namespace server
