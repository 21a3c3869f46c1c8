/*
 * Lets two players, and sometimes a watcher, play whole games on a test server over its wire
 * messages. The tests cover the judge, the clocks, counting, absences, restarts, stakes and fees,
 * ratings and paid estimates. A test usually starts a game on given terms, plays stones by turn
 * and then compares the announced end with the purses, records and news that result from it. Time
 * passes when the test runs the server, and the engine's answers can be scripted, held back or
 * made to fail, so the order of events is set by the test.
 */
#include "platform_common/AIMessageCodes.h"
#include "platform_common/RoomCodes.h"
#include "platform_common/UserMyosuPlayInfo.h"
#include "platform_common/money/Prices.h"
#include "platform_common/records/BettingRecords.h"
#include "rules/BDData.h"
#include "rules/KWBDRuleExMgr.h"
#include "server/accounts/Accounts.h"
#include "server/games/GameArchive.h"
#include "server/shop/Benefits.h"
#include "server/shop/Premium.h"
#include "server/shop/Shop.h"
#include "tests/support/WireGamer.h"

#include <gmock/gmock.h>

namespace server {
namespace {

using testing::HasSubstr;

/// Mirae has black and Haneul white.
struct OnlineGame : testing::Test {
    Game& start(const BDPLAY& terms = WireGamer::friendlyGame(STONE_BLACK)) {
        return WireGamer::startGame(black, white, terms);
    }
    /// Plays the points in turn.
    void play(std::initializer_list<tagPOINTTTYPE> points) {
        // Looks up whose turn it is before each stone and compares colours rather than names,
        // because a rematch swaps them. The points must therefore be legal, as a refused one would
        // leave the turn where it is.
        for (const auto& [x, y] : points)
            (black.game().toMove() == black.colour() ? black : white).play(x, y);
    }
    /// Friendly, for a million.
    static BDPLAY stakedGame() {
        // These two indices together select a stake of 1,000,000.
        BDPLAY terms = WireGamer::friendlyGame(STONE_BLACK);
        terms.rule.betRangeIndex = 6;
        terms.rule.stakeIndex = 3;
        return terms;
    }
    // Signs the player in on a new connection and takes one piece of news, which is empty when
    // nothing is waiting. The name follows from which of the two fixtures is passed.
    std::string newsAfterSignIn(WireGamer& player) {
        player.connect();
        player.signIn(&player == &black ? "Mirae" : "Haneul");
        return player.newsInTheLobby();
    }
    // Measured from the starting purse, so it says nothing useful once a test has set the money
    // itself.
    static int64_t gainOf(const WirePlayer& player) {
        return player.account().money().gold - Accounts::kStartingMoney.gold;
    }
    /// With a black stone in the corner, or without any.
    static REQ_SV_CALC_POWER estimateOf(int boardId, bool hasStone = true) {
        // The position is one zero byte followed by the moves as records. The byte is built with a
        // length, since a "\0" literal would make an empty string. Whether the position equals
        // that of a running game decides if the estimate has a price.
        REQ_SV_CALC_POWER request;
        request.set_line_cnt(19);
        request.set_data(std::string(1, '\0') + (hasStone ? recordBytes(BDMove{0, BDPoint::at(0, 0), 0}) : ""));
        request.set_data_size(static_cast<int>(request.data().size()));
        request.set_mobile_sub_num(boardId);
        return request;
    }

