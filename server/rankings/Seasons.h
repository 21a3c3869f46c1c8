#pragma once

#include "server/accounts/Account.h"

#include <functional>
#include <vector>

namespace server {

class Accounts;
class Game;
class HousePlayers;
class Server;
class Store;
struct Outcome;

/// What a player has done in one month.
struct SeasonRecord {
    const Account* account = nullptr;

    bool hasGold = false; ///< A game or a bet has counted.
    int64_t startGold = 0;
    int64_t goldGain = 0;

    int bets = 0;
    int streak = 0; ///< Of won bets.
    int longestStreak = 0;
    int protections = 0;
    int64_t betWinnings = 0;

    Tally ratingGames;
    int rating = 0; ///< After the last of them.

    int collected = 0; ///< A bit for each ranking whose reward has been paid.
};

/// Keeps the books from which the monthly rankings are made. A season is a month of the game's zone, as year x 100
/// + month. Only bets and earned games count for gold: what was bought, refilled or given does not. Guests are not
/// ranked.
class Seasons {
public:
    explicit Seasons(Server& server);

    /// That many months before the current one.
    static int seasonAgo(int months);
    static int current() { return seasonAgo(0); }

    /// For a bet that has been decided, once its payout has been made. `gain` is the payout less the stake.
    void recordBet(const Account& player, bool won, int64_t gain);

    std::vector<SeasonRecord> recordsOf(int season);
    /// An empty one when the player has done nothing in that season.
    SeasonRecord recordOf(const Account& player, int season) const;
    int countRatedAbove(int rating, int season);
    void edit(const Account& player, int season, const std::function<void(SeasonRecord&)>& change);

private:
    void recordGame(const Game& game, const Outcome& outcome);
    /// Gives house players a record in each month that a player can look at, so that nobody is first of one.
    void addRivals();
    void inventRecord(const Account& housePlayer, int season);

    Store& m_store;
    Accounts& m_accounts;
    const HousePlayers& m_house;
    int m_newestWithRivals = 0; ///< A season.
};

} // namespace server
