// What the rules cost: playing moves, loading and replaying records, and counting.

#include "rules/CKWBdRule.h"
#include "tests/support/RealGames.h"

#include <benchmark/benchmark.h>

#include <cstdint>
#include <utility>
#include <vector>

namespace {

/// Plays random legal moves, never into an eye of the mover's own, until both sides pass.
class RandomPlayer {
public:
    /// Returns the number of stones played.
    int playOut(CBdRule& rules) {
        constexpr int longestGame = 1000; // simple ko allows endless ones
        rules.Init(kMaxBoardLines, kDefaultKomi, 0);
        m_emptyCount = 0;
        for (int x = 0; x < kMaxBoardLines; ++x)
            for (int y = 0; y < kMaxBoardLines; ++y)
                m_empty[m_emptyCount++] = {x, y};

        int moves = 0;
        for (int passes = 0; passes < 2 && moves < longestGame;) {
            if (move(rules)) {
                ++moves;
                passes = 0;
            } else {
                rules.pass();
                ++passes;
            }
        }
        return moves;
    }

private:
    bool move(CBdRule& rules) {
        for (int untried = m_emptyCount; untried > 0; --untried) {
            tagPOINTTTYPE& point = m_empty[randomBelow(untried)];
            if (!isOwnEye(rules, point) && rules.put(point.x, point.y)) {
                point = m_empty[--m_emptyCount];
                for (const bpoint& captured : rules.ModifiedPosition())
                    m_empty[m_emptyCount++] = {captured.x, captured.y};
                return true;
            }
            std::swap(point, m_empty[untried - 1]);
        }
        return false;
    }

    /// A false eye does not count: it must be filled, or the game would end in endless kos.
    static bool isOwnEye(const CBdRule& rules, tagPOINTTTYPE point) {
        // At the edge, the line on the other side stands in for the missing one.
        const auto before = [](int line) { return line > 0 ? line - 1 : 1; };
        const auto after = [](int line) { return line < kMaxBoardLines - 1 ? line + 1 : line - 1; };
        const ByteGrid& stones = rules.GetBoard().GetStones();
        const auto [x, y] = point;
        const int left = before(x), right = after(x), above = before(y), below = after(y);
        const int own = rules.GetGameTurn();
        if (!(stones[left][y] & stones[right][y] & stones[x][above] & stones[x][below] & own))
            return false;
        const int foe = opponentOf(own);
        const int spoiledCorners = (stones[left][above] == foe) + (stones[left][below] == foe) +
                                   (stones[right][above] == foe) + (stones[right][below] == foe);
        return spoiledCorners < 2;
    }

    int randomBelow(int limit) {
        m_random = m_random * 6364136223846793005u + 1442695040888963407u;
        return static_cast<int>((m_random >> 32) * limit >> 32);
    }

    std::array<tagPOINTTTYPE, kMaxBoardLines * kMaxBoardLines> m_empty;
    int m_emptyCount = 0;
    std::uint64_t m_random = 1;
};

/// Items are legal moves; choosing them, and the tries that are refused, are part of the time.
void randomGames(benchmark::State& state) {
    CBdRule rules;
    RandomPlayer player;
    std::int64_t moves = 0;
    for (auto _ : state)
        moves += player.playOut(rules);
    state.SetItemsProcessed(moves);
}
BENCHMARK(randomGames)->Unit(benchmark::kMicrosecond);

/// The rules alone: the same kind of games, chosen beforehand, and too many for the processor to learn by heart.
void randomGamesReplayed(benchmark::State& state) {
    CBdRule rules;
    RandomPlayer player;
    std::vector<Vpoint> games(500);
    for (Vpoint& game : games) {
        player.playOut(rules);
        game = rules.GetKibo();
    }
    std::int64_t moves = 0;
    std::size_t next = 0;
    for (auto _ : state) {
        rules.Init(kMaxBoardLines, kDefaultKomi, 0);
        for (const auto [x, y, colour] : games[next++ % games.size()])
            if (colour == STONE_PASS)
                rules.pass();
            else
                moves += rules.put(x, y);
    }
    state.SetItemsProcessed(moves);
}
BENCHMARK(randomGamesReplayed)->Unit(benchmark::kMicrosecond);

void loadAndReplay(benchmark::State& state, const char* name, int moves) {
    const std::string text = realGame(name);
    CKWBdRule board;
    for (auto _ : state) {
        board.SetSgf(text);
        board.Play(CKWBdRule::kToEnd);
    }
    if (board.GetCurrMove() != moves)
        state.SkipWithError("the record was not played to its end");
}
BENCHMARK_CAPTURE(loadAndReplay, 235_moves, "M-76-3.sgf", 235)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(loadAndReplay, 250_moves, "M-69-3.mgt", 250)->Unit(benchmark::kMicrosecond);

void countFinishedBoard(benchmark::State& state) {
    CBdRule rules;
    RandomPlayer().playOut(rules);
    const Spoint noneDead;
    int white = 0;
    int black = 0;
    for (auto _ : state) {
        rules.CountHouse(white, black);
        rules.SetSafety(noneDead);
        rules.CountHouse(white, black);
        rules.CountHouseOff();
        benchmark::DoNotOptimize(white + black);
    }
}
BENCHMARK(countFinishedBoard)->Unit(benchmark::kMicrosecond);

} // namespace
