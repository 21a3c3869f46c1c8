// A frame of a play scene with 250 numbered stones. Aims: 0.5 ms outside the driver, and 10 draw calls.

#include "flow/cSceneManager.h"
#include "room/ai/AIPlayScene.h"
#include "room/board/BoardLayer.h"
#include "rules/KWBDRuleExMgr.h"
#include "tests/support/Journey.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int kStones = 250;

void showCrowdedGame(Journey& game) {
    GetSceneMgr()->ChangeScene(SCENE_AI_PLAY);
    game.runFor(1);
    game.tap("<btn>confirm");
    game.runFor(8);
    // Each colour fills the board from its own edge, so nothing is captured.
    for (int move = 0; move < kStones; ++move) {
        const int x = move / 2 % kMaxBoardLines, row = move / 2 / kMaxBoardLines;
        GetRuleMgr()->Put(RULEBOARD_AIPLAY, x, move % 2 ? kMaxBoardLines - 1 - row : row, STONE_TO_MOVE, 0, true);
    }
    AIPlayScene::current()->GetBoardLayer()->SetShowStoneNumber(true);
    AIPlayScene::current()->GetBoardLayer()->RefreshUI();
}

void crowdedPlayFrame(benchmark::State& state) {
    Journey game;
    showCrowdedGame(game);
    for (auto _ : state)
        game.step();
    state.counters["draw calls"] = game.drawCalls();
}
BENCHMARK(crowdedPlayFrame)->Unit(benchmark::kMicrosecond)->Iterations(2000);

/// What a move costs the view.
void redrawCrowdedBoard(benchmark::State& state) {
    Journey game;
    showCrowdedGame(game);
    for (auto _ : state)
        AIPlayScene::current()->GetBoardLayer()->RefreshUI();
}
BENCHMARK(redrawCrowdedBoard)->Unit(benchmark::kMicrosecond)->Iterations(2000);

} // namespace
