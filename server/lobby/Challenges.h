#pragma once

#include "server/games/Rooms.h"

namespace server {

class Games;

/// How the two in a room's seats agree on a game: by a challenge with terms, or by a rematch on the last ones. A
/// room has one proposal at a time, and what is accepted is the server's copy of it.
class Challenges {
public:
    explicit Challenges(Server& server);

    /// With the player who is to answer.
    Event<Room&, Account&> proposed;

    /// Its names are filled in here.
    void challenge(Account& player, BDPLAY challenge);
    void askForRematch(Account& player);
    void accept(Account& player);
    void refuse(Account& player, int reason);

private:
    struct Proposal {
        Account* from;
        Terms terms;
        Account* black; ///< Null where it is left to the usual rule.
        bool isRematch;
    };

    /// The room in which the player has a seat and no game is running.
    Room* waitingRoomOf(const Account& player);
    /// The one that the player is to answer.
    std::optional<Proposal> takeProposal(const Room& room, const Account& player);

    Rooms& m_rooms;
    Games& m_games;
    std::map<const Room*, Proposal> m_proposals;
};

} // namespace server
