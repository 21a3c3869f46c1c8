#pragma once

#include "server/core/Server.h"
#include "server/core/Wire.h"

#include <set>

namespace server {

class Game;
struct Outcome;

/// Whoever comes into the lobby without having answered the result of the last game or left its room, or into that
/// room once the game has ended, reads how it ended, and what it cost. So does whoever has left while it was
/// counted, or has not shown the end of a game against the AI. That a player was there says little: the connection
/// may have broken unnoticed just before the result.
class MissedResults {
public:
    explicit MissedResults(Server& server);

private:
    void note(const Game& game, const Outcome& outcome);
    void note(const Account& player, const std::string& text);
    void tell(const Account& player);
    void forget(const Account& player);

    Store& m_store;
    std::set<const Account*> m_awaitingCount; ///< Elsewhere, having left while their game is counted.
};

} // namespace server
