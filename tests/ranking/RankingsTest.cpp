/*
 * Checks the monthly rankings from both ends: some tests press the buttons of the client's popups,
 * others ask the server's seasons directly or over the wire. Records come from played games and
 * recorded bets or are written with edit, and months pass by advancing the clock. What the popups
 * promise is then compared with the gold in the server's account. Rewards belong to a month that
 * is over, so a test either writes into an earlier season or lets the month turn before it
 * collects.
 */
#include "dispatch/PacketProcessManager.h"
#include "mirel2d/base/Clock.h"
#include "platform_common/GameTerms.h"
#include "platform_common/money/RankRewards.h"
#include "platform_common/records/RankingRecords.h"
#include "ranking/monthly/BetWinProtectPopup.h"
#include "ranking/monthly/RankingPopupIOS.h"
#include "rules/Stone.h"
#include "server/rankings/Seasons.h"
#include "server/shop/Items.h"
#include "state/PlayerMgr.h"
#include "tests/ranking/Visit.h"
#include "tests/support/WireGamer.h"
#include "text/MoneyText.h"
#include "text/TableText.h"

TEST(Rankings, EachTabHasItsPlacesItsRulesAndItsRewards) {
    // The server has stood since June, and in New York it is June still.
    constexpr int64_t kJulyBegins = 1'751'295'600;
    // The month begins nine hours before it does in UTC, so it is the calendar of UTC+9 that
    // counts. A client that used the time zone of its device would still show June.
    Visit game({.stage = {.wallSeconds = kJulyBegins + 60, .timeZone = "EST5EDT"}});
    game.choose("<btn>ranking");
    const std::pair<std::string, const char*> tabs[] = {{"goldranking", "<btn>reward_info_goldrank"},
                                                        {"betwin", "<btn>btn_reward"},
                                                        {"9ranking", "<btn>reward_info"}};
    for (const auto& [tab, rewards] : tabs) {
        // The first tab is open as soon as the popup is, so it is not pressed.
        if (tab != tabs[0].first)
            game.choose("<btn>" + tab);
        EXPECT_TRUE(screenSays("Bot ", BaseZ4Popup::topmost())) << "the house players bring a past to " << tab;
        EXPECT_TRUE(screenSays(tableText("IDSM_FORMAT_YEAR_MONTH", 2025, 7), BaseZ4Popup::topmost())) << tab;
        game.shot("ranking_" + tab);
        for (const auto& [button, picture] : {std::pair{"<btn>count_info", "_rules"}, {rewards, "_rewards"}}) {
            game.choose(button);
            game.shot("ranking_" + tab + picture);
            game.goBack();
        }
    }
    // July has 31 days, so this leads to the first minutes of August. The popup stays open
    // meanwhile and has to turn to the new month by itself.
    mirel2d::Clock::advance(31 * kSecondsPerDay);
    game.runFor(2, 0.25);
    EXPECT_TRUE(screenSays(tableText("IDSM_FORMAT_YEAR_MONTH", 2025, 8), BaseZ4Popup::topmost()));
    game.dismissAll();
    BettingWinnerRank broken{};
    broken.win_count = 1;
    game.look("ranking_protect", BetWinProtectPopup::createPopup(broken));
    game.add(RankingPopupIOS::createPopup());
    game.rest();
    game.shot("ranking_single_tab");
    const Stage::Spot earlier("<btn>left");
    for (const int month : {7, 6}) {
        // Pressed again without waiting for the list to arrive; the title must name the new month
        // at once, August giving way to July and then June.
        game.tapAtOnce(earlier);
        game.runFor(0.2, 0.05);
        EXPECT_TRUE(screenSays(tableText("IDSM_FORMAT_YEAR_MONTH", 2025, month), BaseZ4Popup::topmost()));
    }
}

