// A list of 300 rows, of which 30 are in view. Aim: 1.5 ms a frame while it scrolls, without the GPU driver.

#include "tests/support/Stage.h"
#include "z4render/layer/CCZ4UILayer.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

#include <benchmark/benchmark.h>

using namespace mirel2d;

namespace {

constexpr const char* kFile = "spr/scroll_test.z4spr";

CCZ4ScrollLayer* showList(Stage& stage) {
    return stage.show(CCZ4UILayer::simpleUI(kFile, "rooms"))->getControlAs<CCZ4ScrollLayer>("<scroll>rooms");
}

void fill(CCZ4ScrollLayer& list) {
    list.lockUpdateItem();
    list.removeAllItems();
    for (int player = 0; player < 300; ++player) {
        auto* row = CCZ4UILayer::simpleUI(kFile, "line");
        row->getControlAs<CCZ4Font>("<text>name")->setText("Player " + std::to_string(player));
        list.addItem(row);
    }
    list.unlockUpdateItem();
}

/// A fling is the dearest way to scroll: it looks at every row twice in a frame.
void flungListFrame(benchmark::State& state) {
    Stage stage({.launchGame = false});
    CCZ4ScrollLayer* list = showList(stage);
    fill(*list);
    Vec2 ends[2];
    list->calcScrollRangePos(&ends[0], &ends[1]);
    int flings = 0;
    for (auto _ : state) {
        if (list->getContainer()->getNumberOfRunningActions() == 0)
            list->MoveAction(7, ends[++flings % 2]);
        stage.step();
    }
    state.counters["draw calls"] = stage.drawCalls();
    state.counters["visible rows"] = static_cast<double>(Stage::findAll<CCZ4UILayer>(list).size());
}
BENCHMARK(flungListFrame)->Unit(benchmark::kMicrosecond);

void refillList(benchmark::State& state) {
    Stage stage({.launchGame = false});
    CCZ4ScrollLayer* list = showList(stage);
    for (auto _ : state) {
        fill(*list);
        stage.step();
    }
}
BENCHMARK(refillList)->Unit(benchmark::kMillisecond);

} // namespace
