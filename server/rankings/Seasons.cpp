#include "server/rankings/Seasons.h"

#include "server/accounts/Accounts.h"
#include "server/bets/Bets.h"
#include "server/core/Server.h"
#include "server/core/Time.h"
#include "server/games/Games.h"
#include "server/games/Outcome.h"
#include "server/house/HousePlayers.h"

#include <random>

namespace server {

namespace {

/// The current one and those before it that clients show.
constexpr int kMonthsShown = 3;

constexpr const char* kSeasonTable = R"(
    CREATE TABLE IF NOT EXISTS seasons (
        season INTEGER, account INTEGER REFERENCES accounts ON DELETE CASCADE,
        has_gold INTEGER, start_gold INTEGER, gold_gain INTEGER,
        bets INTEGER, streak INTEGER, longest_streak INTEGER, protections INTEGER, bet_winnings INTEGER,
        wins INTEGER, losses INTEGER, draws INTEGER, rating INTEGER, collected INTEGER,
        PRIMARY KEY (season, account));
    CREATE INDEX IF NOT EXISTS seasons_of_account ON seasons (account);
    CREATE INDEX IF NOT EXISTS seasons_by_rating ON seasons (season, rating))";

const std::string kSeasonColumns =
    "season, account, has_gold, start_gold, gold_gain, bets, streak, longest_streak, protections, bet_winnings, "
    "wins, losses, draws, rating, collected";

Store::Statement selectSeasons(Store& store, const char* which, const auto&... values) {
    return {store, "SELECT " + kSeasonColumns + " FROM seasons WHERE " + which, values...};
}

/// Calls `use` with the members in the order of `kSeasonColumns`, from `has_gold` on.
void withSeasonColumns(auto& it, const auto& use) {
    use(it.hasGold, it.startGold, it.goldGain, it.bets, it.streak, it.longestStreak, it.protections, it.betWinnings,
        it.ratingGames.wins, it.ratingGames.losses, it.ratingGames.draws, it.rating, it.collected);
}

/// The row's record without its account, whose key is returned.
int64_t readSeasonRow(Store::Statement& row, SeasonRecord& record) {
    int season = 0;
    int64_t account = 0;
    row.read(season, account);
    withSeasonColumns(record, [&](auto&... members) { row.read(members...); });
    return account;
}

/// The player has the gain already.
void addGold(SeasonRecord& record, int64_t gain) {
    if (!std::exchange(record.hasGold, true))
        record.startGold = record.account->money().gold - gain;
    record.goldGain += gain;
}

} // namespace

Seasons::Seasons(Server& server)
    : m_store(server.store()), m_accounts(server.service<Accounts>()), m_house(server.service<HousePlayers>()) {
    m_store.define(kSeasonTable);
    server.service<Games>().settled.subscribe(std::bind_front(&Seasons::recordGame, this));
    server.service<Bets>().settled.subscribe([this](const Account& player, const Wager& wager) {
        // It takes no skill to know how a replay ends.
        const bool isReplay = wager.gameClass == GameClass::Professional;
        if (wager.kind == Wager::Kind::Bet && !isReplay &&
            (wager.result == BetResult::Won || wager.result == BetResult::Lost))
            recordBet(player, wager.result == BetResult::Won, wager.payout - wager.stake);
    });
}

int Seasons::seasonAgo(int months) {
    const tagSYSTEMTIME now = calendarTime(epochSeconds() + kGameZoneSeconds);
    const int month = now.year * 12 + now.month - 1 - months;
    return month / 12 * 100 + month % 12 + 1;
}

std::vector<SeasonRecord> Seasons::recordsOf(int season) {
    addRivals();
    std::vector<SeasonRecord> records;
    for (auto row = selectSeasons(m_store, "season = ? ORDER BY account", season); row.step();) {
        SeasonRecord record;
        record.account = m_accounts.byKey(readSeasonRow(row, record));
        if (record.account)
            records.push_back(record);
    }
    return records;
}

SeasonRecord Seasons::recordOf(const Account& player, int season) const {
    SeasonRecord record;
    record.account = &player;
    if (auto row = selectSeasons(m_store, "season = ? AND account = ?", season, player.key); row.step())
        readSeasonRow(row, record);
    return record;
}

int Seasons::countRatedAbove(int rating, int season) {
    addRivals();
    return *m_store.value<int>("SELECT count(*) FROM seasons WHERE season = ? AND rating > ? AND rating != 0",
                               season, rating);
}

void Seasons::edit(const Account& player, int season, const std::function<void(SeasonRecord&)>& change) {
    if (player.isGuest() || !m_accounts.byKey(player.key))
        return;
    SeasonRecord record = recordOf(player, season);
    change(record);
    withSeasonColumns(record, [&](const auto&... members) {
        m_store.run("REPLACE INTO seasons (" + kSeasonColumns +
                        ") VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
                    season, player.key, members...);
    });
}

void Seasons::recordGame(const Game& game, const Outcome& outcome) {
    const auto winner = static_cast<int>(game.result().winner);
    for (const int colour : {STONE_BLACK, STONE_WHITE}) {
        const Outcome::Side& side = outcome.side(colour);
        edit(game.player(colour), current(), [&](SeasonRecord& record) {
            if (outcome.earned)
                addGold(record, side.gain - side.loss);
            if (!game.terms().isForRating())
                return;
            Tally& games = record.ratingGames;
            if (winner == colour)
                ++games.wins;
            else if (isPlayer(winner))
                ++games.losses;
            else
                ++games.draws;
            record.rating = side.standing.rating;
        });
    }
}

void Seasons::recordBet(const Account& player, bool won, int64_t gain) {
    edit(player, current(), [&](SeasonRecord& record) {
        addGold(record, gain);
        ++record.bets;
        record.streak = won ? record.streak + 1 : 0;
        record.longestStreak = std::max(record.longestStreak, record.streak);
        record.betWinnings += won ? gain : 0;
    });
}

void Seasons::addRivals() {
    const int newest = current();
    if (m_newestWithRivals == newest)
        return;
    // Who only wants to read need not suffer when nothing can be written.
    attempt([&] {
        m_store.transaction([&] {
            for (int ago = 0; ago < kMonthsShown; ++ago) {
                for (const HousePlayers::Club& club : m_house.clubs())
                    inventRecord(*club.pair[0], seasonAgo(ago));
            }
            m_store.afterCommit([this, newest] { m_newestWithRivals = newest; });
        });
    });
}

void Seasons::inventRecord(const Account& housePlayer, int season) {
    constexpr int64_t kGoldStep = 10'000;
    // Chance of its own, so that the server's is the same with and without rivals.
    std::seed_seq seed{housePlayer.key, int64_t{season}};
    std::mt19937 chance(seed);
    const auto upTo = [&](int most) { return static_cast<int>(chance() % (most + 1)); };
    edit(housePlayer, season, [&](SeasonRecord& record) {
        if (record.bets > 0) // which only an invented one has
            return;
        record.hasGold = true;
        record.startGold = (500 + upTo(2'500)) * kGoldStep;
        record.goldGain = (upTo(300) - 120) * kGoldStep;
        record.longestStreak = 1 + upTo(3) * upTo(2);
        record.streak = upTo(record.longestStreak);
        record.bets = 2 * record.longestStreak;
        record.betWinnings = record.longestStreak * (5 + upTo(20)) * kGoldStep;
        record.ratingGames = {1 + upTo(12), 1 + upTo(12), 0};
        record.rating = housePlayer.rating + (season == current() ? 0 : upTo(60) - 30);
    });
}

} // namespace server
