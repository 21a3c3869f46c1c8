/*
 * Keeps each wager as one table row, inserted by add and later given its result and payout by
 * close. The queries differ only in the condition and order that they pass to select, which turns
 * rows back into Wager objects. Writing and reading share one column list and one function that
 * visits the members in the same order. A wager has to be read back before it can be closed,
 * because add does not report the number of the new row.
 */
#include "server/bets/Ledger.h"

#include "server/accounts/Accounts.h"
#include "server/core/Server.h"
#include "server/games/Room.h"

namespace server {
namespace {

// Deleting an account deletes its wagers. The last index serves page: it leads with the three
// columns tested there, followed by the expression that the page is sorted by.
constexpr const char* kWagerTable = R"(
    CREATE TABLE IF NOT EXISTS wagers (
        number INTEGER PRIMARY KEY, kind INTEGER, account INTEGER REFERENCES accounts ON DELETE CASCADE,
        time INTEGER, game TEXT, class INTEGER, room INTEGER, black TEXT, white TEXT, section INTEGER,
        ordinal INTEGER, colour INTEGER, stake INTEGER, item_flags INTEGER, rate INTEGER,
        result INTEGER, payout INTEGER);
    CREATE INDEX IF NOT EXISTS wagers_open ON wagers (result, kind, account);
    CREATE INDEX IF NOT EXISTS wagers_on_game ON wagers (game, kind, account);
    CREATE INDEX IF NOT EXISTS wagers_listed ON wagers (account, kind, class, result = 0))";
static_assert(BetResult{} == BetResult::Open, "the last index and the list that it is for name it by its number");

// A new column has to be added here, in the table, in withWagerColumns at the same place, and as
// one more question mark in add. The number is left out because SQLite assigns it on insertion.
const std::string kWagerColumns = "kind, account, time, game, class, room, black, white, section, "
                                  "ordinal, colour, stake, item_flags, rate, result, payout";

/// Calls `use` with the members in the order of `kWagerColumns`.
void withWagerColumns(auto& it, const auto& use) {
    // Since `it` may be const or not, the same list supplies values to an INSERT and takes them
    // from a row.
    use(it.kind, it.account, it.time, it.game, it.gameClass, it.room, it.black, it.white, it.section, it.ordinal,
        it.colour, it.stake, it.itemFlags, it.rate, it.result, it.payout);
}

} // namespace

// Fills in what the game and the player determine, and leaves ordinal, colour, stake, item flags
// and rate at their defaults for the caller to set. The nicknames are copied, so the row keeps
// them as they were. A billing section of 1 is stored as 0.
Wager Wager::on(const Game& game, const Account& player, Kind kind) {
    const Room& room = game.room();
    return {.kind = kind,
            .account = player.key,
            .time = epochSeconds(),
            .game = room.gameIdentity(),
            .gameClass = room.billing.isLiveMatch ? GameClass::Professional : GameClass::NineDan,
            .room = room.number,
            .black = game.player(STONE_BLACK).nickname,
            .white = game.player(STONE_WHITE).nickname,
            .section = room.billing.section - 1};
}

Ledger::Ledger(Server& server) : m_store(server.store()) {
    server.service<Accounts>(); // for its table
    m_store.define(kWagerTable);
}

void Ledger::add(const Wager& wager) {
    withWagerColumns(wager, [&](const auto&... members) {
        m_store.run("INSERT INTO wagers (" + kWagerColumns +
                        ") VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
                    members...);
    });
}

void Ledger::close(const Wager& wager) {
    // Finds the row by number alone, so the wager must come from one of the queries; one built by
    // Wager::on still has number 0.
    m_store.run("UPDATE wagers SET result = ?, payout = ? WHERE number = ?", wager.result, wager.payout,
                wager.number);
}

std::vector<Wager> Ledger::select(const char* which, const auto&... values) const {
    // The condition becomes part of the SQL text, so it is written as a constant with question
    // marks, and the values are bound to those in order.
    const std::string sql = "SELECT number, " + kWagerColumns + " FROM wagers WHERE " + which;
    std::vector<Wager> wagers;
    for (Store::Statement row(m_store, sql, values...); row.step();) {
        Wager& wager = wagers.emplace_back();
        // The number is read first because the SELECT puts it before the shared columns.
        withWagerColumns(wager, [&](auto&... members) { row.read(wager.number, members...); });
    }
    return wagers;
}

std::vector<Wager> Ledger::open(Wager::Kind kind) const {
    return select("result = ? AND kind = ? ORDER BY number", BetResult::Open, kind);
}

std::vector<Wager> Ledger::openOf(const Account& player, Wager::Kind kind) const {
    return select("result = ? AND kind = ? AND account = ? ORDER BY number", BetResult::Open, kind, player.key);
}

std::vector<Wager> Ledger::openOn(const Game& game, Wager::Kind kind) const {
    return select("result = ? AND kind = ? AND game = ? ORDER BY number", BetResult::Open, kind,
                  game.room().gameIdentity());
}

std::vector<Wager> Ledger::of(const Account& player, const Game& game, Wager::Kind kind) const {
    // The result is not tested, so settled and void wagers are returned too, unlike in openOn.
    return select("account = ? AND game = ? AND kind = ? ORDER BY number", player.key, game.room().gameIdentity(),
                  kind);
}

std::vector<Wager> Ledger::page(const Account& player, Wager::Kind kind, GameClass gameClass, int64_t skipped,
                                int most) const {
    // The comparison yields 1 for an open wager and 0 for a settled one, so descending order puts
    // the open ones first. LIMIT precedes OFFSET, hence `most` is bound before `skipped`.
    return select("account = ? AND kind = ? AND class = ? "
                  "ORDER BY result = 0 DESC, number DESC LIMIT ? OFFSET ?",
                  player.key, kind, gameClass, most, skipped);
}

} // namespace server
