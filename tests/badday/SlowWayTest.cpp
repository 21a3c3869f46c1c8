// A slow line on the way into a game, and what happens before the player hears of it.

#include "facade/GameSystemMgr.h"
#include "state/PlayerMgr.h"
#include "tests/support/OnScreen.h"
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

/// Until the player is in it. The board takes a while longer on a slow line.
void awaitRoom(Journey& game) {
    GetPlayerMgr()->roomIdentify.clear();
    ASSERT_TRUE(game.runUntil([] { return !GetPlayerMgr()->roomIdentify.empty(); }));
}

TEST(SlowWay, AWatcherWhoComesInAsAPlayerGoesSeesTheOthersClockRunOn) {
    Relay line;
    Journey game(line.between());
    WireGamer black(game.server, "Dolsori"), white(game.server, "Haneul");
    const server::Game& judge = WireGamer::startGame(black, white, WireGamer::friendlyGame(STONE_BLACK));
    line.slowDown(0.15);
    GameSystem()->RoomIn(judge.room().number);
    awaitRoom(game);
    white.hangUp();
    game.runFor(1, 0.05);
    EXPECT_TRUE(screenSays("Haneul lost the connection"));
    white.comeBack();
    game.runFor(5, 0.05);
    EXPECT_EQ(OnlineTable::difference(judge, STONE_EMPTY), "");
}

} // namespace
