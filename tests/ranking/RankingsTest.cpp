#include "mirel2d/base/Clock.h"
#include "platform_common/GameTerms.h"
#include "platform_common/records/RankingRecords.h"
#include "ranking/monthly/BetWinProtectPopup.h"
#include "ranking/monthly/RankingPopupIOS.h"
#include "rules/Stone.h"
#include "server/rankings/Seasons.h"
#include "state/MoneyText.h"
#include "state/PlayerMgr.h"
#include "tests/ranking/Visit.h"
#include "tests/support/WireGamer.h"

TEST(Rankings, EachTabHasItsPlacesItsRulesAndItsRewards) {
    Visit game;
    game.go("<btn>ranking");
    const std::pair<std::string, const char*> tabs[] = {{"goldranking", "<btn>reward_info_goldrank"},
                                                        {"betwin", "<btn>btn_reward"},
                                                        {"9ranking", "<btn>reward_info"}};
    for (const auto& [tab, rewards] : tabs) {
        if (tab != tabs[0].first)
            game.go("<btn>" + tab);
        EXPECT_TRUE(game.shows("Bot ", BaseZ4Popup::topmost())) << "the house players bring a past to " << tab;
        game.shot("ranking_" + tab);
        for (const auto& [button, picture] : {std::pair{"<btn>count_info", "_rules"}, {rewards, "_rewards"}}) {
            game.go(button);
            game.shot("ranking_" + tab + picture);
            game.back();
        }
    }
    game.dismissAll();
    game.look("ranking_protect", BetWinProtectPopup::createPopup({}));
    game.add(RankingPopupIOS::createPopup());
    game.rest();
    game.shot("ranking_single_tab");
}

TEST(Rankings, AWonGameCountsAndItsRewardIsCollectedOnceWhenTheMonthHasTurned) {
    Visit game({.prepare = [](TestServer& server) {
        WireGamer mirae(server), dolsori(server, "Dolsori");
        mirae.signIn(Journey::kPlayerId);
        BDPLAY terms = WireGamer::friendlyGame(STONE_BLACK);
        terms.rule.gameKind = kBettingGame;
        terms.rule.betRangeIndex = 6;
        terms.rule.stakeIndex = 3;
        WireGamer::startGame(mirae, dolsori, terms);
        dolsori.resign();
        server.runFor(1);
    }});
    auto& seasons = game.server.service<server::Seasons>();
    const int64_t gain = seasons.recordOf(game.account(), seasons.current()).goldGain;
    EXPECT_GT(gain, 0);
    // Enough for the first place, whatever the house players have made.
    seasons.edit(game.account(), seasons.current(),
                 [](server::SeasonRecord& record) { record.goldGain = 900'000'000; });

    mirel2d::Clock::advance(20 * 24 * 3600);
    game.restartClient();
    game.rest();
    game.dismissAll();
    for (const char* button : {"<btn>ranking", "<btn>left"})
        game.go(button);
    game.shot("ranking_reward_due");
    EXPECT_TRUE(game.shows("90,000,000", BaseZ4Popup::topmost()));
    const int64_t before = game.account().money().gold;
    const Stage::Spot collect("<btn>reward_goldrank");
    game.go(collect);
    game.shot("ranking_reward_paid");
    game.runFor(4, 0.5);
    game.go(collect);
    EXPECT_EQ(game.account().money().gold - before, 90'000'000);
    EXPECT_EQ(int64_t{GetPlayerMgr()->GetUserInfo().money}, game.account().money().gold);
}
