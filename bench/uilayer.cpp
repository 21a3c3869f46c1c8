// What screens and popups cost once their file is loaded. Aim: 5 ms for a screen of 40 controls.

#include "tests/support/Stage.h"
#include "z4render/popup/CCZ4ResizablePopup.h"

#include <benchmark/benchmark.h>

using namespace mirel2d;

namespace {

constexpr const char* kFile = "spr/ui_gallery.z4spr";

/// Freeing the screen counts too, in the empty frame that follows.
void buildScreen(benchmark::State& state) {
    Stage stage({.launchGame = false});
    const RefPtr<CCZ4UILayer> keepsTheFileLoaded(CCZ4UILayer::simpleUI(kFile, "forty"));
    state.counters["controls"] = keepsTheFileLoaded->getControls().size();
    for (auto _ : state) {
        benchmark::DoNotOptimize(CCZ4UILayer::simpleUI(kFile, "forty"));
        stage.step();
    }
}
BENCHMARK(buildScreen)->Unit(benchmark::kMicrosecond);

/// With the first frame, which lays out the texts.
void buildAndShowScreen(benchmark::State& state) {
    Stage stage({.launchGame = false});
    stage.show(CCZ4UILayer::simpleUI(kFile, "forty"));
    for (auto _ : state)
        stage.show(CCZ4UILayer::simpleUI(kFile, "forty"));
    state.counters["draw calls"] = stage.drawCalls();
}
BENCHMARK(buildAndShowScreen)->Unit(benchmark::kMicrosecond);

/// Built, sized for its text and drawn once over that screen.
void openPopup(benchmark::State& state) {
    Stage stage({.launchGame = false});
    stage.show(CCZ4UILayer::simpleUI(kFile, "forty"));
    for (auto _ : state) {
        auto* popup = CCZ4ResizablePopup::simplePopup(kFile, "message", true, ePopupActionType::Default);
        popup->resizeWithText("Your opponent asks to take back the last move. If you agree, both clocks are set "
                              "back to where they stood before it.");
        stage.add(popup)->destroyUI();
    }
}
BENCHMARK(openPopup)->Unit(benchmark::kMicrosecond);

} // namespace
