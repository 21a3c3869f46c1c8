#pragma once

#include "server/core/Server.h"
#include "server/core/Wire.h"

namespace server {

class Game;
struct Outcome;

/// Whoever comes into the lobby without having left the room of an ended game reads how it ended, and what it cost.
/// That the player was there says little: the connection may have broken unnoticed just before the result.
class MissedResults {
public:
    explicit MissedResults(Server& server);

private:
    void note(const Game& game, const Outcome& outcome);
    void tell(Account& player, const REQ_SV_ALLROOMINFO& request);
    void forget(const Account& player);

    Store& m_store;
};

} // namespace server
