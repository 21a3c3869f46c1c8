#pragma once

#include "server/games/Rooms.h"

namespace server {

class Receipts;

/// Estimates of positions, on whatever board a client shows. They are free but for the board of a running game,
/// from its first move. Whoever leaves the room before it is there, or sees the next game begin, gets and pays
/// none.
class Estimates {
public:
    explicit Estimates(Server& server);

private:
    struct Waiting {
        std::string request;
        RES_SV_CALC_POWER_ERROR refusal;
        Engine::Question question;
    };

    void estimate(Account& player, const REQ_SV_CALC_POWER& request);
    /// Nothing where the player may not ask.
    std::optional<int64_t> priceFor(const Account& player, int boardId, const Position& position) const;
    const Room* roomOf(const Account& player) const;
    void drop(const Account& player);

    Engine& m_engine;
    Accounts& m_accounts;
    Receipts& m_receipts;
    Rooms& m_rooms;
    std::map<const Account*, Waiting> m_waiting; ///< Another one takes the place of the last.
};

} // namespace server
