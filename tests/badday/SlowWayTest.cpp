// A slow line on the way into a game, and what happens before the player hears of it.

#include "facade/GameSystemMgr.h"
#include "state/PlayerMgr.h"
#include "tests/badday/WillingOpponent.h"
#include "tests/support/GameOnScreen.h"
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
    // The match is made and its clock runs at the server while the client spends 90 s in the
    // background. On its return the client has to show the server's remaining time instead of a
    // full clock.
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
    // The board is still on its way over the slow line, and this must not be shown as a lost
    // connection.
    EXPECT_FALSE(table.game.shows("IDSM_PLAY_STATUS_OFFLINE"));
    table.game.shot("online_awaiting_board");
    table.game.runFor(3, 0.1);
    table.expectInStep();
}

/// Until the player is in it. The board takes a while longer on a slow line.
void awaitRoom(Journey& game) {
    // The value from before the cut would end the wait at once, so it is cleared first.
    GetPlayerMgr()->roomIdentify.clear();
    ASSERT_TRUE(game.runUntil([] { return !GetPlayerMgr()->roomIdentify.empty(); }));
}

void move(WireGamer& player) {
    const auto [x, y] = freePoint(player.game());
    player.play(x, y);
}

struct Deed {
    const char* name;
    void (*happen)(WireGamer& opponent);
};

/// Each begins on the opponent's turn.
constexpr Deed kDeeds[] = {
    {"is away for a moment, and moves",
     [](WireGamer& opponent) {
         opponent.hangUp();
         opponent.comeBack();
         move(opponent);
     }},
    {"asks to count, gets no answer, and moves",
     [](WireGamer& opponent) {
         opponent.askToCount();
         // Nobody answers the question here, so up to 15 s are allowed until the opponent's turn
         // goes on.
         opponent.awaitTurn(15);
         move(opponent);
     }},
    {"moves, and loses the connection",
     [](WireGamer& opponent) {
         move(opponent);
         opponent.hangUp();
     }},
    {"resigns", [](WireGamer& opponent) { opponent.resign(); }},
};

TEST(SlowWay, WhatTheOpponentDoesMeanwhileCostsNoGame) {
    for (const bool standsStill : {false, true}) {
        Relay line;
        OnlineTable table(line.between());
        Journey& game = table.game;
        table.meet(WireGamer::friendlyGame(STONE_BLACK, 9));
        for (const Deed& deed : kDeeds) {
            SCOPED_TRACE(std::string(standsStill ? "The line stands still" : "The board is on its way back") +
                         ", and the opponent " + deed.name);
            // Either the client hears nothing for a while and then all at once, or it is back in
            // the room without the board. The deed happens in that gap.
            if (standsStill) {
                line.toClient.isHeldUp = true;
            } else {
                line.cut();
                line.slowDown(0.15);
                awaitRoom(game);
            }
            deed.happen(table.other);
            game.runFor(standsStill ? 7 : 1, 0.05);
            line.toClient.isHeldUp = false;
            line.slowDown(0);
            game.runFor(2, 0.05);
            if (table.judge->isOver()) {
                EXPECT_TRUE(game.shows("IDSM_RESULTPOPUP_WON"));
                // A resignation ends the match, so it has to be the last deed in the table.
                break;
            }
            if (table.judge->isAbsent(STONE_BLACK)) {
                EXPECT_TRUE(screenSays("to come back"));
                table.other.comeBack();
            }
            game.awaitNotice();
            table.expectInStep();
            // The player's stone gives the turn back to the opponent, on whose turn the next deed
            // begins.
            table.move(freePoint(*table.judge));
        }
    }
}

TEST(SlowWay, AWatcherWhoComesInAsAPlayerGoesSeesTheOthersClockRunOn) {
    Relay line;
    Journey game(line.between());
    WireGamer black(game.server, "Dolsori"), white(game.server, "Haneul");
    server::Game& judge = WireGamer::startGame(black, white, WireGamer::friendlyGame(STONE_BLACK));
    line.slowDown(0.15);
    GameSystem()->RoomIn(judge.room().number);
    awaitRoom(game);
    // White goes while the board is on its way to the watcher, who must learn of it all the same.
    // The 5 s after the return would let a halted clock fall visibly behind the server's.
    white.hangUp();
    game.runFor(1, 0.05);
    EXPECT_TRUE(screenSays("Haneul lost the connection"));
    white.comeBack();
    game.runFor(5, 0.05);
    EXPECT_EQ(OnlineTable::difference(judge, STONE_EMPTY), "");
}

TEST(SlowWay, TheStonesStayOnTheBoardThoughTheOpponentComesBackFirst) {
    Relay line;
    OnlineTable table(line.between());
    table.meet(WireGamer::friendlyGame(STONE_BLACK, 9));
    table.open();
    line.slowDown(0.15);
    table.other.hangUp();
    line.cutClientOff();
    awaitRoom(table.game);
    // From here on the client's requests get no answer, yet news still comes in. The opponent's
    // return must not clear the stones that are shown before a new board has arrived.
    line.toServer.isHeldUp = true;
    table.other.comeBack();
    table.game.runFor(1, 0.05);
    EXPECT_EQ(shownStones(), OnlineTable::stonesOf(*table.judge));
    line.toServer.isHeldUp = false;
    table.game.runFor(2, 0.05);
    table.expectInStep();
}

} // namespace