// Players are added one by one, with a tie, a higher rating and a rating of zero. After each, the
// place in the answer to the list must equal the one in the profile; with a rating of zero there
// is none.
TEST(Rankings, AProfileNamesThePlaceThatTheListGives) {
    TestServer server;
    auto& seasons = server.service<server::Seasons>();
    const int season = seasons.current();
    ProtoMSG::REQ_SV_RATING_GAME_RANK list;
    // A season is year times 100 plus month: 202506 splits into 2025 and 6.
    list.set_year(season / 100);
    list.set_month(season % 100);
    for (const auto& [name, rating] :
         {std::pair{"Mirae", 1500}, {"Dolsori", 1500}, {"Haneul", 1501}, {"Bora", 0}}) {
        WirePlayer player(server, name);
        seasons.edit(player.account(), season,
                     [rating = rating](server::SeasonRecord& record) { record.rating = rating; });
        const int place = player.ask<ProtoMSG::RES_SV_RATING_GAME_RANK>(list).rank();
        const auto profile =
            player.ask<ProtoMSG::RES_SV_RATING_GAME_USERINFO>(ProtoMSG::REQ_SV_RATING_GAME_USERINFO());
        EXPECT_EQ(int{readRecord<RatingGameInfo>(profile.rating_game_info())->rank}, place) << name;
        EXPECT_EQ(place > 0, rating > 0) << name;
    }
}

