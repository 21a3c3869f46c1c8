#include "betting/CBettingAlarm.h"
#include "betting/WinnerRate.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "room/RoomBase.h"
#include "server/bets/LiveMatch.h"
#include "state/PlayerMgr.h"
#include "state/RoomDataMgr.h"
#include "tests/support/Journey.h"

#include <gtest/gtest.h>

TEST(BettingJourney, AWatcherStakesChipsAndIsPaidWhatWasShown) {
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

    BaseZ4Popup::RemoveAllPopup();
    game.server.service<server::LiveMatch>().room()->game->finish({STONE_WHITE, RESULT_RESIGNATION});
    game.runFor(6, 0.1); // the lotto's banner comes first
    game.shot("betting_won");
    EXPECT_EQ(int64_t{GetPlayerMgr()->GetUserInfo().money}, game.account().money().gold);
    EXPECT_GE(game.account().money().gold, before + 180'000) << "the lotto may add to it";
    MsgInterfaceMgr()->ShowBettingRecordPopup();
    wait();
    EXPECT_TRUE(game.shows("Won 380,000"));
}

TEST(BettingJourney, ANewLiveMatchIsAnnouncedOnceAndItsBannerLeadsIn) {
    Journey game;
    const int live = game.server.service<server::LiveMatch>().room()->number;
    ROOMMODINFO added{};
    added.action = eListModAction::Add;
    added.mask.set();
    added.info = *GetRoomDataMgr()->GetRoomInfoByRoomNum(live);
    const auto announceAndWatch = [&](const char* picture) {
        GetRoomDataMgr()->SetRoomInfo(added);
        GetRoomDataMgr()->SetRoomInfo(added);
        EXPECT_EQ(CBettingAlarm::s_iProcessObjCnt, 1);
        game.runFor(1, 0.1);
        game.shot(picture);
        game.tap("<btn>watch");
        game.runFor(7, 0.1);
        ASSERT_TRUE(game.reach(SCENE_GAME));
        EXPECT_EQ(GameSystem()->FindActiveRoom()->GetRoomNum(), live);
    };
    announceAndWatch("betting_new_match");

    // From another room, the way leads through the lobby.
    GameSystem()->RequestOutRoom();
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    GameSystem()->RoomIn(GetRoomDataMgr()->roomsOfTab(RoomDataMgr::kNineDanRooms).front()->roomNum);
    ASSERT_TRUE(game.reach(SCENE_GAME));
    announceAndWatch("betting_new_match_in_room");
}
