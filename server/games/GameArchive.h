#pragma once

#include "rules/RecordResult.h"
#include "server/games/Terms.h"

#include <optional>
#include <string>
#include <vector>

namespace server {

class Game;
class Server;
class Store;

/// A finished game, with its players as they were then.
struct KeptGame {
    struct Player {
        int64_t key = 0;
        std::string id;
        std::string nickname;
        int rank = 0;
    };

    int64_t number = 0;
    int64_t endTime = 0; ///< In epoch seconds.
    Player black;
    Player white;
    GameKind kind = GameKind::Graded;
    int lines = 0;
    int handicap = 0;
    int moves = 0;
    RecordResult result;
    int64_t stake = 0;
    int64_t winnings = 0;
    std::string sgf;
};

/// Every game that was played to a result in a room.
class GameArchive {
public:
    explicit GameArchive(Server& server);

    void keep(const Game& game, int64_t winnings);

    std::optional<KeptGame> find(int64_t number) const;
    /// An account's games on a board of that size, the latest first.
    std::vector<KeptGame> gamesOf(const Account& player, int lines, int64_t skipped, int64_t most) const;
    int64_t countOf(const Account& player, int lines) const;
    /// The same, but only those with a stake.
    std::vector<KeptGame> moneyGamesOf(const Account& player, int lines, int64_t most) const;

private:
    std::vector<KeptGame> select(const char* sql, const auto&... values) const;

    Store& m_store;
};

/// The game as it stands, with its result once it has one.
std::string sgfOf(const Game& game);

} // namespace server
