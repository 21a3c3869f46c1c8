/*
 * Keeps each finished game as one row of a table, with the players' details copied in and the
 * whole game as SGF text, and reads such rows back. A room's game is first reduced to a
 * FinishedGame, so both forms of keep() end in the same insert. The lookups differ only in their
 * condition and share select(), which turns rows into KeptGame values.
 */
#include "server/games/GameArchive.h"

#include "TextFormat.h"
#include "rules/CSgf.h"
#include "rules/Rank.h"
#include "server/core/Server.h"
#include "server/games/Game.h"

namespace server {
namespace {

// A game belongs to both players, so it stays when one of them goes.
constexpr const char* kGameTable = R"(
    CREATE TABLE IF NOT EXISTS games (
        number INTEGER PRIMARY KEY, end_time INTEGER,
        black INTEGER, black_id TEXT, black_nickname TEXT, black_rank INTEGER,
        white INTEGER, white_id TEXT, white_nickname TEXT, white_rank INTEGER,
        kind INTEGER, lines INTEGER, handicap INTEGER, moves INTEGER,
        winner INTEGER, reason INTEGER, margin INTEGER, stake INTEGER, winnings INTEGER, sgf TEXT);
    CREATE INDEX IF NOT EXISTS games_of_black ON games (black, lines);
    CREATE INDEX IF NOT EXISTS games_of_white ON games (white, lines))";

// The insert binds its 19 values in this order and select() reads them back in it, so a new column
// has to be added in all three places. The number is left out because the database assigns it.
const std::string kGameColumns = "end_time, black, black_id, black_nickname, black_rank, "
                                 "white, white_id, white_nickname, white_rank, kind, lines, handicap, moves, "
                                 "winner, reason, margin, stake, winnings, sgf";

void recordPlayer(CSgf& record, int colour, const KeptGame::Player& player) {
    char rank[16] = "";
    ItoStrRank(player.rank, rank, sizeof rank);
    record.setPlayerName(colour, player.nickname);
    record.setPlayerRank(colour, rank);
}

// The handicap stones are read off a freshly set up board: for 19 lines the loops look at 361
// points and add each black stone. Without a handicap nothing is written.
void recordHandicap(CSgf& record, const Position& position) {
    if (position.handicap == 0)
        return;
    record.setHandicap(position.handicap);
    Board board;
    board.Init(position.lines, position.handicap);
    for (int x = 0; x < position.lines; ++x) {
        for (int y = 0; y < position.lines; ++y) {
            if (board.GetStone(x, y) == STONE_BLACK)
                record.addStone(STONE_BLACK, {x, y});
        }
    }
}

std::string sgfOf(const FinishedGame& game) {
    const TimeControl& time = game.terms.time;
    // The date is that of the start, moved to the games' time zone before it is split into year,
    // month and day.
    const tagSYSTEMTIME day = calendarTime(game.startTime + kGameZoneSeconds);
    CSgf record;
    record.addCSElem(SGF_RAW, 0, "CA[UTF-8]");
    record.setSize(game.position.lines);
    record.gameInfo(SGF_RULES, 0).ruleName = "Japanese";
    record.setKomi(game.position.komi);
    record.setTimeFormat(std::to_string(time.mainSeconds));
    // Three periods of 30 seconds become "3:30".
    record.setOverTime(formatText("%d:%d", time.periods, time.periodSeconds));
    record.setDate(formatText("%04d-%02d-%02d", day.year, day.month, day.day));
    recordPlayer(record, STONE_BLACK, game.black);
    recordPlayer(record, STONE_WHITE, game.white);
    record.setResult(GetStrFromResult(game.result));
    // Has to come before the first addNode(), so that the handicap stones belong to the root and
    // not to a move.
    recordHandicap(record, game.position);
    for (const Position::Move& move : game.position.moves) {
        record.addNode();
        // A pass is written as a move with empty letters.
        record.move(move.colour, move.isPass() ? SgfLetters() : SgfLetters(move.point.x, move.point.y));
    }
    std::string sgf;
    record.WriteString(sgf);
    return sgf;
}

} // namespace

