#include "betting/CBettingAlarm.h"
#include "betting/WinnerRate.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "room/RoomBase.h"
#include "server/bets/LiveMatch.h"
#include "state/PlayerMgr.h"
#include "state/RoomDataMgr.h"
#include "tests/betting/Watcher.h"

#include <gtest/gtest.h>

TEST(BettingJourney, AWatcherStakesChipsAndIsPaid) {
    Watcher game;
    game.watchLiveMatch();
    const int64_t before = game.gold();
    game.shot("betting_room");
    game.bet(STONE_WHITE, 200'000);
    EXPECT_EQ(game.gold(), before - 200'000);
    game.playToMove(51);
    game.endMatch(STONE_WHITE);
    EXPECT_GE(game.gold(), before + 180'000) << "the lotto may add to it";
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
