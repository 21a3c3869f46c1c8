// A slow line on the way into a game.

#include "tests/support/OnlineTable.h"
#include "tests/support/Relay.h"

#include <gtest/gtest.h>

namespace {

TEST(SlowWay, AGameThatBeganInTheBackgroundShowsTheTimeThatIsLeft) {
    OnlineTable table{JourneyOptions()};
    table.game.choose("<btn>matching_menu");
    table.game.tap("<btn>19_btn");
    table.game.enterBackground();
    table.other.askForDirectMatch();
    table.game.runFor(90, 0.25);
    table.game.enterForeground();
    table.awaitStart();
    table.expectInStep();
}

TEST(SlowWay, WhoeverComesFromTheSignInIntoAGameHasLostNoConnection) {
    Relay line;
    OnlineTable table(line.between());
    table.meet(WireGamer::friendlyGame(STONE_WHITE, 9));
    line.slowDown(1);
    table.game.restartClient(SCENE_GAME);
    EXPECT_FALSE(table.game.shows("IDSM_PLAY_STATUS_OFFLINE"));
    table.game.shot("online_awaiting_board");
    table.game.runFor(3, 0.1);
    table.expectInStep();
}

} // namespace
