// One step through a record of 300 moves, with the board's redraw. Aim: 0.3 ms.

#include "SingletonPack.h"
#include "room/board/BoardLayerExGibo.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/SpecMgr.h"
#include "tests/support/RealGames.h"
#include "tests/support/Stage.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int kMoves = 300;

void loadLongGame() {
    GetRuleMgr()->Open(RULEBOARD_GIBO);
    for (const auto& file : std::filesystem::directory_iterator(kRealGames)) {
        if (GetRuleMgr()->SetSgf(RULEBOARD_GIBO, realGame(file.path())) &&
            GetRuleMgr()->GetTotalMove(RULEBOARD_GIBO) >= kMoves)
            return;
    }
    throw std::runtime_error("no game is long enough");
}

/// Back and forth at its end, where a step costs most. With the argument 1 the stones show their numbers.
void stepAtTheEnd(benchmark::State& state) {
    Stage stage;
    Spec()->LoadSpec();
    loadLongGame();
    GetRuleMgr()->Play(RULEBOARD_GIBO, kMoves);
    auto* board = stage.show(BoardLayerExGibo::create());
    board->SetShowStoneNumber(state.range(0) != 0);
    int direction = 1;
    for (auto _ : state) {
        board->MoveN(direction = -direction);
        board->RefreshUI();
    }
}
BENCHMARK(stepAtTheEnd)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

} // namespace
