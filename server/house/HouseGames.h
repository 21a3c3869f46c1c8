#pragma once

#include "server/games/Games.h"

namespace server {

/// The games between house players that fill the room list: one in every grade, and the champions', on which the
/// watchers bet. Each begins from an opening out of a small book, so that there is something to see at once.
class HouseGames {
public:
    explicit HouseGames(Server& server);

private:
    void open(const std::array<Account*, 2>& pair, const Billing& billing);
    void begin(Room& room);
    void beginLater(Room& room);

    Server& m_server;
    Rooms& m_rooms;
    Games& m_games;
    std::map<const Room*, Timer> m_nextGames; ///< Has an entry for each of these rooms.
};

} // namespace server
