#pragma once

#include "server/bets/Ledger.h"
#include "server/games/Rooms.h"

namespace server {

/// Each game's lotto. The first bet on a game earns an entry, and further ones are bought. At the game's end one
/// entry takes the jackpot; the house players hold some too. Without a jackpot the diamonds come back.
class Lotto {
public:
    static constexpr int kHouseEntries = 20;

    explicit Lotto(Server& server);

    void grantFirstEntry(const Account& player, const Game& game);
    /// Tells a player who has entries how many, once in each section and once after each of the banners that lead
    /// a client here; it then offers to buy another.
    void offerMore(const Account& player, const Game& game);
    /// The winning entry, unless a house player's was drawn.
    std::optional<Wager> draw(const Game& game, int64_t jackpot);

    int entryCount(const Account& player, const Game& game) const;
    int entrantCount(const Game& game) const;

private:
    void buyEntry(Account& player, const REQ_SV_JOIN_STEPBET_LOTTO& request);
    void sendCount(const Account& player, const Game& game) const;
    void refund(std::vector<Wager> entries);
    void announce(const Game& game, const Account& winner, const std::vector<Wager>& entries);

    Server& m_server;
    Accounts& m_accounts;
    Rooms& m_rooms;
    Ledger& m_ledger;
    std::map<const Account*, std::pair<std::string, int>> m_lastOffers; ///< The game, and how far it was.
};

} // namespace server