    // The server comes first, as both players are made from it and must be gone before it is.
    TestServer server;
    WireGamer black{server, "Mirae"};
    WireGamer white{server, "Haneul"};
    // What a game costs each player without a membership, apart from any stake.
    const int64_t playCost = benefitsOf(0).playCost;
};

TEST_F(OnlineGame, TheJudgeRefusesWhatTheRulesForbid) {
    Game& game = start(WireGamer::friendlyGame(STONE_BLACK, 9));
    // White's last stone at (1, 1) captures the one at (2, 1), and black may not take it back at
    // once.
    play({{1, 0}, {2, 0}, {0, 1}, {3, 1}, {1, 2}, {2, 2}, {2, 1}, {1, 1}}); // white has taken the ko
    // Whoever is on turn gets it back after a refused stone. Whoever was not on turn gets the
    // game's data instead, to catch up with the board.
    const struct {
        const char* what;
        WireGamer& player;
        tagPOINTTTYPE point;
        bool turnComesBack;
    } cases[] = {{"ko", black, {2, 1}, true},
                 {"occupied", black, {1, 1}, true},
                 {"off this board", black, {9, 0}, true},
                 {"off every board", black, {-1, 200}, true},
                 {"out of turn", white, {5, 5}, false}};
    for (const auto& [what, player, point, turnComesBack] : cases) {
        player.play(point.x, point.y);
        EXPECT_EQ(player.expect<RES_SV_ZURIV_MOVE_ERROR>().result_flag(), turnComesBack) << what;
        EXPECT_NE(player.take<MSG_SV_ZURIV_DATA>().has_value(), turnComesBack) << what;
    }
    // It is black's turn, so this pass is not taken and does not count as a move.
    white.pass();
    // White may fill the ko at (2, 1). The last stone goes into the corner between (7, 8) and (8,
    // 7), both black, and would have no liberty.
    play({{7, 8}, {2, 1}, {8, 7}, {8, 8}});
    white.expect<RES_SV_ZURIV_MOVE_ERROR>(); // suicide
    // Eight stones at the start and three of these four.
    EXPECT_EQ(game.moveCount(), 11);
    black.resign();
    // A stone that was sent before the end was known is no offence, so it is answered with data
    // and not with an error.
    white.play(4, 4);
    EXPECT_TRUE(white.receives<MSG_SV_ZURIV_DATA>()) << "the stone has crossed the end";
}

// The position has handicap stones, a pass and a capture, since each of them can go wrong when the
// board is rebuilt from what a latecomer receives.
TEST_F(OnlineGame, AWatcherWhoComesLateGetsTheBoardAndCannotTouchIt) {
    BDPLAY terms = WireGamer::friendlyGame(STONE_BLACK);
    terms.rule.handicapIndex = 6;
    Game& game = start(terms);
    // With a handicap white moves first, so (0, 0) is white and is captured when black adds (0, 1)
    // to (1, 0).
    play({{0, 0}, {1, 0}});
    white.pass();
    play({{0, 1}, {5, 5}});

    WireGamer watcher(server, "Bora");
    const std::string blob = watcher.enterRoom(game.room().number).bd_data();
    // The board is rebuilt with the rules library, as a client would do it, and then compared
    // point by point with the server's. It has to be played through before the stones can be
    // compared.
    KWBDRuleExMgr& boards = *GetRuleMgr();
    boards.Open(1);
    ASSERT_TRUE(boards.SetBDData(1, blob));
    boards.Play(1, -1);
    for (int point = 0; point < 19 * 19; ++point)
        ASSERT_EQ(boards.GetStone(1, point / 19, point % 19),
                  game.board().GetBoard().GetStone(point / 19, point % 19));
    EXPECT_EQ(boards.GetGameTurn(1), STONE_BLACK);
    EXPECT_TRUE(black.take<MSG_SV_MODIFYUSERROOM>());

    // None of these three may have an effect. The next stone the watcher hears of is black's own
    // at (8, 8).
    watcher.play(7, 7);
    watcher.pass();
    watcher.resign();
    black.play(8, 8);
    EXPECT_EQ(readRecord<BDSENDTURN>(watcher.expect<REQ_SV_ZURIV_MOVE>().bst())->stone(),
              (BDSENDTURN::Stone{8, 8, STONE_BLACK}));
    watcher.leaveRoom();
    // Five moves with the pass, and black's last one. Neither the watcher's attempts nor the
    // leaving has added anything.
    EXPECT_EQ(game.moveCount(), 6);
    EXPECT_FALSE(game.isOver());
}

TEST_F(OnlineGame, APeriodIsWholeAgainAfterAMoveAndTheLastOneEndsTheGame) {
    Game& game = start();
    // Waits for no time at all, so the announcement must have arrived already. Each call takes the
    // next one.
    const auto periodsNamed = [&] {
        return int{readRecord<BDPASS>(white.expect<MSG_SV_ZURIV_TIMELIMIT>(0).bdpass())->periodsLeft};
    };
    // 600 seconds of main time and 25 of the first period of 30, so the three periods are still
    // there.
    server.runFor(625, 1);
    EXPECT_EQ(periodsNamed(), 3);
    play({{3, 3}, {15, 15}});
    // The 25 seconds used are given back, because the move came within the period.
    EXPECT_EQ(game.clock(STONE_BLACK).wholeSecondsLeft(), 30);
    EXPECT_EQ(game.clock(STONE_WHITE).wholeSecondsLeft(), 600);

    // Two whole periods and 29 seconds of the third: the count goes from 3 to 2 to 1, with one
    // second left.
    server.runFor(89, 1);
    EXPECT_EQ(periodsNamed(), 2);
    EXPECT_EQ(periodsNamed(), 1);
    EXPECT_FALSE(game.isOver());
    const BDENDGAME end = black.awaitResult();
    EXPECT_EQ(int{end.winner}, STONE_WHITE);
    EXPECT_EQ(unsigned(end.endKind), RESULT_TIME);
}

TEST_F(OnlineGame, TwoPassesAreCountedAndTheGameIsKeptOverARestart) {
    start(WireGamer::friendlyGame(STONE_BLACK, 9));
    // Builds two walls from edge to edge, black in column 5 and white in column 6.
    for (int y = 0; y < 9; ++y)
        play({{5, y}, {6, y}});
    black.pass();
    // Breaks the row of passes, so that the game goes on until two of them follow each other. The
    // stone itself is to become black's prisoner.
    white.play(0, 0);
    // Has to be known before the second pass in a row, which starts the count.
    server.quickEngine().dead = {{0, 0}};
    black.pass();
    white.pass();

    const BDENDGAME end = white.awaitResult();
    // Results are in tenths of a point: 5 * 9 = 45 points and one prisoner make 46.0.
    EXPECT_EQ(int{end.blackTenths}, 460); // five columns and a prisoner
    // 2 * 9 = 18 points and a komi of 6.5 make 24.5, so black wins by 21.5.
    EXPECT_EQ(int{end.whiteTenths}, 245); // two columns and komi
    EXPECT_GT(end.territory.owner[0][0], 0);

    server.restart();
    const auto kept = server.service<GameArchive>().gamesOf(server.account("Haneul"), 9, 0, 10);
    ASSERT_EQ(kept.size(), 1u);
    // Columns and rows are written as letters from a on, so (5, 0) becomes "fa". A pass is written
    // as an empty point.
    EXPECT_THAT(kept[0].sgf, HasSubstr("RE[B+21.5];B[fa];W[ga]"));
    EXPECT_THAT(kept[0].sgf, HasSubstr(";B[];W[aa];B[];W[])"));
    EXPECT_EQ(server.account("Mirae").ratingGames.wins, 1);
}

TEST_F(OnlineGame, ACountNeedsTheOtherSidesYesAndCannotBeUsedToStopTheClock) {
    Game& game = start();
    black.askToCount();
    // The asker cannot answer in the other's place. Without white's answer the request runs out
    // after a while and counts as refused.
    black.answerCount(true);
    EXPECT_FALSE(black.expect<MSG_SV_ZURIV_MARKDEADOK>(15).is_allow()) << "silence is a no";
    // The time spent waiting for the answer is not taken from the asker's clock.
    EXPECT_EQ(game.clock(STONE_BLACK).wholeSecondsLeft(), 600);

    white.clear();
    // A second request before the next move is turned down at once, and white is not even asked.
    // Otherwise black could stop the clock again and again.
    black.askToCount();
    EXPECT_FALSE(black.expect<MSG_SV_ZURIV_MARKDEADOK>(0).is_allow());
    EXPECT_FALSE(white.take<MSG_SV_ZURIV_MARKDEAD>());

    // After a move a count can be asked for again, and this time the other side agrees.
    black.play(3, 3);
    white.askToCount();
    black.answerCount(true);
    EXPECT_EQ(unsigned(black.awaitResult().endKind), RESULT_SCORE);
}

TEST_F(OnlineGame, AFailedCountIsNobodysLoss) {
    start();
    server.quickEngine().failing = true;
    black.pass();
    white.pass();
    EXPECT_EQ(unsigned(black.awaitResult().endKind), RESULT_ENDING_I);
    // A game without a result costs no fee either.
    EXPECT_EQ(gainOf(black), 0);
    EXPECT_EQ(black.account().games.losses + white.account().games.losses, 0);
}

TEST_F(OnlineGame, ADrawNeedsBoth) {
    Game& game = start();
    REQ_SV_ZURIV_DRAWOK yes;
    yes.set_is_allow(true);
    // This yes answers nothing, as no draw has been offered. It must not be kept for the offer
    // that follows.
    white.act(yes);
    black.act(REQ_SV_ZURIV_DRAW());
    // Nor can black accept the own offer.
    black.act(yes);
    EXPECT_FALSE(game.isOver());
    white.act(yes);
    EXPECT_EQ(unsigned(black.awaitResult().endKind), RESULT_DRAW);
    EXPECT_EQ(white.account().games.draws, 1);
}

TEST_F(OnlineGame, AResultThatCannotBeKeptIsToldAsVoid) {
    start();
    // Each update of an account now fails, and with it the whole settlement. The players must hear
    // an end that agrees with what is stored, which is no result.
    server.core().store().define(
        "CREATE TRIGGER full BEFORE UPDATE ON accounts BEGIN SELECT raise(ABORT, 'the disk is full'); END");
    white.resign();
    EXPECT_EQ(int{black.awaitResult().endKind}, RESULT_ENDING_I);
    // One announcement of the end is enough. A win that is told first and taken back later would
    // show up here.
    EXPECT_FALSE(black.receives<MSG_SV_ZURIV_ENDGAME>());
    EXPECT_EQ(gainOf(black), 0);
    EXPECT_EQ(server.service<GameArchive>().countOf(black.account(), 19), 0);
}

TEST_F(OnlineGame, LeavingIsResigningAndTheStakeMovesLessTheFee) {
    start(stakedGame());
    // Both have to have moved, or leaving would void the game instead of losing it.
    play({{3, 3}, {15, 15}});
    white.leaveRoom();

    // The winner gets the stake of 1,000,000 less a fifth. The price of the game is taken from
    // each player separately and is not part of this sum.
    EXPECT_EQ(int64_t{black.awaitResult().moneyMoved}, 800'000);
    EXPECT_EQ(gainOf(black), 800'000 - playCost);
    EXPECT_EQ(gainOf(white), -1'000'000 - playCost);
    const USERINFO_C profile = readRecord<USERINFO_C>(black.expect<MSG_SV_CHANGE_MY_INFO>().my_info()).value();
    EXPECT_EQ(int{profile.gameCounts[0]}, 1);
    EXPECT_EQ(int{profile.recordCounts[0]}, 1);
    EXPECT_EQ(int{profile.recentWins}, 0) << "a friendly game does not count towards the next rank";

    REQ_SV_FINALBATTLEBET_INFO moneyGames;
    moneyGames.set_line_num(19);
    const auto listed =
        readRecord<S_FINALBATTLE_INFO>(white.ask<RES_SV_FINALBATTLEBET_INFO>(moneyGames).final_battle_info_list());
    // The winner is given as a place counted from 1, so it is lowered by one to serve as an index.
    EXPECT_EQ(listed.value().playerId[listed->winner - 1].utf8(), black.account().id);

    black.act(REQ_SV_ZURIV_REMATCH());
    EXPECT_EQ(black.expect<MSG_SV_ZURIV_PLAYNOUSER>().flag(), kOpponentHasLeft);
}

TEST_F(OnlineGame, WhoGoesBeforeTheOwnFirstMoveMayNotHaveSeenTheGameAndNobodyPays) {
    // Waits long enough for the minute that an absent player has to come back. The one who stays
    // leaves the room afterwards, so that the next game can start.
    const auto expectVoid = [&](const char* what, WireGamer& remaining) {
        EXPECT_EQ(unsigned(remaining.awaitResult(70).endKind), RESULT_ENDING_I) << what;
        EXPECT_EQ(gainOf(black), 0) << what;
        EXPECT_EQ(gainOf(white), 0) << what;
        remaining.leaveRoom();
    };
    start(stakedGame());
    black.leaveRoom();
    expectVoid("whoever had offered it leaves", white);

    start(stakedGame());
    // Black has moved but white has not, and it is white's own first move that counts.
    black.play(3, 3);
    white.leaveRoom();
    expectVoid("whoever had accepted it leaves", black);

    start(stakedGame());
    black.play(3, 3);
    // A cut connection does not end the game at once, unlike leaving the room. It is void when the
    // minute is over.
    white.hangUp();
    expectVoid("its start came to nobody", black);
}

TEST_F(OnlineGame, AStakeCannotBeSpentBeforeTheGameEnds) {
    const BDPLAY terms = stakedGame();
    // Of 1,500,000 gold the stake binds a million, so half a million is free and a purchase for a
    // million must fail although the purse seems to allow it.
    server.setMoney(white.account(), {.gold = 1'500'000});
    // Bought before the game starts. This membership lowers the winner's fee to 5 percent, so
    // 950,000 arrives.
    ASSERT_TRUE(server.service<Premium>().start(black.account(), kItemPremiumGold, 30));
    start(terms);
    PROTO_REQ_MOBILE_BUY_GOODS purchase;
    purchase.set_shop_no(1001); // for a million
    EXPECT_EQ(white.ask<PROTO_RES_MOBILE_BUY_GOODS>(purchase).result_code(), kGoodsTooDear);
    white.resign();
    EXPECT_EQ(int64_t{black.awaitResult().moneyMoved}, 950'000) << "less the fee of the winner's membership";
    // 1,500,000 less the lost stake and the price of the game.
    EXPECT_EQ(white.account().money().gold, 500'000 - playCost);
    black.leaveRoom();
    white.leaveRoom();

    server.setMoney(white.account(), {.gold = 1'500'000});
    start(terms);
    server.restart(); // the game is forgotten, and nothing of it stays set aside
    white.connect();
    white.signIn("Haneul");
    EXPECT_EQ(white.ask<PROTO_RES_MOBILE_BUY_GOODS>(purchase).result_code(), kGoodsBought);
    // Just the purchase is missing: a game that a restart cut off takes neither stake nor price.
    EXPECT_EQ(white.account().money().gold, 500'000);
}

TEST_F(OnlineGame, ARematchSwapsTheColoursAndFiveWinsInARowAreAPromotionUnlessTheyWereHardlyPlayed) {
    BDPLAY terms = WireGamer::friendlyGame(STONE_BLACK);
    terms.rule.gameKind = kGradedGame;
    start(terms);
    REQ_SV_ZURIV_REMATCHOK yes;
    yes.set_is_allow(true);
    // Five wins without a stone leave the rank alone and do not help the five that follow. Five
    // wins of nineteen moves each raise it by two steps and lower the loser's by as many.
    const struct {
        const char* what;
        int moves;
        int promotion;
    } cases[] = {{"given up at once", 0, 0}, {"played", 19, 2}};
    int steps = 0;
    for (const auto& [what, moves, promotion] : cases) {
        for (int round = 0; round < 5; ++round) {
            // Checked before each round, so that the rank does not change ahead of the fifth win.
            EXPECT_EQ(black.account().rank, TestServer::kUsualRank + steps) << what;
            const int colour = black.colour();
            for (int move = 0; move < moves; ++move)
                play({{move, 3}});
            // Always the same player resigns, whichever colour he holds after the swaps, so the
            // wins stay in one row.
            white.resign();
            white.act(REQ_SV_ZURIV_REMATCH());
            // The one who asked for the rematch also says yes, which must not start it. It takes
            // the other's answer.
            white.act(yes);
            ASSERT_TRUE(black.game().isOver()) << "nobody answers the own question";
            black.act(yes);
            ASSERT_EQ(black.colour(), opponentOf(colour));
        }
        steps += promotion;
        EXPECT_EQ(black.account().rank, TestServer::kUsualRank + steps) << what;
        EXPECT_EQ(white.account().rank, TestServer::kUsualRank - steps) << what;
    }
    EXPECT_TRUE(black.take<MSG_SV_ZURIV_SPECIALMSG>());
}

TEST_F(OnlineGame, TimeAwayComesOffTheClockAndOffOneMinuteForTheWholeGame) {
    Game& game = start();
    // Cuts black off for a time and gives the seconds left on his clock as white is told on his
    // return.
    const auto awayFor = [&](double seconds) {
        black.hangUp();
        white.expect<MSG_SV_GAMER_OUTROOM>();
        server.runFor(seconds, 1);
        black.comeBack();
        return int{readRecord<BDUSER>(white.expect<MSG_SV_GAMER_INROOM>().bduser())->secondsLeft};
    };
    server.runFor(10, 1);
    // 600 less 10 seconds of play and 20 of absence.
    EXPECT_EQ(awayFor(20), 570);
    server.runFor(30, 1);
    black.play(3, 3);
    EXPECT_EQ(game.clock(STONE_BLACK).wholeSecondsLeft(), 540);
    // 30 seconds of the minute are used up by now, but black's clock is untouched because it was
    // not his turn.
    EXPECT_EQ(awayFor(10), 540) << "white's turn, whose clock stands";
    // White's clock does not run while there is no opponent to play against.
    EXPECT_EQ(game.clock(STONE_WHITE).wholeSecondsLeft(), 600);

    white.play(15, 15);
    // Main time is used up, and 15 of the first period's 30 seconds as well.
    server.runFor(540 + 15, 1);
    // Twenty seconds of absence are more than the 15 that were left, yet he returns to 10 seconds
    // in the same period.
    EXPECT_EQ(awayFor(20), 10) << "no period is lost";
    EXPECT_EQ(game.clock(STONE_BLACK).periodsLeft(), 3);
    black.hangUp();
    // 20 + 10 + 20 = 50 seconds of the minute are gone, so after 8 more the game still stands, and
    // within the next 3 it is lost.
    server.runFor(8, 1);
    EXPECT_FALSE(game.isOver());
    EXPECT_EQ(int{white.awaitResult(3).winner}, STONE_WHITE);
}

TEST_F(OnlineGame, WhoComesTooLateReadsHowTheGameEndedAndWhatItCost) {
    start(stakedGame());
    black.play(3, 3);
    black.hangUp();
    white.awaitResult(70);
    // The stake of 1,000,000 and the price of 10,000 for the game. Black is lost on time once his
    // minute of absence is over.
    EXPECT_EQ(newsAfterSignIn(black), "You lost your game with Haneul on time. It cost you 1,010,000 gold.");
    // News is handed over once.
    EXPECT_EQ(newsAfterSignIn(black), "");
    white.leaveRoom();

    start();
    black.hangUp();
    white.resign();
    // The news was not yet read, so it must outlast the restart.
    server.restart();
    EXPECT_EQ(newsAfterSignIn(black), "You won your game with Haneul. It cost you 10,000 gold.");
    newsAfterSignIn(white);

    const int room = start().room().number;
    black.hangUp();
    // Signs in without asking for news, so it is still waiting when he enters the room and arrives
    // there as a server message.
    black.connect();
    black.signIn("Mirae");
    white.resign();
    black.enterRoom(room);
    EXPECT_EQ(utf8Text(black.expect<MSG_SV_SERVERMSG>().chat()),
              "You won your game with Haneul. It cost you 10,000 gold.");
    black.leaveRoom();
    white.leaveRoom();

    start(stakedGame());
    server.restart();
    // The restart ended the game for both, so each of them has to be told.
    for (WireGamer* player : {&black, &white})
        EXPECT_THAT(newsAfterSignIn(*player), testing::EndsWith("has no result. It cost nothing."));
}

TEST_F(OnlineGame, AnOutageOfBothIsNobodysLoss) {
    start();
    play({{3, 3}, {15, 15}});
    black.hangUp();
    // Leaves a moment between the two cuts, so that one of them is clearly first. Even then
    // neither may win by it.
    server.runFor(0.1);
    white.hangUp();
    // Fifty seconds are within the minute for both, and twenty more go beyond it.
    server.runFor(50, 1);
    EXPECT_TRUE(server.service<Rooms>().isAnybodyPlaying()) << "the server waits for them";
    server.runFor(20, 1);
    EXPECT_FALSE(server.service<Rooms>().isAnybodyPlaying());
    for (WireGamer* player : {&black, &white})
        EXPECT_THAT(newsAfterSignIn(*player), testing::EndsWith("has no result. It cost nothing."));

    start();
    play({{3, 3}, {15, 15}});
    black.hangUp();
    // White waits 55 seconds, nearly the whole minute, before the own line fails. By the time he
    // is back, after 20 seconds, black's minute is over, and white's own short absence does not
    // cost him the win.
    server.runFor(55, 1);
    white.hangUp();
    server.runFor(20, 1);
    white.comeBack();
    EXPECT_EQ(unsigned(white.awaitResult().endKind), RESULT_TIME) << "who was kept waiting has won";
}

TEST_F(OnlineGame, WhoIsCutOffWhileAskedToCountHasNotSaidNoButWhoAskedHasAsked) {
    start();
    black.askToCount();
    black.hangUp();
    white.expect<MSG_SV_GAMER_OUTROOM>();
    black.comeBack();
    white.clear();
    // The request from before the cut still counts for this turn, so the second is refused at once
    // and white is not bothered.
    black.askToCount();
    EXPECT_FALSE(black.expect<MSG_SV_ZURIV_MARKDEADOK>(0).is_allow());
    EXPECT_FALSE(white.take<MSG_SV_ZURIV_MARKDEAD>());

    black.play(3, 3);
    white.askToCount();
    // Here the player who was asked is cut off. White hears no refusal and may ask again without
    // having to move first.
    black.hangUp();
    white.expect<MSG_SV_GAMER_OUTROOM>();
    black.comeBack();
    EXPECT_FALSE(white.take<MSG_SV_ZURIV_MARKDEADOK>());
    white.askToCount();
    black.answerCount(true);
    EXPECT_EQ(unsigned(black.awaitResult().endKind), RESULT_SCORE);
}

TEST_F(OnlineGame, ThePurseChangesByWhatTheResultAddsUpTo) {
    BDPLAY terms = stakedGame();
    terms.rule.gameKind = kGradedGame;
    start(terms);
    for (int move = 0; move < 50; ++move)
        play({{move % 19, 2 + move / 19 * 2}});
    white.resign();
    // The announced sum includes the winner's bonus, so the purse differs from it by nothing but
    // the price of the game.
    EXPECT_EQ(int64_t{black.awaitResult().moneyMoved}, 800'000 + benefitsOf(0).matchBonus[0]);
    EXPECT_EQ(gainOf(black), 800'000 + benefitsOf(0).matchBonus[0] - playCost);
    EXPECT_EQ(gainOf(white), -1'000'000 - playCost);
}

TEST_F(OnlineGame, ARankedGameOnNineLinesMovesTheRatingAndCostsWhatItsTermsSaid) {
    // The ratings run on from one round to the next: the first win is worth 16 points and the
    // second 15, which makes 31.
    for (const auto& [kind, cost, change] : {std::tuple{kGradedGame, playCost, 16}, {kBettingGame, 0, 31}}) {
        BDPLAY terms = WireGamer::friendlyGame(0, 9);
        terms.rule.gameKind = kind;
        // Noted anew for each round, as the cost of the one before has already been taken.
        const int64_t gold = white.account().money().gold;
        start(terms);
        EXPECT_EQ(black.room().listRow().gameKind, BD_RULE::kNineLineRankingGame) << "which is on no list";
        for (int y = 0; y < 5; ++y)
            play({{3, y}, {5, y}});
        white.resign();
        EXPECT_EQ(black.account().rating, Standing().rating + change);
        EXPECT_EQ(white.account().rating, Standing().rating - change);
        EXPECT_EQ(white.account().money().gold, gold - cost);
        black.leaveRoom();
        white.leaveRoom();
    }
}

TEST_F(OnlineGame, EveryRankedGameMovesTheRatingUnlessItWasHardlyPlayed) {
    // The order matters, because the same two players go through all cases. The first two must
    // leave the rating at 1500 for the third to count from there.
    const struct {
        const char* what;
        int kind;
        int rows;
        std::vector<int> ratings;
    } cases[] = {{"friendly", kFriendlyGame, 5, {1500}},
                 {"hardly played", kGradedGame, 1, {1500}},
                 {"ranked", kGradedGame, 5, {1516, 1531, 1544, 1556}}};
    for (const auto& [what, kind, rows, ratings] : cases)
        for (const int rating : ratings) {
            BDPLAY terms = WireGamer::friendlyGame(0, 9);
            terms.rule.gameKind = static_cast<uint8_t>(kind);
            start(terms);
            for (int y = 0; y < rows; ++y)
                play({{3, y}, {5, y}});
            white.resign();
            EXPECT_EQ(black.account().rating, rating) << what;
            black.leaveRoom();
            white.leaveRoom();
        }
}

TEST_F(OnlineGame, WhoWillNotWaitGetsWhatTheBoardSays) {
    const struct {
        const char* what;
        std::vector<tagPOINTTTYPE> dead;
        ResultReason reason;
    } cases[] = {{"an open game", {}, RESULT_ENDING_I}, {"one side is far ahead", {{15, 15}}, RESULT_SCORE}};
    // So much is still undecided that an ordinary position has no winner. With white's stone dead
    // the lead is large enough for a result in spite of it.
    server.quickEngine().openPoints = 300;
    for (const auto& [what, dead, reason] : cases) {
        SCOPED_TRACE(what);
        start();
        play({{3, 3}, {15, 15}});
        server.quickEngine().dead = dead;
        black.hangUp();
        server.runFor(10, 1);
        // Holds the engine's judgement back so that black can return between white's request and
        // the answer. The late answer must not end a game that goes on.
        server.quickEngine().holding = true;
        white.act(REQ_SV_ZURIV_PAUSEGAME());
        black.comeBack();
        server.quickEngine().holding = false;
        EXPECT_FALSE(white.receives<MSG_SV_ZURIV_ENDGAME>(1)) << "the other came back in time";

        // The same again, but this time nobody returns and the judgement counts.
        black.hangUp();
        server.runFor(10, 1);
        white.act(REQ_SV_ZURIV_PAUSEGAME());
        const BDENDGAME end = white.awaitResult();
        EXPECT_EQ(unsigned(end.endKind), reason);
        EXPECT_EQ(int{end.winner}, reason == RESULT_SCORE ? STONE_BLACK : STONE_EMPTY);
        // Signs black in again and clears the room, so that the next case can start a game.
        black.connect();
        black.signIn("Mirae");
        white.leaveRoom();
    }
}

TEST_F(OnlineGame, ACountEndsTheGameWhoeverIsThere) {
    for (const bool leavesRoom : {true, false}) {
        start();
        // The count begins after the second pass and is kept waiting while the players go.
        server.quickEngine().holding = true;
        black.pass();
        white.pass();
        if (leavesRoom)
            black.leaveRoom();
        else
            black.hangUp();
        // Longer than the minute an absent player is given. Neither that nor the request below may
        // end the game while its count is under way.
        server.runFor(70, 1);
        white.act(REQ_SV_ZURIV_PAUSEGAME());
        EXPECT_FALSE(white.take<MSG_SV_ZURIV_ENDGAME>());
        server.quickEngine().holding = false;
        EXPECT_EQ(unsigned(white.awaitResult(2).endKind), RESULT_SCORE);
        if (leavesRoom) {
            // He left the room but is still connected, so the result reaches him as a message from
            // the server.
            EXPECT_THAT(utf8Text(black.expect<MSG_SV_SERVERMSG>().chat()), HasSubstr("your game with Haneul"));
        }
        white.leaveRoom();
    }
}

TEST_F(OnlineGame, AnEstimateOfTheRunningGameHasItsPriceAndTheTermsMayForbidIt) {
    // No game is being played, so this estimate is free.
    black.ask<RES_SV_CALC_POWER_RESULT>(estimateOf(10001));
    EXPECT_EQ(gainOf(black), 0);

    BDPLAY terms = WireGamer::friendlyGame(STONE_BLACK);
    terms.rule.forbidsEstimates = 1;
    const int number = start(terms).room().number;
    // The terms hold for a player whatever board he names, and signing in again does not get round
    // them.
    black.ask<RES_SV_CALC_POWER_ERROR>(estimateOf(10001));
    black.connect();
    black.signIn("Mirae");
    black.ask<RES_SV_CALC_POWER_ERROR>(estimateOf(10001));

    WireGamer watcher(server, "Bora");
    watcher.enterRoom(number);
    // Whoever has not heard of the start yet sees the last game, or an empty board.
    watcher.ask<RES_SV_CALC_POWER_RESULT>(estimateOf(number));
    black.enterRoom(number);
    black.play(0, 0);
    // The board sent is empty while the game has a stone, so it is not the current position and is
    // free.
    watcher.ask<RES_SV_CALC_POWER_RESULT>(estimateOf(number, false));
    EXPECT_EQ(gainOf(watcher), 0);
    watcher.ask<RES_SV_CALC_POWER_RESULT>(estimateOf(number));
    server.quickEngine().failing = true;
    watcher.ask<RES_SV_CALC_POWER_ERROR>(estimateOf(number));
    // The current position was paid for once. The failed estimate after it has cost nothing.
    EXPECT_EQ(gainOf(watcher), -30'000);
}

TEST_F(OnlineGame, EachRequestForAnEstimateHasOneAnswer) {
    server.quickEngine().holding = true;
    // A new request takes the place of the one that is waiting, even for the same board. Each
    // replaced one gets an error and the last one the result.
    for (const int board : {10001, 10002, 10002})
        black.send(estimateOf(board));
    for (const int board : {10001, 10002})
        EXPECT_EQ(black.expect<RES_SV_CALC_POWER_ERROR>().mobile_sub_num(), board);
    server.quickEngine().holding = false;
    EXPECT_EQ(black.expect<RES_SV_CALC_POWER_RESULT>().mobile_sub_num(), 10002);
    EXPECT_FALSE(black.receives<RES_SV_CALC_POWER_RESULT>());
}

// An answer can be lost with the connection after it was paid for. One repeat after a sign-in is
// therefore free, for each kind of service by itself.
TEST_F(OnlineGame, WhatWasPaidForLastCanBeHadAgainOnceAfterASignIn) {
    start();
    play({{0, 0}, {1, 1}});
    REQ_SV_AI_STROKE hint;
    hint.set_room_num(black.room().number);
    hint.set_use_money(true);
    PROTO_REQ_USER_MYOSU_USE_SERVICE attempt;
    attempt.set_group_num(1);
    attempt.set_use_money_flag(true);
    PROTO_REQ_USER_MYOSU_USE_HINT nextMove;
    nextMove.set_group_num(1);
    // Uses up the free tries of the day, so that the next one has a price.
    for (int i = 0; i < UserMyosuPlayInfo::kFreeUsesPerDay; ++i)
        black.ask<PROTO_RES_USER_MYOSU_USE_SERVICE>(attempt);

    const std::tuple<const char*, std::function<void()>, Money> services[] = {
        {"try", [&] { black.ask<PROTO_RES_USER_MYOSU_USE_SERVICE>(attempt); }, {.gold = kProblemTryPrice}},
        {"hint", [&] { black.ask<RES_SV_AI_STROKE>(hint); }, {.diamonds = kHintPriceInDiamonds}},
        {"estimate",
         [&] { black.ask<RES_SV_CALC_POWER_RESULT>(estimateOf(black.room().number)); },
         {.gold = 30'000}},
        {"next move", [&] { black.ask<PROTO_RES_USER_MYOSU_USE_HINT>(nextMove); }, {.gold = kProblemHintPrice}},
    };
    for (const auto& [name, ask, price] : services) {
        SCOPED_TRACE(name);
        // Exactly the price, so an empty purse afterwards shows that the service was charged once.
        server.setMoney(black.account(), price);
        ask();
        EXPECT_EQ(black.account().money(), Money());
        black.comeBack();
        // The purse is empty, so this works only because the paid answer is given again.
        ask(); // without any money
        server.setMoney(black.account(), price);
        black.comeBack();
        ask();
        EXPECT_EQ(black.account().money(), Money()) << "it was given again already";
        server.setMoney(black.account(), price);
        ask();
        EXPECT_EQ(black.account().money(), Money()) << "it has arrived";
    }
    black.comeBack();
    attempt.set_use_money_flag(false);
    // The try paid for in the first round is still owed, although other services came after it. It
    // is given even though the request does not agree to pay.
    EXPECT_EQ(black.ask<PROTO_RES_USER_MYOSU_USE_SERVICE>(attempt).result_flag(), kTryPaid)
        << "nobody agrees twice";
    attempt.set_group_num(101);
    // Another group has free tries of its own, while a hint there is a new purchase that the empty
    // purse cannot pay.
    EXPECT_EQ(black.ask<PROTO_RES_USER_MYOSU_USE_SERVICE>(attempt).result_flag(), kTryFree);
    nextMove.set_group_num(101);
    EXPECT_EQ(black.ask<PROTO_RES_USER_MYOSU_USE_HINT>(nextMove).result_flag(), kHintTooDear);
}

TEST_F(OnlineGame, AnEstimateThatNobodyWillSeeCostsNothing) {
    const int number = start().room().number;
    black.play(0, 0);
    WireGamer watcher(server, "Bora");
    watcher.enterRoom(number);
    server.quickEngine().holding = true;
    watcher.send(estimateOf(number));
    // Whoever leaves while the engine is still at work gets an error and is not charged.
    watcher.leaveRoom();
    watcher.expect<RES_SV_CALC_POWER_ERROR>();

    black.send(estimateOf(number));
    // The game ends before the estimate is ready. Black still gets it, but without a price, as it
    // no longer helps in a running game.
    white.resign();
    server.quickEngine().holding = false;
    black.expect<RES_SV_CALC_POWER_RESULT>();
    EXPECT_EQ(gainOf(black), -playCost) << "the game is over";

    server.quickEngine().holding = true;
    watcher.enterRoom(number);
    watcher.send(estimateOf(number));
    // Both players are still in the room, so a new challenge starts the next game there. The
    // watcher's estimate belongs to the old one and is dropped.
    black.challenge(WireGamer::friendlyGame(STONE_BLACK));
    white.acceptChallenge();
    watcher.expect<RES_SV_CALC_POWER_ERROR>();
    server.quickEngine().holding = false;
    // Gives the released engine time to answer, so that a late charge would show.
    server.runFor(0.2);
    EXPECT_EQ(gainOf(watcher), 0);
}

} // namespace
} // namespace server