TEST(Rankings, NobodyIsTheOnlyOneOfAMonth) {
    TestServer server;
    server.member("MIRAE", "Mirae");
    const auto expectRivals = [&](const char* when) {
        // Fetched anew on each call, since the server is stopped and started between the calls.
        auto& seasons = server.service<server::Seasons>();
        seasons.recordBet(server.account("Mirae"), true, 50'000);
        for (const int ago : {0, 1, 2})
            EXPECT_GT(seasons.recordsOf(seasons.seasonAgo(ago)).size(), 5u) << when << ", " << ago << " months ago";
    };
    expectRivals("in the first month");
    for (const char* month : {"in the second month", "in the third month"}) {
        // No month is longer than 31 days, so this always leaves the current one.
        mirel2d::Clock::advance(31 * kSecondsPerDay);
        expectRivals(month);
    }
    server.stop();
    // About nine months without a running server, so none of the three months looked at next was
    // lived through; they have to be filled in afterwards.
    mirel2d::Clock::advance(270 * kSecondsPerDay);
    server.start();
    expectRivals("after a long pause");
    server.core().store().run("DELETE FROM seasons WHERE bets > 1");
    server.restart();
    expectRivals("in a database in which they had no records");
}

TEST(Rankings, AWonGameCountsAndItsRewardIsCollectedOnceWhenTheMonthHasTurned) {
    Visit game({.prepare = [](TestServer& server) {
        WireGamer mirae(server), dolsori(server, "Dolsori");
        mirae.signIn(Journey::kToken);
        BDPLAY terms = WireGamer::friendlyGame(STONE_BLACK);
        terms.rule.gameKind = kBettingGame;
        terms.rule.betRangeIndex = 6;
        terms.rule.stakeIndex = 3;
        const auto& seasons = server.service<server::Seasons>();
        // The game without moves comes first, because the gain adds up over the month: after a
        // game that counted, it could no longer be seen to earn nothing.
        for (const int moves : {0, 10}) {
            WireGamer::startGame(mirae, dolsori, terms);
            for (int x = 0; x < moves; ++x) {
                mirae.play(x, 3);
                dolsori.play(x, 15);
            }
            dolsori.resign();
            server.runFor(1);
            const int64_t gain = seasons.recordOf(mirae.account(), seasons.current()).goldGain;
            EXPECT_EQ(gain > 0, moves > 0) << "a game that is given up at once earns no place";
            mirae.leaveRoom();
            dolsori.leaveRoom();
        }
    }});
    auto& seasons = game.server.service<server::Seasons>();
    const int64_t gain = seasons.recordOf(game.account(), seasons.current()).goldGain;
    EXPECT_GT(gain, 0);
    // Enough for the first place, whatever the house players have made.
    seasons.edit(game.account(), seasons.current(),
                 [](server::SeasonRecord& record) { record.goldGain = 900'000'000; });

    // Carries the clock into the next month, which makes the edited record last month's and its
    // reward due.
    mirel2d::Clock::advance(20 * kSecondsPerDay);
    game.restartClient();
    game.rest();
    game.dismissAll();
    for (const char* button : {"<btn>ranking", "<btn>left"})
        game.choose(button);
    game.shot("ranking_reward_due");
    // A tenth of the 900,000,000 written above.
    EXPECT_TRUE(screenSays("90,000,000", BaseZ4Popup::topmost()));
    const int64_t before = game.account().money().gold;
    // Keeps the place of the button, so that the same spot can be pressed again after the button
    // has gone.
    const Stage::Spot collect("<btn>reward_goldrank");
    game.choose(collect);
    game.shot("ranking_reward_paid");
    game.runFor(4, 0.5);
    EXPECT_FALSE(game.find("<btn>reward_goldrank"));
    game.choose(collect);
    // Measured over both presses, so a second payment would show as 180,000,000.
    EXPECT_EQ(game.account().money().gold - before, 90'000'000);
    EXPECT_EQ(int64_t{GetPlayerMgr()->GetUserInfo().money}, game.account().money().gold);
}

TEST(Rankings, AStreakIsSavedOnceAndTheOtherTwoRewardsPayWhatTheirButtonsShow) {
    Visit game({.stage = {.height = 1040}});
    auto& seasons = game.server.service<server::Seasons>();
    // Two wins and then a loss: the streak of 2 is broken, which is what the protection can undo.
    for (const bool won : {true, true, false})
        seasons.recordBet(game.account(), won, won ? 50'000 : -50'000);
    seasons.edit(game.account(), seasons.seasonAgo(1), [](server::SeasonRecord& record) {
        record.longestStreak = 30;
        record.rating = 3000;
    });
    game.server.service<server::Items>().give(game.account(), kStreakProtectionItemCode, 2);
    for (const char* button : {"<btn>ranking", "<btn>betwin", "<btn>btn_protect", "<btn>yes"})
        game.choose(button);
    EXPECT_EQ(seasons.recordOf(game.account(), seasons.current()).streak, 2);
    game.shot("ranking_streak_saved");
    game.goBack();
    // Sent directly and not through a button. Of the two items one is spent; a repeated request
    // must not take the other.
    GetPacketProcessMan()->SP_REQ_BATTING_WINNER_PROTECT();
    game.rest();
    EXPECT_EQ(game.server.service<server::Items>().count(game.account(), kStreakProtectionItemCode), 1);

    // Collects the reward of the previous month, then lets askAgain send the same request past the
    // button. The gold is compared after both, so a second payment would fail the test.
    const auto collect = [&](const char* button, int64_t gold, auto askAgain) {
        game.choose("<btn>left");
        EXPECT_TRUE(screenSays(NumToStringByComma(gold), BaseZ4Popup::topmost()));
        // Skips the five characters of the "<btn>" prefix, leaving for example reward_9 for the
        // picture's name.
        game.shot(std::string("ranking_tall_") + (button + 5));
        const int64_t before = game.account().money().gold;
        game.choose(button);
        EXPECT_TRUE(game.shows(tableText("IDSM_BETWIN_REWARD_INFO_TEXT", NumToStringByComma(gold), "100")));
        askAgain();
        game.runFor(4, 0.5);
        EXPECT_EQ(game.account().money().gold - before, gold);
        EXPECT_FALSE(game.find(button));
    };
    collect("<btn>reward_betting", 3'000'000, [] { GetPacketProcessMan()->SP_REQ_BATTING_WINNER_REWARD(2025, 5); });
    game.choose("<btn>9ranking");
    collect("<btn>reward_9", 5'000'000, [] { GetPacketProcessMan()->SP_REQ_RATING_GAME_GET_REWARD(2025, 5, 9); });
}
