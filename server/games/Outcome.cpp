/*
 * Works out what a finished game does to both players: their new standings and the gold that each
 * gains or loses. Nothing is stored here; Games::settle applies the values afterwards. Outcome::of
 * begins with unchanged standings and returns them as they are if the game does not count.
 * Otherwise it finds each side's verdict, lets standingAfter update tallies, rating and rank, and
 * then reckons stake, cost and bonus.
 */
#include "server/games/Outcome.h"

#include "server/accounts/Grades.h"
#include "server/games/Game.h"
#include "server/games/Room.h"
#include "server/shop/Benefits.h"

#include <bit>
#include <cmath>

namespace server {
namespace {

constexpr double kMostRatingPoints = 32;
constexpr double kTenfoldOddsPoints = 400;
constexpr int kLeastMovesForBonus = 50;
constexpr int kHighestQuickRank = 42;
/// Of the last twenty games, up to that rank and above it.
struct Hurdles {
    int winsToRise;
    int lossesToFall;
};
// Up to rank 42, nine wins raise a player and ten losses lower one; above it, it takes 14 and 13.
constexpr Hurdles kQuickHurdles{9, 10};
constexpr Hurdles kSlowHurdles{14, 13};
constexpr int kHighestStreakRank = 49;
// The five lowest bits, which are the five latest games.
constexpr uint32_t kStreak = 0b11111;

enum class Verdict { Win, Loss, Draw };

void enter(Tally& tally, Verdict verdict) {
    switch (verdict) {
    case Verdict::Win:
        ++tally.wins;
        break;
    case Verdict::Loss:
        ++tally.losses;
        break;
    case Verdict::Draw:
        ++tally.draws;
        break;
    }
}

// The Elo formula. Between equal ratings 0.5 is expected, so a win brings 16 points and a loss
// costs 16. Against someone 400 points stronger about 0.09 is expected, and a win brings 29.
int ratingChange(int own, int other, Verdict verdict) {
    const double expected = 1 / (1 + std::pow(10, (other - own) / kTenfoldOddsPoints));
    const double achieved = verdict == Verdict::Win ? 1 : verdict == Verdict::Draw ? 0.5 : 0;
    return static_cast<int>(std::lround(kMostRatingPoints * (achieved - expected)));
}

/// By the conditions that the client's profile shows.
void reviewRank(Standing& standing) {
    const Hurdles hurdles = standing.rank <= kHighestQuickRank ? kQuickHurdles : kSlowHurdles;
    // Enough results among the recent games decide, or, up to rank 49, five in a row.
    const auto decides = [&](uint32_t results, int needed) {
        return std::popcount(results) >= needed ||
               (standing.rank <= kHighestStreakRank && (results & kStreak) == kStreak);
    };
    // Rising is tested first. Losses are the games entered without a win bit, so places not yet
    // filled count as neither.
    const int step = decides(standing.recentWins, hurdles.winsToRise)                             ? +kRanksInGrade
                     : decides(standing.recentGames & ~standing.recentWins, hurdles.lossesToFall) ? -kRanksInGrade
                                                                                                  : 0;
    // At the highest or lowest rank the clamp leaves the rank as it was, and startAtRank is not
    // called.
    if (const int rank = std::clamp(standing.rank + step, kLowestRank, kHighestRank); step && rank != standing.rank)
        standing.startAtRank(rank);
}

/// Every game is entered, but only one that is earned moves a rating or counts towards a rank.
Standing standingAfter(const Game& game, int colour, Verdict verdict, bool earned) {
    const Account& player = game.player(colour);
    Standing standing = player;
    // Games on nine lines have their own tally and rating and never reach the code for ranks.
    if (game.terms().lines == kNineLines) {
        enter(standing.ratingGames, verdict);
        if (game.terms().isForRating() && earned)
            standing.rating += ratingChange(player.rating, game.player(opponentOf(colour)).rating, verdict);
        return standing;
    }
    enter(standing.games, verdict);
    if (game.terms().kind == GameKind::Friendly)
        return standing;
    if (verdict != Verdict::Draw && earned) {
        // The newest game enters at the lowest bit and the mask drops the oldest. Wins of 0110
        // become 1101 after a win and 1100 after a loss. Draws are not entered.
        standing.recentWins = (standing.recentWins << 1 | (verdict == Verdict::Win)) & kAllRecentGames;
        standing.recentGames = (standing.recentGames << 1 | 1) & kAllRecentGames;
    }
    // House players keep their ranks, so that every grade has its own.
    if (!player.isHouse()) {
        enter(standing.gamesAtRank, verdict);
        if (earned)
            reviewRank(standing);
    }
    return standing;
}

} // namespace

Outcome Outcome::none(const Game& game) {
    return {.black = {game.player(STONE_BLACK)}, .white = {game.player(STONE_WHITE)}};
}

Outcome Outcome::of(const Game& game) {
    Outcome outcome = none(game);
    outcome.counts = game.result().reason != kVoidGame.reason && !game.room().billing.isLiveMatch;
    if (!outcome.counts)
        return outcome;

    // On 19 lines a game needs at least 19 moves to be earned.
    outcome.earned = game.moveCount() >= game.terms().lines;
    const int winner = static_cast<int>(game.result().winner);
    for (const int colour : {STONE_BLACK, STONE_WHITE}) {
        const Account& player = game.player(colour);
        const Verdict verdict = !isPlayer(winner) ? Verdict::Draw : colour == winner ? Verdict::Win : Verdict::Loss;
        Side& side = outcome.side(colour);
        side.standing = standingAfter(game, colour, verdict, outcome.earned);

        // The stake was set aside, but the cost may have been spent on estimates.
        const int64_t stake = verdict == Verdict::Loss ? game.terms().stake : 0;
        // The cost is capped at the gold left after the stake. With 1000 gold, a stake of 900 and
        // a cost of 200, only 100 of the cost is taken, and the loss is 1000.
        side.loss = stake + std::min(game.terms().costFor(player), player.money().gold - stake);
        if (verdict == Verdict::Win && game.terms().kind == GameKind::Graded &&
            game.moveCount() >= kLeastMovesForBonus)
            side.gain = benefitsOf(player.premiumCode).matchBonus[0];
        // The fee depends on the winner's benefits and is rounded down: of a stake of 1050 at 5
        // percent, 52 is kept back and 998 won.
        if (verdict == Verdict::Loss)
            outcome.winnings = stake - stake * benefitsOf(game.player(winner).premiumCode).feePercent / 100;
    }
    // Added only after the loop, because the loop assigns the winner's bonus and would overwrite
    // winnings already added when the loser came first.
    outcome.side(winner).gain += outcome.winnings;
    return outcome;
}

} // namespace server
