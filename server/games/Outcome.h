#pragma once

#include "rules/Stone.h"
#include "server/accounts/Account.h"

namespace server {

class Game;

/// What a finished game does to its players. The rules, all of which are the practice server's own:
///  - A void game changes nothing, and neither does a replayed one. Every other costs both the play cost.
///  - The loser pays the stake, and the winner gets it less the fee of the winner's membership. Both have it set
///    aside from the start of the game.
///  - A game that was hardly played, with fewer moves than the board has lines, moves no rank, rating, bonus or
///    place in the gold ranking.
///  - A graded game of fifty moves or more earns the winner the bonus of the membership. It travels with the stake,
///    as a result has one figure for all that the winner gets, and none for the loser.
///  - A rating game moves up to 32 points, by Elo's formula.
///  - The last twenty games at a rank, friendly ones aside, decide on the next, as the grade guide tells.
struct Outcome {
    struct Side {
        Standing standing;
        int64_t gain = 0; ///< Gold.
        int64_t loss = 0; ///< Gold.
    };

    bool counts = false;
    bool earned = false; ///< It says something of the players, so ranks, ratings and rankings follow it.
    Side black = {};
    Side white = {};
    int64_t winnings = 0;

    Side& side(int colour) { return colour == STONE_WHITE ? white : black; }
    const Side& side(int colour) const { return colour == STONE_WHITE ? white : black; }

    static Outcome of(const Game& game);
    /// As if it were void.
    static Outcome none(const Game& game);
};

} // namespace server
