// What the game's popups cost. Aim: opening one takes at most a frame, 16 ms.

#include "mirel2d/scene/Scene.h"
#include "tests/support/Stage.h"
#include "ui/layer/CCZ4UILayerEx.h"
#include "ui/popup/BaseZ4Popup.h"

#include <benchmark/benchmark.h>

#include <optional>

using namespace mirel2d;

namespace {

constexpr const char* kFile = "spr/popups_test.z4spr";
constexpr int kManyPopups = 20;

BaseZ4Popup* makePopup(const char* multiScene) {
    BaseZ4Popup* popup =
        BaseZ4Popup::simplePopup(kFile, multiScene, true, ePopupActionType::Fade, BaseZ4Popup::kDimAlpha);
    popup->CreateBaseWin();
    return popup;
}

void openMany(Stage& stage) {
    for (int i = 0; i < kManyPopups; ++i)
        stage.scene()->addChild(makePopup("resign"));
    stage.runFor(0.3, 0.1);
}

void buildLargest(benchmark::State& state) {
    Stage stage;
    state.counters["controls"] = stage.show(makePopup("bets"))->getControls().size();
    for (auto _ : state) {
        benchmark::DoNotOptimize(makePopup("bets"));
        state.PauseTiming();
        stage.step(); // Frees it.
        state.ResumeTiming();
    }
}
BENCHMARK(buildLargest)->Unit(benchmark::kMicrosecond);

/// Built, shown for its first frame over a screen, and removed.
void openLargest(benchmark::State& state) {
    Stage stage;
    stage.show(CCZ4UILayerEx::simpleUI(kFile, "lobby"));
    stage.add(makePopup("bets"))->CloseForce();
    for (auto _ : state)
        stage.add(makePopup("bets"))->CloseForce();
    stage.add(makePopup("bets"));
    stage.runFor(0.3, 0.1);
    stage.picture().save("popups_largest");
    state.counters["draw calls"] = stage.drawCalls();
}
BENCHMARK(openLargest)->Unit(benchmark::kMicrosecond);

/// The same in a program that has just started: the file is read, and its art and letters are painted.
void openLargestForTheFirstTime(benchmark::State& state) {
    std::optional<Stage> stage;
    for (auto _ : state) {
        state.PauseTiming();
        stage.emplace();
        state.ResumeTiming();
        stage->add(makePopup("bets"))->CloseForce();
    }
}
BENCHMARK(openLargestForTheFirstTime)->Unit(benchmark::kMicrosecond)->Iterations(5);

/// With the frame that follows. All twenty hear the key, and none closes.
void backKeyUnderMany(benchmark::State& state) {
    Stage stage;
    stage.show(CCZ4UILayerEx::simpleUI(kFile, "lobby"));
    openMany(stage);
    for (auto _ : state)
        stage.pressBack();
}
BENCHMARK(backKeyUnderMany)->Unit(benchmark::kMicrosecond);

void removeMany(benchmark::State& state) {
    Stage stage;
    stage.show(CCZ4UILayerEx::simpleUI(kFile, "lobby"));
    for (auto _ : state) {
        state.PauseTiming();
        openMany(stage);
        state.ResumeTiming();
        BaseZ4Popup::RemoveAllPopup();
    }
}
BENCHMARK(removeMany)->Unit(benchmark::kMicrosecond)->Iterations(50);

} // namespace
