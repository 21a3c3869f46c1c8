// What the online game costs. Aims: a frame with 250 numbered stones takes at most 0.5 ms outside the driver and 10
// draw calls; a stone is on the opponent's screen at most 3 frames after the place button.

#include "tests/support/GameOnScreen.h"
#include "tests/support/OnlineTable.h"
#include "tests/support/ScriptedRoom.h"

#include <benchmark/benchmark.h>

#include <algorithm>

namespace {

constexpr const char* kLongGame = "Hon-67-5.mgt";
constexpr int kStones = 250;

int countShownStones() {
    int stones = 0;
    for (const auto& column : shownStones())
        stones += static_cast<int>(std::ranges::count_if(column, isPlayer));
    return stones;
}

/// The clock runs, so every thirtieth frame has a digit to change.
void frameWithNumberedStones(benchmark::State& state) {
    ScriptedRoom game({.colour = STONE_EMPTY, .seconds = 3600});
    game.start();
    for (int moves = kStones; countShownStones() < kStones; ++moves)
        game.replay(kLongGame, moves);
    game.stage.tap("<btn>message");
    for (auto _ : state)
        game.stage.runFor(1.0 / 30, 1.0 / 30);
    game.stage.picture();
    state.counters["draw calls"] = game.stage.drawCalls();
}
BENCHMARK(frameWithNumberedStones)->Unit(benchmark::kMicrosecond)->Iterations(3000);

/// The frame in which a move arrives late in a game: its sound replays the record, and all stones are shown anew.
void frameWithMove(benchmark::State& state) {
    ScriptedRoom game({.colour = STONE_EMPTY});
    game.start();
    game.replay(kLongGame, kStones);
    game.stage.tap("<btn>message");
    const std::vector<tagPOINTTTYPE> moves = ScriptedRoom::movesOf(kLongGame);
    size_t next = kStones;
    for (auto _ : state)
        game.move(moves.at(next++));
}
BENCHMARK(frameWithMove)->Unit(benchmark::kMicrosecond)->Iterations(70);

/// One program stands for both ends: the frames from the finger leaving the button until the server has the stone,
/// and those from the server having the next one until it is shown.
void stoneToOpponent(benchmark::State& state) {
    OnlineTable table(STONE_BLACK, 19);
    int frames = 0;
    const auto countFramesUntil = [&](const std::function<bool()>& arrived) {
        for (; !arrived(); ++frames)
            table.game.step();
    };
    for (auto _ : state) {
        placeStone(table.game, {15, 3});
        frames = 1;
        countFramesUntil([&] { return table.judge->moveCount() == 1; });
        table.game.settle();
        table.judge->play(STONE_WHITE, {3, 15});
        countFramesUntil([] { return shownStones()[3][15] == STONE_WHITE; });
    }
    state.counters["frames"] = frames;
}
BENCHMARK(stoneToOpponent)->Unit(benchmark::kMicrosecond)->Iterations(1);

} // namespace
