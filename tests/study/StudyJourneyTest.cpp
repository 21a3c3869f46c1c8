/*
 * Plays the study part of the client as a user would, by tapping buttons and crossings, against a
 * server inside the test. Each journey then compares what the screen shows with the client's
 * managers and the server's account, above all which tries and hints cost money and what may
 * interrupt an attempt. Student holds the steps that the journeys share; opening a problem needs
 * the study lobby on screen, and answering needs a problem board. The last test leaves the client
 * out and sends its requests straight to the server.
 */
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "login/Q9QuarvelinSManager.h"
#include "mirel2d/base/Clock.h"
#include "platform_common/ShopCodes.h"
#include "platform_common/money/Prices.h"
#include "records/shop/ShopScene.h"
#include "records/study/StudyRows.h"
#include "room/board/BoardLayerQuiz.h"
#include "rules/KWBDRuleExMgr.h"
#include "server/accounts/Accounts.h"
#include "server/shop/Premium.h"
#include "state/MyosuManager.h"
#include "state/PlayerMgr.h"
#include "state/RoomDataMgr.h"
#include "state/SpecMgr.h"
#include "tests/support/BoardOnStage.h"
#include "tests/support/Journey.h"
#include "tests/support/OnlineTable.h"
#include "tests/support/Relay.h"
#include "text/TableText.h"
#include "z4render/menu/CCZ4MenuItemSprite.h"

#include <gtest/gtest.h>

namespace {

struct Student : Journey {
    explicit Student(JourneyOptions options = {}) : Journey(std::move(options)) { enter(); }

    void enter() { goBy("<btn>study", SCENE_MYOSU_LOBBY); }
    // A failed ASSERT_TRUE returns from this helper only. The failure is recorded, but the calling
    // test runs on, which is why some tests check the scene themselves.
    void goBy(Spot spot, SCENE scene) {
        tap(spot);
        ASSERT_TRUE(reach(scene));
    }
    // Gives nullptr when no row has the tag, so tests also use it to ask whether a row is there.
    // Tags of problem rows count from 0, while those of group rows are group numbers such as 101.
    static mirel2d::Node* row(int tag, const char* button) {
        for (auto* row : findAll<StudyRow>()) {
            if (row->getTag() == tag)
                return find(button, row);
        }
        return nullptr;
    }
    // Starts from the lobby of the study part and picks the tab itself, so a test that is inside a
    // group's list has to go back first.
    void openFirstProblem(int group) {
        choose("<btn>tab2");
        choose(row(group, "<btn>btn_go"));
        goBy(row(0, "<btn>see"), SCENE_MYOSU_PLAY);
        awaitNotice();
    }

