/*
 * Checks how time is handled in multi-scenes: which sounds and scripts fall into a span, how a
 * track repeats its scene, and how keys move it. The fixture loads one file with three
 * multi-scenes, which the tests address by number in the order they are written. Queries take a
 * span of two times and are repeated until they return false, with the query object remembering
 * how far it has come. The checks work on numbers alone and need no stage.
 */
#include "tests/anim/ArtFiles.h"
#include "tests/support/Picture.h"

#include <gtest/gtest.h>

using namespace mirel2d;

namespace {

class TimeLine : public testing::Test {
protected:
    // The slide scene moves a box from 0 to 100 in 100 units of time, so its left edge tells the
    // scene's own time.
    Z4Ptr<Z4Sprite> file = ArtFiles().load(R"({
      "scenes": {"slide": {"art": {"rect": [0, 0, 10, 10], "fill": "#fff", "keys": {"time": 100, "move": [100, 0]}}}},
      "multiScenes": {
        "sounds": {"time": 100, "tracks": [
          {"sound": "b", "start": 40}, {"sound": "a"}, {"sound": "c", "start": 40}, {"sound": "z", "start": 100},
          {"script": "event", "start": 40}]},
        "repeat": {"time": 1000, "tracks": {"scene": "slide", "start": 100, "duration": 500, "repeat": 2}},
        "keys": {"tracks": [{"sound": "a"}, {"scene": "slide", "start": 100, "keys": [
          {"time": 100, "at": [100, 0], "ease": "out"}, {"time": 100, "at": [0, 0]},
          {"time": 200, "at": [100, 0], "alpha": 0, "ease": "in"}]}]},
      },
    })");
    Z4XSprAni& set = *file->GetXSprAni();

    /// The sounds of consecutive windows, a bar after each.
    std::string heard(std::vector<std::uint64_t> times, bool loop) const {
        // A new query is made for each window, as it carries the position within that window from
        // one call to the next.
        std::string sounds;
        for (size_t i = 1; i < times.size(); ++i, sounds += '|') {
            for (XQUERYMSCENE_SOUND query; set.QueryMSceneSound(query, 0, times[i - 1], times[i], loop);)
                sounds += query.fileName;
        }
        return sounds;
    }
};

TEST_F(TimeLine, EachEventFiresOnceAPass) {
    // A window includes its beginning but not its end, so b and c at 40 come in the second one.
    // The end of the whole multi-scene is the exception: z at 100 still belongs to the window that
    // reaches it.
    EXPECT_EQ(heard({0, 40, 41, 100, 500}, false), "a|bc|z||");
    // Sorted by time, and in the order of the tracks where times are equal.
    EXPECT_EQ(heard({0, 500}, false), "abcz|");
    // When looping, 100 is both the end of one pass and the beginning of the next, so a and z come
    // together in the window from 100. The last window has b and c at 140, 240 and 340, and a and
    // z at 200 and 300.
    EXPECT_EQ(heard({0, 100, 101, 350}, true), "abc|az|bcazbcazbc|");

    XQUERYMSCENE_SCRIPT script;
    ASSERT_TRUE(set.QueryMSceneScript(script, 0, 0, 100, false));
    EXPECT_EQ(script.trackNo, 4);
    EXPECT_EQ(script.script->text, "event");
    // The query remembers the event it gave, so it is not given twice.
    EXPECT_FALSE(set.QueryMSceneScript(script, 0, 0, 100, false));

    std::string all;
    for (XQUERYMSCENE_SOUND query; set.QueryAllSound(query);)
        all += query.fileName;
    // Goes through all multi-scenes in the order of the tracks, whatever their times. The last a
    // is from "keys".
    EXPECT_EQ(all, "bacza");
}

TEST_F(TimeLine, ATrackRepeatsItsSceneThenHoldsItUntilItsEnd) {
    // The box is never left of 0, so this cannot be mistaken for a real place.
    constexpr float kAbsent = -1;
    // The scene runs twice from 100 to 300 and then rests at its end until 600. At 225 it is 25
    // into its second run. At 200 the first run shows its end and not the start of the next. With
    // looping, 1125 becomes 125, which is 25 into the scene.
    const struct {
        std::uint64_t time;
        bool loop;
        float left;
    } cases[] = {{99, false, kAbsent},  {100, false, 0},   {200, false, 100},
                 {225, false, 25},      {450, false, 100}, {600, false, 100},
                 {601, false, kAbsent}, {1125, true, 25},  {1125, false, kAbsent}};
    for (const auto& [time, loop, left] : cases) {
        Vec2 min, max;
        EXPECT_NEAR(set.GetMSceneBoundingArea(min, max, 1, time, loop) ? min.x : kAbsent, left, 0.01) << time;
    }
    // A whole number of lengths gives the end, where a plain remainder would give 0.
    EXPECT_EQ(Z4XSprAni::WrapTime(200, 100, true), 100u);
    // A length of 0 must not be divided by.
    EXPECT_EQ(Z4XSprAni::WrapTime(200, 0, true), 0u);
}

TEST_F(TimeLine, KeysEaseJumpAndHold) {
    // The times of the keys count from the track's start at 100, so the keys are at 200, 200 and
    // 300.
    const XTrackData& track = *set.GetTrackPt(2, 1);
    XPose pose;
    EXPECT_FALSE(track.GetInterpol_Scene(99, pose));
    // Halfway to the first key, "out" gives 100 * sin(45°) = 70.7. At 200 the second of the two
    // keys wins, which makes the jump. At 250 "in" gives 100 * (1 - cos(45°)) = 29.3. After the
    // last key its place is held.
    for (const auto& [time, x] : {std::pair{100, 0.0}, {150, 70.7}, {200, 0.0}, {250, 29.3}, {900, 100.0}}) {
        ASSERT_TRUE(track.GetInterpol_Scene(time, pose));
        EXPECT_NEAR(pose.position.x, x, 0.1) << time;
    }
    // The pose is still that of time 900, so this is the alpha of the last key.
    EXPECT_EQ(pose.alpha, 0);
}

} // namespace
