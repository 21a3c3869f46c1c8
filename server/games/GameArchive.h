#pragma once

#include "rules/RecordResult.h"
#include "server/engine/Position.h"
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
        std::string id = {};
        std::string nickname = {};
        int rank = 0;

        static Player of(const Account& account);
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

/// What is needed to keep a game, wherever it was played.
struct FinishedGame {
    KeptGame::Player black;
    KeptGame::Player white;
    Terms terms; ///< The board, the handicap and the komi are the position's.
    Position position;
    RecordResult result;
    int64_t startTime = 0;
    int64_t winnings = 0;
};

/// Every game that was played to a result, in a room or against the AI.
class GameArchive {
public:
    explicit GameArchive(Server& server);

    void keep(const Game& game, int64_t winnings);
    void keep(const FinishedGame& game);

    std::optional<KeptGame> find(int64_t number) const;
    /// An account's games on a board of that size, the latest first.
    std::vector<KeptGame> gamesOf(const Account& player, int lines, int64_t skipped, int64_t most) const;
    int64_t countOf(const Account& player, int lines) const;
    /// The same, but only those with a stake.
    std::vector<KeptGame> moneyGamesOf(const Account& player, int lines, int64_t most) const;

private:
    std::vector<KeptGame> select(const char* which, const auto&... values) const;

    Store& m_store;
};

} // namespace server
