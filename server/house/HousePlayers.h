#pragma once

#include "server/core/Server.h"

#include <array>

namespace server {

class Accounts;

/// The computer's accounts, so that one person alone can try everything. Their nicknames begin with "Bot ", which
/// no person's can.
class HousePlayers {
public:
    /// Those of one grade.
    struct Club {
        /// They wait in the lobby and accept.
        std::array<Account*, 2> willing;
        /// Waits too, but declines every invitation.
        Account* reluctant;
        /// They play each other.
        std::array<Account*, 2> pair;
    };

    explicit HousePlayers(Server& server);

    /// From the weakest.
    const std::vector<Club>& clubs() const { return m_clubs; }
    /// The nearest there is.
    const Club& clubOf(int rank) const;
    /// Nine-dan pairs on whose games the watchers bet.
    const std::vector<std::array<Account*, 2>>& champions() const { return m_champions; }

    /// Makes up for what a house player has lost, so that there is always enough for another game.
    void refill(Account& player);

private:
    Account& hire(int rank);
    Standing inventPast(const std::string& nickname, int rank);

    Server& m_server;
    Accounts& m_accounts;
    size_t m_hired = 0;
    std::vector<Club> m_clubs;
    std::vector<std::array<Account*, 2>> m_champions;
};

} // namespace server
