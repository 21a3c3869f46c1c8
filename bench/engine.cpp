// How long the AI takes for a move. Aim: nine answers of ten are there within the time that it seems to think,
// which is 0.5, 1, 2 and 2 seconds from the easiest strength to the strongest.

#include "server/engine/GnuGo.h"

#include <benchmark/benchmark.h>
#include <poll.h>

#include <chrono>
#include <optional>
#include <vector>

using namespace server;

namespace {

/// One iteration is one move of a game that it plays against itself.
void moveOfTheAI(benchmark::State& state) {
    GnuGo engine(1);
    Position game;
    std::vector<double> seconds;
    for (auto _ : state) {
        const auto asked = std::chrono::steady_clock::now();
        std::optional<Choice> choice;
        const auto thinking = engine.move(game, static_cast<Strength>(state.range()),
                                          [&](std::optional<Choice> given) { choice = given.value(); });
        for (; !choice; engine.poll()) {
            pollfd child{engine.descriptors().front(), POLLIN, 0};
            poll(&child, 1, -1);
        }
        seconds.push_back(std::chrono::duration<double>(std::chrono::steady_clock::now() - asked).count());
        game.moves.push_back({game.toMove(), choice->point});
    }
    std::ranges::sort(seconds);
    state.counters["nine of ten, s"] = seconds[seconds.size() * 9 / 10];
    state.counters["slowest, s"] = seconds.back();
}
BENCHMARK(moveOfTheAI)
    ->ArgName("strength")
    ->DenseRange(0, 3)
    ->Iterations(160)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

} // namespace
