#pragma once

#include "server/games/Rooms.h"

namespace server {

class Games;

/// How the two in a room's seats agree on a game: by a challenge with terms, or by a rematch on the last ones. A
/// room has one proposal at a time. An answer counts only for what it was asked about, as another proposal may have
/// taken the place of the one that the player saw.
class Challenges {
public:
    explicit Challenges(Server& server);

    /// With the player who is to answer.
    Event<Room&, Account&> proposed;

    /// Its names are filled in here.
    void challenge(Account& player, BDPLAY challenge);
    void askForRematch(Account& player);
    /// Whatever the player is asked now.
    void accept(Account& player);

private:
    struct Proposal {
        Account* from;
        Terms terms;
        Account* black; ///< Null where it is left to the usual rule.
        bool isRematch;
        Timer expiry = {};

        bool agreesWith(const Proposal& answer) const { return terms == answer.terms && black == answer.black; }
    };

    /// The room in which the player has a seat and no game is running.
    Room* waitingRoomOf(const Account& player);
    static std::optional<Proposal> proposalOf(const Room& room, Account& player, const BDPLAY& challenge);
    /// The one that the player is to answer; null when there is none.
    const Proposal* proposalTo(const Account& player);
    void answerChallenge(Account& player, const BDPLAY& answer);
    void answerRematch(Account& player, bool agrees);
    void refuseChallenge(Account& player, int reason);

    Timers& m_timers;
    Rooms& m_rooms;
    Games& m_games;
    std::map<const Room*, Proposal> m_proposals;
};

} // namespace server
