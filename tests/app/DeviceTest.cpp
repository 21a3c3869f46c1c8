/*
 * Holds the game to one rule: after whatever the device does, the screen matches that of a fresh
 * launch at the same size, pixel for pixel. Pictures of fresh launches are taken first, and then a
 * single stage goes through the background, new sizes and a lost surface.
 */
#include "mirel2d/scene/Scene.h"
#include "tests/support/BusyScreen.h"
#include "tests/support/Stage.h"

#include <gtest/gtest.h>

namespace {

// The stage is gone when this returns, so nothing of it is left for the next one to lean on.
Picture pictureOfAFreshLaunch(int width, int height) {
    Stage stage({.width = width, .height = height});
    stage.add(createBusyScreen(false));
    return stage.picture();
}

TEST(Device, TheGameLooksFreshlyLaunchedWhateverTheDeviceDoes) {
    const Picture small = pictureOfAFreshLaunch(360, 640);
    const Picture tall = pictureOfAFreshLaunch(1080, 2400);
    Stage stage;
    stage.add(createBusyScreen(false));
    const Picture first = stage.picture().save("device_launched");
    // Makes sure that there is something to see. Otherwise two empty pictures would match as well.
    EXPECT_GT(first.shareOf({255, 255, 255, 255}, 60), 0.05) << "the white stones";
    EXPECT_LE(stage.drawCalls(), 60);

    stage.enterBackground();
    stage.runFor(400, 10);
    stage.enterForeground();
    EXPECT_EQ(stage.picture().save("device_back_from_background").differenceFrom(first), 0);

    stage.resize(360, 640);
    EXPECT_EQ(stage.picture().save("device_360x640").differenceFrom(small), 0);

    stage.resize(1080, 2400);
    EXPECT_EQ(stage.picture().save("device_1080x2400").differenceFrom(tall), 0);

    // The surface is lost and the size changed while the game is in the background. The size goes
    // back to 480 by 880, that of the first picture.
    stage.enterBackground();
    stage.loseSurface();
    stage.resize(480, 880);
    stage.enterForeground();
    EXPECT_EQ(stage.picture().save("device_lost_surface").differenceFrom(first), 0);
}

} // namespace
