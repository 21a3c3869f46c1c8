// What a frame and a launch cost. Aims: 2 ms and 60 draw calls for the busy frame, 300 ms to the first frame.

#include "mirel2d/base/Director.h"
#include "mirel2d/render/GLState.h"
#include "mirel2d/render/Renderer.h"
#include "mirel2d/scene/Scene.h"
#include "tests/support/BusyScreen.h"
#include "tests/support/GameProcess.h"
#include "tests/support/Stage.h"

#include <benchmark/benchmark.h>

using namespace mirel2d;

namespace {

void runFrames(benchmark::State& state, Stage& stage) {
    for (auto _ : state) {
        stage.step();
        glFinish();
    }
    state.counters["draw calls"] = stage.drawCalls();
    state.counters["nodes"] = Director::getInstance()->getSceneNodeCount();
}

// The stage's frames do everything but hand the finished batches to the driver.

void emptyFrame(benchmark::State& state) {
    Stage stage;
    stage.show(Scene::create());
    runFrames(state, stage);
}
BENCHMARK(emptyFrame)->Unit(benchmark::kMicrosecond);

void busyFrame(benchmark::State& state) {
    Stage stage;
    stage.show(createBusyScreen(true));
    runFrames(state, stage);
}
BENCHMARK(busyFrame)->Unit(benchmark::kMicrosecond);

/// On a machine without a GPU this mostly measures the software rasteriser.
void busyFrameWithDriver(benchmark::State& state) {
    Stage stage;
    Renderer::instance().setScreenRasterised(true);
    stage.show(createBusyScreen(true));
    runFrames(state, stage);
}
BENCHMARK(busyFrameWithDriver)->Unit(benchmark::kMicrosecond)->UseRealTime();

/// A new process, so loading the libraries and the driver counts; saving the picture and ending do as well.
void launchToFirstFrame(benchmark::State& state) {
    const TempDir folder;
    for (auto _ : state) {
        if (runGameProcess(folder, "--frames 1").status != 0) {
            state.SkipWithError("the game did not run");
            break;
        }
    }
}
BENCHMARK(launchToFirstFrame)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(10);

} // namespace