KeptGame::Player KeptGame::Player::of(const Account& account) {
    return {account.key, account.id, account.nickname, account.rank};
}

GameArchive::GameArchive(Server& server) : m_store(server.store()) {
    m_store.define(kGameTable);
}

void GameArchive::keep(const Game& game, int64_t winnings) {
    keep({KeptGame::Player::of(game.player(STONE_BLACK)), KeptGame::Player::of(game.player(STONE_WHITE)),
          game.terms(), Position::of(game.board()), game.result(), game.startTime(), winnings});
}

void GameArchive::keep(const FinishedGame& game) {
    // The names bind by position, so they have to follow the order of the fields in FinishedGame.
    const auto& [black, white, terms, position, result, startTime, winnings] = game;
    // The end time is the moment of this call, so a game should be kept as soon as it ends. The
    // start time has no column and survives only as the date in the SGF text.
    m_store.run("INSERT INTO games (" + kGameColumns +
                    ") VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
                epochSeconds(), black.key, black.id, black.nickname, black.rank, white.key, white.id,
                white.nickname, white.rank, terms.kind, position.lines, position.handicap, position.moves.size(),
                result.winner, result.reason, result.score, terms.stake, winnings, sgfOf(game));
}

// `which` becomes part of the SQL as it stands, so it should be fixed text with placeholders; the
// values are bound to those in order.
std::vector<KeptGame> GameArchive::select(const char* which, const auto&... values) const {
    const std::string sql = "SELECT number, " + kGameColumns + " FROM games WHERE " + which;
    std::vector<KeptGame> games;
    for (Store::Statement row(m_store, sql, values...); row.step();) {
        KeptGame& game = games.emplace_back();
        // The calls to read() go on from one another, so their order is that of the columns.
        row.read(game.number, game.endTime);
        for (KeptGame::Player* player : {&game.black, &game.white})
            row.read(player->key, player->id, player->nickname, player->rank);
        row.read(game.kind, game.lines, game.handicap, game.moves, game.result.winner, game.result.reason,
                 game.result.score, game.stake, game.winnings, game.sgf);
    }
    return games;
}

std::optional<KeptGame> GameArchive::find(int64_t number) const {
    const auto games = select("number = ?", number);
    return games.empty() ? std::nullopt : std::optional(games.front());
}

std::vector<KeptGame> GameArchive::gamesOf(const Account& player, int lines, int64_t skipped, int64_t most) const {
    // Each half of the union can use the index for its colour. The inner order and limit pick the
    // page, and the outer order is needed because IN keeps none. With 20 skipped and at most 10,
    // the result is the 21st to the 30th latest game.
    return select(R"(number IN (
                         SELECT number FROM games WHERE black = ?1 AND lines = ?2 UNION ALL
                         SELECT number FROM games WHERE white = ?1 AND lines = ?2
                         ORDER BY number DESC LIMIT ?4 OFFSET ?3)
                     ORDER BY number DESC)",
                  player.key, lines, skipped, most);
}

int64_t GameArchive::countOf(const Account& player, int lines) const {
    // A sum of two counts gives a row even for a player without games, so there is a value to
    // dereference.
    return *m_store.value("SELECT (SELECT count(*) FROM games WHERE black = ?1 AND lines = ?2) + "
                          "(SELECT count(*) FROM games WHERE white = ?1 AND lines = ?2)",
                          player.key, lines);
}

std::vector<KeptGame> GameArchive::moneyGamesOf(const Account& player, int lines, int64_t most) const {
    // Here ?3 is the limit, as nothing is skipped.
    return select(R"(number IN (
                         SELECT number FROM games WHERE black = ?1 AND lines = ?2 AND stake > 0 UNION ALL
                         SELECT number FROM games WHERE white = ?1 AND lines = ?2 AND stake > 0
                         ORDER BY number DESC LIMIT ?3)
                     ORDER BY number DESC)",
                  player.key, lines, most);
}

} // namespace server
