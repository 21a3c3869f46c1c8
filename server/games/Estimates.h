#pragma once

#include "server/games/Rooms.h"

namespace server {

/// Estimates of positions, on whatever board a client shows. They are free but for the board of a running game.
class Estimates {
public:
    explicit Estimates(Server& server);

private:
    void estimate(Account& player, const REQ_SV_CALC_POWER& request);
    /// Nothing where the player may not ask.
    std::optional<int64_t> priceFor(const Account& player, int boardId);

    Engine& m_engine;
    Accounts& m_accounts;
    Rooms& m_rooms;
    std::map<const Account*, Engine::Question> m_questions; ///< A new one takes the place of the last.
};

} // namespace server
