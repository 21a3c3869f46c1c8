// From the launch to the lobby. The waits that are meant pass on the set clock, so what is measured comes on top of
// them. Aims: 500 ms for all of it, 100 ms for making the ten later scenes.

#include "SingletonPack.h"
#include "flow/cSceneManager.h"
#include "state/SpecMgr.h"
#include "tests/support/Journey.h"

#include <benchmark/benchmark.h>

namespace {

/// Every frame of the logo and every capture of a scene change is there; the server is running before.
void launchToLobby(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        auto game = std::make_unique<Journey>(JourneyOptions{.travels = false});
        state.ResumeTiming();
        game->relaunch();
        game->server.runBeside(*game);
        if (!game->reach(SCENE_LOBBY))
            state.SkipWithError("the lobby was not reached");
        game->settle();
        state.PauseTiming();
        game.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(launchToLobby)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime()->Iterations(5);

void makeLaterScenes(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        auto stage = std::make_unique<Stage>();
        Spec()->LoadSpec();
        state.ResumeTiming();
        GetSceneMgr()->RestoreScene();
        state.PauseTiming();
        stage.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(makeLaterScenes)->Unit(benchmark::kMillisecond)->Iterations(5);

} // namespace
