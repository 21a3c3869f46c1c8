#pragma once

#include "platform_common/records/BettingRecords.h"

#include <string>
#include <vector>

namespace server {

class Account;
class Game;
class Server;
class Store;

/// The bit by which a client asks for the records of one kind of game.
enum class GameClass { NineDan = 1, Professional = 2 };

/// Something that a player has staked on a game: a bet, or an entry in the game's lotto.
struct Wager {
    enum class Kind { Bet, LottoEntry };

    int64_t number = 0;
    Kind kind = Kind::Bet;
    int64_t account = 0;
    int64_t time = 0; ///< In epoch seconds.
    std::string game = {};
    GameClass gameClass = GameClass::NineDan;
    int room = 0;
    std::string black = {}; ///< Nicknames.
    std::string white = {};
    int section = 0; ///< From 0.
    int ordinal = 0; ///< From 1: among the player's bets in the section, or entries in the game.
    int colour = 0;
    int64_t stake = 0; ///< Gold for a bet, diamonds for an entry.
    int itemFlags = 0;
    int rate = 0; ///< In hundredths.
    BetResult result = BetResult::Open;
    int64_t payout = 0; ///< Gold.

    /// One of the player's on that game, made now.
    static Wager on(const Game& game, const Account& player, Kind kind);
};

/// All wagers, open and settled.
class Ledger {
public:
    explicit Ledger(Server& server);

    void add(const Wager& wager);
    /// Stores its result and payout.
    void close(const Wager& wager);

    /// Those on every game, the oldest first.
    std::vector<Wager> open(Wager::Kind kind) const;
    std::vector<Wager> openOf(const Account& player, Wager::Kind kind) const;
    std::vector<Wager> openOn(const Game& game, Wager::Kind kind) const;
    std::vector<Wager> of(const Account& player, const Game& game, Wager::Kind kind) const;
    /// The open ones first, then the latest.
    std::vector<Wager> page(const Account& player, Wager::Kind kind, GameClass gameClass, int64_t skipped,
                            int most) const;

private:
    std::vector<Wager> select(const char* which, const auto&... values) const;

    Store& m_store;
};

} // namespace server
