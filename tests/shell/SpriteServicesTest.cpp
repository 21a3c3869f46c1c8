/*
 * Plays small sprite scenes on a test stage and checks two services that work on them:
 * cUtil::UpdateGauge(), which turns a ratio into the sprite's progress, and SPRITE_RENDER_QUALITY,
 * which takes showLevel from the data of scene tracks and sets the device level. The art is
 * written to a file in the stage's home, as the loader takes a path.
 */
#include "SPRITE_RENDER_QUALITY.h"
#include "cUtil.h"
#include "tests/support/Stage.h"
#include "z4/anim/XTrackData.h"
#include "z4/anim/Z4Sprite.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <gtest/gtest.h>

using mirel2d::CCZ4Sprite;

namespace {

constexpr char kArt[] = R"({
  "scenes": {"dot": {"size": [8, 8], "art": [{"fill": "#f00"}]}},
  "multiScenes": {
    "bounded": {"size": [200, 10], "time": 1000, "tracks": [{"scene": "dot"}]},
    "unbounded": {"time": 1000, "tracks": [{"scene": "dot"}]},
    "levels": {"tracks": [
      {"scene": "dot", "data": {"showLevel": 3}}, {"scene": "dot", "data": {"showLevel": -1}},
      {"scene": "dot", "data": {"showLevel": 99}}, {"scene": "dot", "data": "{"}, {"data": {"showLevel": 3}}]}
  }})";

class SpriteServices : public testing::Test {
protected:
    CCZ4Sprite* show(const char* multiScene) {
        return stage.show(CCZ4Sprite::spriteMultiSceneWithFile(m_file.c_str(), multiScene));
    }

    Stage stage;

private:
    // Has to follow stage, whose home it is written to during construction.
    const std::string m_file = stage.home().write("art.z4spr", kArt);
};

TEST_F(SpriteServices, AGaugeFillsItsShareOfTheLayer) {
    const auto layer = mirel2d::makeRef<mirel2d::Node>();
    layer->setContentSize({100, 10});
    // The layer is half as wide as the bounded art (100 of 200), so 0.5 gives 0.25 and 3, cut to
    // 1, gives 0.5. Negative and NaN ratios count as 0. Art without a size takes the ratio as it
    // is.
    const std::tuple<const char*, float, float> cases[] = {{"bounded", 0.5f, 0.25f},
                                                           {"bounded", 3, 0.5f},
                                                           {"bounded", -1, 0},
                                                           {"bounded", NAN, 0},
                                                           {"unbounded", 0.4f, 0.4f}};
    for (const auto& [art, ratio, progress] : cases) {
        CCZ4Sprite* gauge = show(art);
        cUtil::UpdateGauge(layer, gauge, ratio, false);
        EXPECT_NEAR(gauge->aniGetProgressRatio(), progress, 0.001) << art << ' ' << ratio;
    }

    CCZ4Sprite* gauge = show("unbounded");
    cUtil::UpdateGauge(layer, gauge, 0.4f, false);
    // With true the gauge glides: about halfway from 0.4 to 0.8 after 0.1 seconds, and at rest
    // after 0.3.
    cUtil::UpdateGauge(layer, gauge, 0.8f, true);
    stage.runFor(0.1);
    EXPECT_NEAR(gauge->aniGetProgressRatio(), 0.6, 0.05);
    stage.runFor(0.2);
    EXPECT_NEAR(gauge->aniGetProgressRatio(), 0.8, 0.001);
}

TEST_F(SpriteServices, SceneTracksNameTheirOwnShowLevel) {
    SPRITE_RENDER_QUALITY::registerSpriteTrackVisibleControlFunc();
    const CCZ4Sprite* sprite = show("levels");
    // Track 0 has a valid level. The others have -1, 99, broken data and no scene, and stay at 0.
    for (int track = 0; track < 5; ++track)
        EXPECT_EQ(sprite->aniGetTrack(track)->showLevel, track == 0 ? 3 : 0) << track;

    // 2 is taken; 0 and 99 are out of range and leave it.
    for (const int level : {2, 0, 99})
        SPRITE_RENDER_QUALITY::setLowspecDeviceLevel(level);
    EXPECT_EQ(Z4Sprite::getShowDeviceLevel(), 2);

    SPRITE_RENDER_QUALITY::unregisterSpriteTrackVisibleControlFunc();
    // Loaded after the function is gone, the same art no longer gets its level.
    const std::string later = stage.home().write("later.z4spr", kArt);
    EXPECT_EQ(stage.show(CCZ4Sprite::spriteMultiSceneWithFile(later.c_str(), "levels"))->aniGetTrack(0)->showLevel,
              0);
}

} // namespace
