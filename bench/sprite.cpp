// What sprites cost to play and to make.

#include "mirel2d/scene/Scene.h"
#include "tests/support/Stage.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <benchmark/benchmark.h>

using namespace mirel2d;

namespace {

constexpr const char* kArt = "spr/sprite_test.z4spr";

/// The processor's share of a frame of 300 playing sprites; nothing is rasterised.
void frameOf300Sprites(benchmark::State& state) {
    Stage stage({.launchGame = false});
    for (int i = 0; i < 300; ++i) {
        // Odd numbers play one scene and even ones a multi-scene, so the frame carries 150 of each
        // kind.
        CCZ4Sprite* sprite = i % 2 ? CCZ4Sprite::spriteSceneWithFile(kArt, "slide")
                                   : CCZ4Sprite::spriteMultiSceneWithFile(kArt, "rows");
        // Fills a grid of 15 columns and 20 rows: sprite 299 has column 14 and row 19, and so
        // stands at (336, 760).
        sprite->setPosition(i % 15 * 24, i / 15 * 40);
        sprite->setAniPlayLoop(true);
        sprite->playAnimation();
        stage.scene()->addChild(sprite);
    }
    for (auto _ : state)
        stage.step();
    state.counters["draw calls"] = stage.drawCalls();
}
BENCHMARK(frameOf300Sprites)->Unit(benchmark::kMicrosecond);

void spriteFromLoadedFile(benchmark::State& state) {
    Stage stage({.launchGame = false});
    // This sprite stays on the stage, which keeps the file in use, so the loop times the making
    // and not the reading.
    stage.add(CCZ4Sprite::spriteWithFile(kArt));
    for (auto _ : state) {
        CCZ4Sprite::spriteMultiSceneWithFile(kArt, "rows")->aniMakeContentToCenter();
        // Nothing retains the new sprite, so draining the pool frees it within its own turn, and
        // that counts too.
        drainAutoreleasePool();
    }
}
BENCHMARK(spriteFromLoadedFile)->Unit(benchmark::kMicrosecond);

} // namespace