    void answer(tagPOINTTTYPE point) {
        tap(crossing(point));
        tap("<btn>chacksu");
        runFor(0.8, 0.1); // the record replies
    }
    // Asks the rule manager for the recorded next move and plays it until the board stops solving.
    // The body fills `next` before the loop's last clause plays it. It also ends on a failure, so
    // callers check the state afterwards, and it can start in the middle of a problem.
    void solve() {
        for (tagPOINTTTYPE next; state() == BoardLayerQuiz::kSolving; answer(next))
            GetRuleMgr()->GetNextTurn(shownBoard().GetRuleBoardId(), next.x, next.y);
    }
    // The cast is unchecked, so this may be called only while the shown board is a quiz board.
    static int state() { return static_cast<BoardLayerQuiz&>(shownBoard()).GetState(); }
    static int node() { return GetRuleMgr()->GetCurrNode(shownBoard().GetRuleBoardId()); }
};

constexpr tagPOINTTTYPE kWrongInFirstProblem{6, 6};

struct ProblemGroup : testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(Levels, ProblemGroup, testing::Values(1, 101, 201));

TEST_P(ProblemGroup, IsSolvedByTapsFromFirstToLast) {
    Student game;
    const int group = GetParam(), count = std::ssize(Spec()->GetMyosuListSpec(group)->problems);
    game.openFirstProblem(group);
    for (int stage = 0; stage < count; ++stage) {
        ASSERT_EQ(MyosuMgr()->GetCurrentIndex(), stage);
        // The way to the next problem has to stay closed until this one is solved.
        EXPECT_FALSE(isEnabled(game.find("<btn>next_question")));
        // Takes one picture per group, each at a different stage: group 1 at stage 1, 101 at stage
        // 2 and 201 at stage 3.
        if (stage == group / 100 + 1)
            game.shot("problem_" + std::to_string(group));
        game.solve();
        ASSERT_EQ(game.state(), BoardLayerQuiz::kSolved) << stage;
        game.choose("<btn>next_question");
        game.awaitNotice();
    }
    // The stage counts solved problems, so after the last one it equals the size of the group, one
    // past the last index.
    EXPECT_EQ(MyosuMgr()->playInfo().GetCurrentStage(group), count);
    EXPECT_EQ(game.account().money(), server::Accounts::kStartingMoney);
    game.choose("<btn>exit");
    game.goBy("<btn>yes", SCENE_MYOSU_LOBBY);
    game.shot("study_problems_done");
    EXPECT_TRUE(game.row(count - 1, "<btn>see")) << "the list opens at its end";
}

TEST(StudyJourney, ThreeTriesADayAreFreeAndHintsCostGold) {
    Student game;
    const int64_t gold = game.account().money().gold;
    game.openFirstProblem(1);
    game.answer(kWrongInFirstProblem);
    EXPECT_TRUE(game.shows("IDSM_MYOSU_FAILED"));
    game.picture().save("problem_failed");
    // Opening the problem used the first of the three tries, so the two restarts leave 1 and 0.
    // The second restart follows without a wrong answer, which shows that restarting itself is
    // what counts.
    for (const int left : {1, 0}) {
        game.choose("<btn>resume");
        EXPECT_TRUE(game.shows(tableText("IDSM_MYOSU_NOTICE_COUNT", left)));
        game.awaitNotice();
    }
    game.answer(kWrongInFirstProblem);
    game.choose("<btn>resume");
    EXPECT_TRUE(game.shows("IDSM_MYOSU_RETRY"));
    bool waits = false;
    // Runs when the request reaches the server, and notes whether the client is showing its
    // waiting popup at that moment. It has to be in place before the yes that sends the request.
    game.server.core().on<ProtoMSG::PROTO_REQ_USER_MYOSU_USE_SERVICE>(
        [&](auto&, auto&) { waits = GameSystem()->FindPopup(kTagWaiting); });
    game.choose("<btn>yes");
    EXPECT_TRUE(waits) << "nothing may lead away before the answer";
    EXPECT_EQ(game.state(), BoardLayerQuiz::kSolving);
    EXPECT_EQ(game.account().money().gold, gold - kProblemTryPrice);
    // From here on a restart must lead straight back to solving, with no question about the price.
    ASSERT_TRUE(game.server.service<server::Premium>().start(game.account(), kItemPremiumSilver, 30));
    game.answer(kWrongInFirstProblem);
    game.choose("<btn>resume");
    EXPECT_EQ(game.state(), BoardLayerQuiz::kSolving) << "free with a Star";

    // A new day begins for both sides. Restarting the server as well makes the checks below depend
    // on what it has stored.
    mirel2d::Clock::advance(kSecondsPerDay);
    game.server.restart();
    game.restartClient();
    game.enter();
    game.openFirstProblem(1);
    game.choose("<btn>next");
    waits = false;
    game.server.core().on<ProtoMSG::PROTO_REQ_USER_MYOSU_USE_HINT>(
        [&](auto&, auto&) { waits = GameSystem()->FindPopup(kTagWaiting); });
    game.choose("<btn>yes");
    EXPECT_TRUE(waits) << "no stone may come in before the hint";
    EXPECT_FALSE(GameSystem()->FindPopup(kTagWaiting));
    game.runFor(0.5, 0.1);
    EXPECT_EQ(game.state(), BoardLayerQuiz::kSolved);
    // One paid try and one hint are all that was charged: the restart with the Star and the
    // opening on the next day were free.
    EXPECT_EQ(game.account().money().gold, gold - kProblemTryPrice - kProblemHintPrice);

    game.choose("<btn>exit");
    game.goBy("<btn>yes", SCENE_MYOSU_LOBBY);
    // The hint solved problem 0, which opens row 1 and leaves row 2 locked.
    EXPECT_TRUE(isEnabled(game.row(1, "<btn>see")));
    EXPECT_FALSE(isEnabled(game.row(2, "<btn>see")));
    game.shot("study_problems");
    // The second tap falls 0.15 seconds after the first, while the list may still be changing.
    // Only one step back may result, from the problems to the groups.
    for (int taps = 0; taps < 2; ++taps) {
        game.tapAtOnce("<btn>back");
        game.runFor(0.15);
    }
    EXPECT_TRUE(game.row(101, "<btn>btn_go")) << "a double tap leads no farther";
    game.shot("study_groups");
    game.choose("<btn>tab3");
    EXPECT_TRUE(game.row(3, "<btn>btn_go")) << "free with a Star, too";
}

TEST(StudyJourney, TriesThatAreLostWithTheLineCostNothingAndDoNotCountTheSecondTime) {
    // Covers an unused day, the last free try and a day whose free tries are used up; only the
    // last of these has to be paid for.
    for (const int usesBefore : {0, 2, 3}) {
        SCOPED_TRACE(usesBefore);
        // Declared before the client so that it is destroyed after it.
        Relay line;
        // Puts the earlier uses into the store with the current time as the last use, so that they
        // count for today. The account's key is looked up by the token of the player.
        Student game(line.between({.prepare = [=](TestServer& server) {
            for (const int group : {1, 101})
                server.core().store().run(
                    "INSERT INTO problem_progress (account, problem_group, stage, uses, last_use) "
                    "SELECT key, ?, 0, ?, ? FROM accounts WHERE player_id = ?",
                    group, usesBefore, UTCTime::of(server::epochSeconds()).value, Journey::kToken);
        }}));
        const int64_t gold = game.account().money().gold;
        const bool costs = usesBefore == UserMyosuPlayInfo::kFreeUsesPerDay;
        for (const int group : {1, 101}) {
            game.choose("<btn>tab2");
            game.choose(game.row(group, "<btn>btn_go"));
            // Replies are held back from here, so the request can reach the server while its
            // answer is lost when the line is cut.
            line.toClient.isHeldUp = true;
            game.tap(game.row(0, "<btn>see"));
            game.runFor(1, 0.1);
            if (costs)
                game.tap("<btn>yes");
            game.runFor(0.5, 0.1);
            line.cut();
            game.runFor(1, 0.1);
            game.tap("<btn>reconnection");
            ASSERT_TRUE(game.reach(SCENE_LOBBY));
            game.enter();
        }
        const auto leave = [&] {
            game.choose("<btn>exit");
            game.goBy("<btn>yes", SCENE_MYOSU_LOBBY);
            game.choose("<btn>back");
        };
        // Group 201 had no lost try. Solving it first puts another problem between the lost
        // replies and the return to their groups.
        game.openFirstProblem(201);
        game.solve();
        leave();
        for (const int group : {1, 101}) {
            game.openFirstProblem(group);
            // The lost try and its repetition count as one: 0 becomes 1 and 2 becomes 3. A paid
            // try leaves the count at 3.
            EXPECT_EQ(MyosuMgr()->playInfo().GetGroupInfo(group).useCount, costs ? usesBefore : usesBefore + 1);
            leave();
        }
        // `costs` is 0 or 1 here, so the sum is nothing or one price for each of the two groups. A
        // second charge on reopening would show.
        EXPECT_EQ(game.account().money().gold, gold - 2 * costs * kProblemTryPrice);
    }
}

TEST(StudyJourney, WhoHasFewerFreeTriesThanTheClientCountsIsAskedForThePriceAtOnce) {
    Student game;
    const int64_t gold = game.account().money().gold;
    game.openFirstProblem(1);
    game.answer(kWrongInFirstProblem);
    // Changes the server's store alone, so the client still believes that it has free tries when
    // it asks for the next one.
    game.server.core().store().run("UPDATE problem_progress SET uses = ?", UserMyosuPlayInfo::kFreeUsesPerDay);
    game.choose("<btn>resume");
    EXPECT_TRUE(game.shows("IDSM_MYOSU_RETRY"));
    game.choose("<btn>yes");
    EXPECT_EQ(game.state(), BoardLayerQuiz::kSolving);
    EXPECT_EQ(game.account().money().gold, gold - kProblemTryPrice);
}

TEST(StudyJourney, WhatComesLateDoesNotPlayInTheNextAttempt) {
    Student game;
    game.openFirstProblem(1);
    game.choose("<btn>next");
    game.choose("<btn>no");
    game.answer(kWrongInFirstProblem);
    // Delivers a hint result by hand after the hint was declined and the attempt has failed; the
    // board has to stay failed.
    MsgInterfaceMgr()->ShowUserMyosuUseHintResult(kHintGiven);
    game.runFor(1, 0.1);
    EXPECT_EQ(game.state(), BoardLayerQuiz::kFailed);

    game.choose("<btn>resume");
    game.awaitNotice();
    // Taps directly instead of using answer(), which would wait until the reply has been played.
    // The restart has to come while that reply is still due, and the new attempt must then stand
    // at node 0.
    game.tap(crossing({3, 4}));
    game.tap("<btn>chacksu");
    game.choose("<btn>resume"); // while the reply is pending
    EXPECT_EQ(game.node(), 0);
    EXPECT_EQ(MyosuMgr()->playInfo().GetCurrentStage(1), 0);

    // Takes all money away, so that agreeing to the hint leads to the offer to visit the shop.
    game.server.setMoney(game.account(), {});
    game.awaitNotice();
    game.choose("<btn>next");
    game.choose("<btn>yes");
    game.runFor(0.5, 0.1);
    EXPECT_TRUE(game.shows("IDSM_MYOSU_LACK_MONEY"));
    game.goBy("<btn>yes", SCENE_SHOP);

    int events = 0;
    auto& observer = Q9QuarvelinSManager::getInstance()->eventObserver;
    observer = [&](int, int, std::string_view, std::string_view) { ++events; };
    MsgInterfaceMgr()->ShowUserMyosuUseHintResult(kHintGiven);
    // Removed before the check, because the manager outlives this test and the lambda refers to a
    // local counter.
    observer = nullptr;
    EXPECT_EQ(events, 0) << "the hint has no problem left to show";
}

TEST(StudyJourney, OnTheTryOutBoardTheSideThatIsToAnswerMovesFirst) {
    Student game;
    MyosuMgr()->PlayMyosu(MyosuManager::kStageProblem, 201, 7);
    ASSERT_TRUE(game.reach(SCENE_MYOSU_PLAY));
    // Opens the try-out board, checks that it shows the same stones as the problem, and places one
    // stone to see whose turn it is. Going back at the end returns to the attempt, so the helper
    // can be used again after each answer.
    const auto expectWhiteToTry = [&](const char* when) {
        const ByteGrid problem = shownStones();
        game.choose("<btn>play");
        EXPECT_EQ(shownStones(), problem) << when;
        game.tap(crossing({9, 9}));
        EXPECT_EQ(shownStones()[9][9], STONE_WHITE) << when;
        game.pressBack();
        game.runFor(0.5, 0.1);
    };
    expectWhiteToTry("white begins");
    game.answer({0, 17});
    expectWhiteToTry("after the reply");
    // The rejected move fails the problem but adds no stone, so the turn must not pass to black.
    game.answer({2, 18}); // suicide
    EXPECT_EQ(game.state(), BoardLayerQuiz::kFailed);
    expectWhiteToTry("no stone was placed");
}

TEST(StudyJourney, AnAttemptGoesOnAfterAVisitToTheShopAndEndsForThePreviousProblemOnlyWithAYes) {
    Student game;
    game.openFirstProblem(1);
    // The first round leaves in the middle of an attempt, the second after a wrong answer. Both
    // must come back to the same state and stones, but only the first has something to lose and so
    // a question before leaving.
    for (const int state : {BoardLayerQuiz::kSolving, BoardLayerQuiz::kFailed}) {
        if (state == BoardLayerQuiz::kFailed)
            game.answer(kWrongInFirstProblem);
        const ByteGrid stones = shownStones();
        ShopScene::Open(SHOPITEM_BOARD);
        ASSERT_TRUE(game.reach(SCENE_SHOP));
        EXPECT_EQ(GetSceneMgr()->getCurScene()->questionBeforeLeaving() != nullptr,
                  state == BoardLayerQuiz::kSolving)
            << "other ways than the one back";
        game.goBy("<btn>back", SCENE_MYOSU_PLAY);
        EXPECT_EQ(game.state(), state);
        EXPECT_EQ(shownStones(), stones);
    }
    game.shot("problem_after_shop");
    game.choose("<btn>resume");
    game.awaitNotice();
    game.solve();
    game.choose("<btn>next_question");
    game.awaitNotice();
    game.choose("<btn>previous_question");
    EXPECT_TRUE(game.shows("IDSM_MYOSU_EXIT"));
    // The index must not move until the question is answered; the yes below then takes it from 1
    // to 0.
    EXPECT_EQ(MyosuMgr()->GetCurrentIndex(), 1);
    game.choose("<btn>yes");
    EXPECT_EQ(MyosuMgr()->GetCurrentIndex(), 0);
}

TEST(StudyJourney, ATryIsGivenUpForAGameOnlyWithAYes) {
    Student game;
    WireGamer dolsori(game.server, "Dolsori");
    // Invites the opponent from the client and lets him accept, which leaves him waiting while the
    // problem is still open. It is used again for each case below, so he has to leave his room in
    // between.
    const auto dolsoriWaits = [&] {
        const SMALLUSERINFO& invited = *GetRoomDataMgr()->GetUserInfoFromNick("Dolsori");
        GetPacketProcessMan()->SP_REQ_BDWITHGAME(invited.userNum, invited.id.utf16(), 0);
        game.settle();
        dolsori.acceptInvitation();
        game.rest();
    };
    game.openFirstProblem(1);
    dolsoriWaits();
    EXPECT_TRUE(game.shows("Dolsori waits for your game.\nLeave this problem?"));
    game.shot("problem_opponent_waits");
    game.choose("<btn>no");
    // Asked of the server: declining must not have put the player into the room.
    EXPECT_EQ(game.server.service<server::Rooms>().roomOf(game.account()), nullptr);
    dolsori.leaveRoom();
    game.announceLiveMatch();
    game.rest();
    game.choose("<btn>watch");
    EXPECT_TRUE(game.shows("IDSM_MYOSU_EXIT"));

    // A second opponent waits while that question is open, and then no longer.
    dolsoriWaits();
    // Twelve seconds are given for the waiting opponent to push the open question aside; it has to
    // remain, and no room may be entered.
    game.runFor(12, 0.25);
    EXPECT_EQ(game.server.service<server::Rooms>().roomOf(game.account()), nullptr);
    EXPECT_TRUE(game.shows("IDSM_MYOSU_EXIT"));
    dolsori.leaveRoom();

    // This opponent leaves before anything is answered, so the player is told of it instead of
    // being led to an empty room.
    dolsoriWaits();
    dolsori.leaveRoom();
    game.runFor(1.2, 0.1);
    EXPECT_TRUE(game.shows("IDSM_OPP_USER_OUTROOM"));
    EXPECT_EQ(game.server.service<server::Rooms>().roomOf(game.account()), nullptr);
    game.awaitNotice();
    // Declines the question that is left after the notice, and the attempt goes on.
    game.choose("<btn>no");
    EXPECT_EQ(game.state(), BoardLayerQuiz::kSolving);

    // Another problem had been asked for before.
    dolsoriWaits();
    // Asks for another problem while the opponent waits, which must not count as agreeing to the
    // game.
    MyosuMgr()->PlayMyosu(MyosuManager::kStageProblem, 1, 1);
    game.rest();
    EXPECT_EQ(game.server.service<server::Rooms>().roomOf(game.account()), nullptr);
    dolsori.leaveRoom();

    // Only this time is the answer a yes, and only now does the scene change to the game.
    dolsoriWaits();
    game.goBy("<btn>yes", SCENE_GAME);
    game.rest();
    EXPECT_TRUE(game.shows("terms_offer_title"));
}

TEST(StudyJourney, AMatchThatBeginsBeforeTheYesIsEnteredAsItStands) {
    Student game;
    WireGamer dolsori(game.server, "Dolsori");
    game.openFirstProblem(1);
    dolsori.askForDirectMatch();
    GetPacketProcessMan()->SP_MSG_AUTO_MATCH_REGIST_REQ_DIRECT(kMatchNineteen, 0);
    // The match has three seconds to begin on the server before the player agrees to leave the
    // problem.
    game.runFor(3, 0.1);
    game.goBy("<btn>yes", SCENE_GAME);
    game.rest();
    // An empty text means that the opponent's view of the game and the client's agree, although
    // the client came in late.
    EXPECT_EQ(OnlineTable::difference(dolsori.game(), opponentOf(dolsori.colour())), "");
}

TEST(StudyJourney, TheDaysProblemsAreFreeAndChangeWithTheDay) {
    Student game;
    game.goBy("<btn>board5", SCENE_MYOSU_PLAY);
    const int first = MyosuMgr()->GetCurrentIndex();
    game.choose("<btn>next");
    // The hint of a daily problem is given without a question about money, unlike in the groups.
    EXPECT_EQ(game.node(), 2) << "the hint and its reply";
    game.choose("<btn>play");
    game.picture().save("problem_try_out");
    game.pressBack();
    game.runFor(0.5, 0.1);
    // Goes on from the node after the hint, since the try-out board left the attempt as it was.
    game.solve();
    game.picture().save("problem_solved");
    game.pressBack();
    game.runFor(0.5, 0.1);
    game.goBy("<btn>yes", SCENE_MYOSU_LOBBY);
    EXPECT_TRUE(game.find("<scene>check5"));
    EXPECT_FALSE(game.find("<scene>check6"));
    game.shot("study_today");

    // The day changes here without a restart, so the client has to replace boards that it already
    // holds. The next change of day is tested with a restarted client.
    mirel2d::Clock::advance(kSecondsPerDay);
    game.goBy("<btn>board5", SCENE_MYOSU_PLAY);
    const int second = MyosuMgr()->GetCurrentIndex();
    EXPECT_NE(second, first) << "though yesterday's boards were still there";

    mirel2d::Clock::advance(kSecondsPerDay);
    game.restartClient();
    game.enter();
    EXPECT_FALSE(game.find("<scene>check5"));
    game.goBy("<btn>board5", SCENE_MYOSU_PLAY);
    EXPECT_NE(MyosuMgr()->GetCurrentIndex(), second);
    EXPECT_EQ(game.account().money(), server::Accounts::kStartingMoney);
}

TEST(StudyJourney, ACourseIsBoughtALessonSteppedThroughAndAQuizFailedAndPassed) {
    Student game;
    // The amounts are gold and diamonds. With 149 diamonds course 3 is out of reach, while course
    // 2 takes 100 and leaves 49.
    game.server.setMoney(game.account(), {0, 149});
    game.choose("<btn>tab3");
    game.shot("study_courses");
    game.choose(game.row(3, "<btn>btn_cry"));
    EXPECT_TRUE(game.shows("IDSM_BUY_NOTICE_LACK_DIAMOND"));
    game.goBy("<btn>yes", SCENE_SHOP);
    game.goBy("<btn>back", SCENE_LOBBY);
    game.enter();
    game.choose("<btn>tab3");
    game.choose(game.row(2, "<btn>btn_cry"));
    game.choose("<btn>yes");
    EXPECT_EQ(GetPlayerMgr()->diamonds, 49);

    // After both sides restart, the row must offer to go in instead of to buy, so the purchase has
    // been stored.
    game.server.restart();
    game.restartClient();
    game.enter();
    game.choose("<btn>tab3");
    game.choose(game.row(2, "<btn>btn_go"));
    game.shot("study_lessons");
    game.goBy(game.row(0, "<btn>see"), SCENE_MYOSU_STUDY);
    game.tap(crossing({9, 9}));
    EXPECT_TRUE(game.shows(GetRuleMgr()->GetComment(RULEBOARD_STUDY)));
    game.shot("lesson");
    game.choose("<btn>setting");
    EXPECT_TRUE(game.shows("settings_zoom"));
    game.goBack();
    // Steps to the end of the lesson, where the button is disabled; the note about the end must
    // then be showing.
    while (isEnabled(game.find("<btn>next_question")))
        game.choose("<btn>next_question");
    EXPECT_TRUE(game.shows("IDSM_STUDY_END"));
    game.tap("<btn>previous_question");
    EXPECT_EQ(game.node(), 4);

    game.goBy("<btn>exit", SCENE_MYOSU_LOBBY);
    game.goBy(game.row(2, "<btn>see"), SCENE_MYOSU_STUDY);
    EXPECT_FALSE(isEnabled(game.find("<btn>next_question"))) << "it would give the answer away";
    game.answer({1, 0});
    EXPECT_EQ(game.state(), BoardLayerQuiz::kFailed);
    // The wrong stone is node 1 and the recorded answer to it node 2.
    EXPECT_EQ(game.node(), 2) << "the wrong line has played itself out";
    game.runFor(1.2, 0.1);
    game.shot("quiz_failed");
    game.choose("<btn>resume");
    game.solve();
    EXPECT_EQ(game.state(), BoardLayerQuiz::kSolved);
    EXPECT_EQ(shownStones()[0][0], STONE_BLACK);
    // No yes is tapped here: a solved quiz is left by the back button alone.
    game.pressBack();
    EXPECT_TRUE(game.reach(SCENE_MYOSU_LOBBY));
}

TEST(StudyService, KeepsTheStagesInOrderAndSellsACourseOnce) {
    using namespace ProtoMSG;
    TestServer server;
    WirePlayer mirae(server, "Mirae");
    // One gold less than a try costs, so the fourth try fails for want of money even though the
    // request agrees to pay.
    server.setMoney(mirae.account(), {kProblemTryPrice - 1, 100});

    PROTO_REQ_USER_MYOSU_USE_SERVICE attempt;
    attempt.set_group_num(1);
    attempt.set_use_money_flag(true);
    for (const int expected : {kTryFree, kTryFree, kTryFree, kTryTooDear})
        EXPECT_EQ(mirae.ask<PROTO_RES_USER_MYOSU_USE_SERVICE>(attempt).result_flag(), expected);
    // Stage 0 has not been solved yet, so a try at stage 1 is refused as wrong, not as too dear.
    attempt.set_stage_num(1);
    EXPECT_EQ(mirae.ask<PROTO_RES_USER_MYOSU_USE_SERVICE>(attempt).result_flag(), kTryWrong);

    PROTO_REQ_USER_MYOSU_CLEAR_STAGE solved;
    // Refuses a stage that was skipped to, a negative one and an unknown group, all with the same
    // result.
    for (const auto& [group, stage] : {std::pair{1, 1}, {1, -1}, {77, 0}}) {
        solved.set_group_num(group);
        solved.set_stage_num(stage);
        EXPECT_EQ(mirae.ask<PROTO_RES_USER_MYOSU_CLEAR_STAGE>(solved).result_flag(),
                  UserMyosuPlayInfo::kNotTheNextStage);
    }

    PROTO_REQ_USER_MYOSU_STUDY_BUY purchase;
    // Buying course 2 again reports it as bought. The balance of 100 falls to 0 with the first
    // purchase, so the second must succeed without a charge.
    for (const auto& [course, expected] : {std::pair{3, kCourseTooDear},
                                           {3, kCourseTooDear},
                                           {9, kCourseUnknown},
                                           {2, kCourseBought},
                                           {2, kCourseBought}}) {
        purchase.set_study_unique(course);
        EXPECT_EQ(mirae.ask<PROTO_RES_USER_MYOSU_STUDY_BUY>(purchase).result_flag(), expected) << course;
    }
    EXPECT_EQ(mirae.account().money().diamonds, 0);
}

} // namespace
