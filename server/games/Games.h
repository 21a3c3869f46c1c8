#pragma once

#include "server/games/Rooms.h"

namespace server {

class GameArchive;
struct Outcome;

/// Starts games, hands the players' requests to the judge of their game, and settles the results.
class Games : public GameEvents {
public:
    explicit Games(Server& server);

    /// Inside the transaction of a result that counts, once the players have it.
    Event<const Game&, const Outcome&> settled;

    /// Whether both seats are there and can afford the terms. If not, they are told why.
    bool canStart(const Room& room, const Terms& terms) const;
    /// Between the room's two seats, in place of its last game, on the room's terms.
    Game& start(Room& room, Account& black);
    /// The weaker of the two seats; between equals, chance decides.
    Account& usualBlack(const Room& room);

private:
    /// Has a request be answered for a player who is at the board. The game may just have ended, which the client
    /// did not know.
    template <class Request>
    void onRequest(std::function<void(Game& game, int colour, const Request& request)> act);

    void playStone(Game& game, int colour, const REQ_SV_ZURIV_MOVE& request);
    void showBoard(Room& room, Account& user);
    void settle(Game& game);
    void apply(Account& player, const Standing& standing, int64_t gain, int64_t loss);

    Server& m_server;
    Accounts& m_accounts;
    Rooms& m_rooms;
    GameArchive& m_archive;
};

} // namespace server
