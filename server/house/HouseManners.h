#pragma once

#include "server/lobby/Matching.h"

namespace server {

class Challenges;
class HousePlayers;
class Lobby;

/// How house players come to a game: they answer invitations and proposals after a moment, stand in for a direct
/// match, and invite a person who has been sitting in the lobby for a while.
class HouseManners {
public:
    explicit HouseManners(Server& server);

    /// With an invitation to the full board, from a house player of the person's grade.
    void invite(Account& person);

private:
    void answer(const Matching::Invitation& invitation);
    void propose(Room& room);
    /// The free and willing house player who is nearest in rank and not blocked; null when there is none.
    Account* freePlayerFor(const Account& person) const;
    /// Has a house player do something about a person, after a moment's thought.
    void soon(const Account& person, double seconds, Timers::Action action);

    Server& m_server;
    HousePlayers& m_house;
    Lobby& m_lobby;
    Matching& m_matching;
    Challenges& m_challenges;
    std::map<const Account*, Timer> m_intentions; ///< By the person.
};

} // namespace server
