#pragma once

#include "platform_common/MatchBoard.h"
#include "platform_common/RoomCodes.h"
#include "server/games/Rooms.h"

#include <list>

namespace server {

class Buddies;
class Games;
class Lobby;

/// The roads from the lobby into a room: invitations, by hand or by a client's automatic search, and the direct
/// match, for which the server finds the opponent. Guests only watch.
class Matching {
public:
    struct Invitation {
        Account* from;
        Account* to;
        MatchBoard board = kMatchNineteen;
        /// Of the sender's automatic search; 0 for an invitation by hand.
        int64_t sequence = 0;
        /// The server made it, on behalf of somebody who waits for a direct match.
        bool isOffer = false;
        /// It leads nowhere, but may still be on the other's screen.
        bool isWithdrawn = false;
        Timer expiry = {};
    };

    explicit Matching(Server& server);

    Event<const Invitation&> invited;
    /// An invitation by hand was accepted; the room's owner is to propose the terms.
    Event<Room&> termsWanted;
    /// Nobody came for a direct match: a listener may name an opponent.
    Event<const Account&, Account*&> opponentWanted;

    /// In place of the sender's last one. An answer does not name what it is about, so nobody is asked a second
    /// time by the same player before the first invitation is off the screen.
    void invite(Invitation invitation);
    void accept(Account& player, Account& inviter, MatchBoard board);
    void decline(Account& player, Account& inviter, int reason);
    /// Whether one of them has blocked the other.
    bool avoid(const Account& one, const Account& other) const;

private:
    struct Search {
        MatchBoard board;
        bool isDirect;
        Timer patience = {};
    };

    void answerInvitations();
    void search(Account& player, const REQ_SV_AUTO_MATCH_REGIST& request);
    void stopSearching(Account& player, const REQ_SV_AUTO_MATCH_DELETE& request);
    void findOpponent(Account& player, MatchBoard board);
    void takeAnyOpponent(Account& player, MatchBoard board);
    Account* otherSearcher(const Account& player, MatchBoard board, bool isDirect) const;

    std::optional<InviteRefusal> hindranceTo(const Invitation& invitation) const;
    void deliver(const Invitation& invitation);
    std::list<Invitation>::iterator findInvitation(const Account& from, const Account& to);
    /// Nothing for one that was withdrawn.
    std::optional<Invitation> takeInvitation(const Account& from, const Account& to);
    /// Ends the player's search and invitations, and refuses those of others.
    void withdraw(Account& player);

    Room& openRoom(Account& owner, Account& opponent);
    void openForTerms(Account& inviter, Account& opponent);
    void openMatch(Account& owner, Account& opponent, MatchBoard board, int64_t stake);
    template <class Message>
    Message roomNews(const Room& room) const;

    Server& m_server;
    Accounts& m_accounts;
    Buddies& m_buddies;
    Rooms& m_rooms;
    Games& m_games;
    Lobby& m_lobby;
    std::list<Invitation> m_invitations;
    std::map<int64_t, Search> m_searches; ///< By account key, so that the order is the same in every run.
};

} // namespace server
