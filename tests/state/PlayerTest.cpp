#include <gtest/gtest.h>

#include "SingletonPack.h"
#include "analytics/Q9orvunLogAPI.h"
#include "login/Q9QuarvelinSManager.h"
#include "mirel2d/storage/UserDefault.h"
#include "state/PlayerMgr.h"
#include "state/WaitStateInfo.h"
#include "tests/support/Journey.h"

namespace {

struct Player : testing::Test, Journey {};

TEST_F(Player, SettingsOutlastARestartAndNonsenseGivesTheDefaults) {
    PlayerSettings chosen{.invite9 = false, .autointerval = 3, .sound_move = false, .movetype = 1, .drag = false};
    chosen.save();
    restartClient();
    PlayerSettings stored;
    stored.load();
    chosen.drag = true;
    EXPECT_EQ(stored, chosen);

    PlayerSettings().save();
    auto* store = mirel2d::UserDefault::getInstance();
    store->setFloat("autointerval", -1);
    store->setInteger("movetype", 99);
    store->setInteger("boardtype", -7);
    stored.load();
    EXPECT_EQ(stored, PlayerSettings());
}

TEST_F(Player, AnAnalyticsEventIsFlatJsonUnderTheSignedInUserCode) {
    std::string event;
    auto& observer = Q9QuarvelinSManager::getInstance()->eventObserver;
    observer = [&](int, int detailId, const auto& player, const auto& description) {
        event = std::to_string(detailId) + ' ' + std::string(player) + ' ' + std::string(description);
    };
    std::tm local{};
    strptime("2024-03-05 07:08:09", "%F %T", &local);
    local.tm_isdst = -1;
    GetLogAPI()->Login(std::mktime(&local), 12, 500, 1000000, 1);
    observer = nullptr;
    EXPECT_EQ(event, "2 " + GetPlayerMgr()->GetUserCN() +
                         R"( {"Level":12,"MyCash":500,"MyGold":1000000,"Now":"2024-03-05 07:08:09","uflag":1})");
}

TEST_F(Player, OldResultsFallOutOfTheTwentyThatMoveARank) {
    const auto needs = [](int rank, int games, int wins) {
        USERINFO_C user{};
        user.rank = rank;
        user.recentGames = games;
        user.recentWins = wins;
        CUserRecentGameResultInfo recent;
        recent.SetUserInfo(user);
        return std::pair(recent.winsToRankUp, recent.lossesToRankDown);
    };
    EXPECT_EQ(needs(20, 0, 0), std::pair(9, 10));
    EXPECT_EQ(needs(45, 0xFFFFF, 0xFFFFE), std::pair(0, 12));
    EXPECT_EQ(needs(45, 0xFFFFF, 0x7FFFF), std::pair(0, 13));
    EXPECT_EQ(needs(20, 0x3FF, 0x1F), std::pair(4, 5));
}

TEST(WaitState, OnlyTheEndOfItsOwnWaitEndsIt) {
    WaitStateInfo wait;
    wait.BeginState(kWaitForAnswer);
    wait.EndState(kWaitNone);
    EXPECT_EQ(std::pair(wait.state, wait.limit), std::pair(kWaitForAnswer, 10'000.0f));
    wait.EndState(kWaitForAnswer);
    EXPECT_EQ(wait.state, kWaitNone);
}

} // namespace
