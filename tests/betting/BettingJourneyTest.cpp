#include "betting/WinnerRate.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "server/bets/LiveMatch.h"
#include "state/PlayerMgr.h"
#include "tests/support/Journey.h"

#include <gtest/gtest.h>

TEST(BettingJourney, AWatcherStakesChipsAndFindsTheBet) {
    Journey game;
    const auto wait = [&] {
        game.settle();
        game.runFor(0.6, 0.1);
    };
    const auto press = [&](const char* button) {
        game.tap(button);
        wait();
    };
    GameSystem()->RoomIn(game.server.service<server::LiveMatch>().room()->number);
    ASSERT_TRUE(game.reach(SCENE_GAME));
    wait();
    const int64_t before = GetPlayerMgr()->GetUserInfo().money;

    GameSystem()->ShowPopup(WinnerRate::createPopup(), kTagGameCommand);
    wait();
    game.shot("betting_odds");
    game.pressBack();
    wait();

    press("<btn>betting");
    press("<btn>win_white");
    press("<btn>chip6");
    press("<btn>chip6");
    game.shot("betting_stake");
    press("<btn>betting");
    press("<btn>yes");
    EXPECT_EQ(int64_t{GetPlayerMgr()->GetUserInfo().money}, before - 200'000);
    EXPECT_EQ(GetPlayerMgr()->openBets.size(), 1u);

    game.runFor(5, 0.5);
    press("<btn>betting_info");
    game.shot("betting_lotto");
    game.pressBack();
    wait();
    EXPECT_TRUE(game.shows("200,000"));
    game.shot("betting_overview");

    MsgInterfaceMgr()->ShowBettingRecordPopup();
    wait();
    EXPECT_TRUE(game.shows("200,000 on White"));
    game.shot("betting_records");
}
