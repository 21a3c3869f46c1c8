#pragma once

#include "server/core/Server.h"
#include "server/core/Wire.h"

namespace server {

class Accounts;

/// What the services have to say about a sign-in.
struct Admission {
    /// Set it to stop the sign-in short of its acceptance, and tell the player why. From then on only handlers for
    /// `From::HeldBack` hear the player, until the logout.
    bool isHeldBack = false;
    bool receivesNotes = true;
};

/// From the game server's greeting to the logout. An account has one connection at a time.
class SignIn {
public:
    explicit SignIn(Server& server);

    /// On a server that is full of members: whether the player gets in all the same.
    Event<const Account&, bool&> seekingPlace;

    // In this order. The player can be sent to from the first on.

    /// The player has the server's time and the own profile.
    Event<Account&, Admission&> admitting;
    /// Just before the acceptance: the time to send what no screen asks for (benefits, items, progress).
    Event<Account&> signingIn;
    /// Just after it; the account is online.
    Event<Account&> signedIn;
    /// The client shows the lobby: the time for what opens another screen. Also on a new day's first visit there.
    Event<Account&> inLobby;
    /// By the player's own wish; the next to come is `signedOut`.
    News<Account&> loggingOut;
    /// By logout, a lost connection or another connection's take-over; the account is away already.
    News<Account&> signedOut;

    /// Lets a player who is signed in go on over another connection, and closes the old one.
    void carryOver(Account& account, Session& to);
    /// Lets go of the connection without signing out, as the player is about to come over another.
    void detach(Account& account);
    void signOut(Account& account);

private:
    /// A sign-in that found the account in use; the client may now ask to take it over.
    struct Claim {
        Account* account;
        Channel channel;
    };

    void greet(Session& session);
    void signInMember(Session& session, const REQ_SV_LOGIN_MOBILE& request);
    void signInGuest(Session& session, const REQ_SV_GUEST_LOGIN& request);
    void takeOver(Session& session, const REQ_SV_LOGIN& request);
    void logOut(Account& player, const REQ_SV_LOGOUT& request);
    void admit(Session& session, Account& account, Channel channel);
    void sendOwnState(const Account& account);

    Server& m_server;
    Accounts& m_accounts;
    std::map<const Session*, Claim> m_claims;
};

} // namespace server
