/*
 * Plays whole games against the AI through the real screens and a server in the same process, with
 * AIJourney as the player's finger and eyes. Two tests use the real GNU Go and compare the result
 * with its own count of the record. The others use a quick engine whose answers they script, hold
 * back or make fail, to reach moments that are hard to hit. They cover the terms of a game,
 * illegal moves, the count, resignation, and the return after a restart or a lost line.
 */
#include "SingletonPack.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "facade/handlers/RoomHandlers.h"
#include "platform_common/data/DataRecords.h"
#include "ranking/shortcuts/OpenShopPopup.h"
#include "room/board/StoneObject.h"
#include "rules/KWBDRuleExMgr.h"
#include "server/engine/GnuGo.h"
#include "server/games/GameArchive.h"
#include "state/ClientTime.h"
#include "state/PlayerMgr.h"
#include "tests/ai/AIJourney.h"
#include "tests/support/GnuGoScore.h"
#include "tests/support/HeardSounds.h"
#include "tests/support/Relay.h"

#include <poll.h>

using server::Choice;

namespace {

// Sleeps until the engine has written something, but at most 100 ms, so the caller's loop can look
// again.
void sleepOn(int descriptor) {
    pollfd child{descriptor, POLLIN, 0};
    poll(&child, 1, 100);
}

/// A second GNU Go holds the player's finger until the game is over.
void playToTheCount(AIJourney& game, const std::string& picture) {
    server::GnuGo player(7);
    // A failed expectation also ends the loop, or a game that is stuck would go on without end.
    while (!game.isOver() && !testing::Test::HasFailure()) {
        std::optional<Choice> choice;
        // The callback fills in the choice during a later poll(). If the engine gave none, value()
        // throws and the test ends there.
        const auto thinking = player.move(game.position(), server::Strength::Easy,
                                          [&](std::optional<Choice> given) { choice = given.value(); });
        for (; !choice; player.poll())
            sleepOn(player.descriptors().front());
        // True for 24 and 25 moves. The player is to move at every second count, so either colour
        // meets exactly one of them and one picture is taken.
        if (game.position().moves.size() / 2 == 12)
            game.shot(picture + "_opening");
        if (game.shows("IDS_ZURIV_AIGAME_8") || game.shows("IDS_ZURIV_GAMEDLG_17"))
            game.awaitNotice();
        // The choice is carried out through the screen, as a player would, and not sent to the
        // server directly.
        choice->kind == Choice::Kind::Stone ? game.play(choice->point) : game.pass();
    }
    game.awaitNotice();
    game.shot(picture + "_result");

    std::string record;
    GetRuleMgr()->GetSgf(RULEBOARD_AIPLAY, record);
    // The game's own result must equal the score that GNU Go gives for the client's record.
    EXPECT_EQ(game.result(), gnuGosScoreOf(record));
}

} // namespace

TEST(AIGame, WithAHandicapAgainstGnuGoEndsWithItsOwnScore) {
    AIJourney game({.server = {.realEngine = true}});
    game.openSettings();
    game.pick("<btn>arrow5", 2);
    game.shot("ai_settings");
    game.tap("<btn>confirm");
    game.awaitTurn();
    EXPECT_TRUE(game.shows("moves first, with White")) << game.tree();
    game.runFor(4, 0.25);
    EXPECT_EQ(game.position().handicap, 2);
    // With handicap stones on the board White moves first, so one move is there before the player
    // has done anything.
    EXPECT_EQ(game.position().moves.size(), 1u) << "white has begun";
    playToTheCount(game, "ai_handicap");
}

TEST(AIGame, AsWhiteAgainstGnuGoEndsWithItsOwnScore) {
    AIJourney game({.server = {.realEngine = true}});
    game.openSettings();
    game.pick("<btn>arrow1", 1);
    game.start();
    EXPECT_EQ(game.room().GetMyStone(), STONE_WHITE);
    playToTheCount(game, "ai_white");
}

TEST(AIGame, OffersOnlyTermsThatFit) {
    AIJourney game;
    game.openSettings();
    // Expects a default that suits the player's rank, before anything is picked.
    EXPECT_TRUE(game.find("<btn>dot4_2")) << "the easiest for 11 kyu";
    game.tap("<btn>dot2_1");
    game.pick("<btn>arrow5", 1);
    game.pick("<btn>arrow5", 4);
    game.tap("<btn>arrow6");
    game.picture().save("ai_settings_list");
    game.pressBack();
    EXPECT_TRUE(game.findAll<PopupListItem>().empty()) << "the back key closes the list, and no more";
    game.pick("<btn>arrow1", 1);
    game.tap("<btn>arrow5");
    // The list offered entry 4 while the player had Black. With White only two entries may be
    // left.
    EXPECT_EQ(game.findAll<PopupListItem>().size(), 2u) << "white takes no stones";
    game.tap("<btn>refuse");
    game.runFor(0.5, 0.1);
    game.shot("ai_no_game");

    game.tap("<btn>ask");
    game.runFor(0.5, 0.1);
    // The choices are made again because the refused settings were closed without a game.
    game.tap("<btn>dot2_1");
    game.pick("<btn>arrow5", 1);
    game.start();
    // Compares the whole position: no komi, and otherwise the defaults, so no handicap and no
    // moves yet.
    EXPECT_EQ(game.position(), (server::Position{.komi = 0}));
    EXPECT_EQ(game.server.service<server::AIGames>().gameOf(game.account())->strength(), server::Strength::Strong);
}

TEST(AIGame, CountsAfterTwoPassesAndTakesNoSecondTap) {
    AIJourney game;
    game.openSettings();
    game.start();
    game.buildWalls(4);
    game.tap("<btn>pass");
    EXPECT_TRUE(game.shows("IDSM_PASS_1"));
    game.awaitNotice();
    // Continues the two walls to the last row: Black holds column 9 and White column 10, which
    // parts the board cleanly.
    for (int y = 4; y < 19; ++y)
        game.playOut({{{9, y}, {10, y}}});
    // One stone each inside White's side. The engine will call Black's stone at 15, 3 dead.
    game.playOut({{{15, 3}, {16, 16}}});

    // The server is slow to answer the pass; the player is not.
    game.server.quickEngine().dead = {{15, 3}};
    // The commands are called directly, with no frame between them, so the server cannot have
    // answered the first when the others come.
    AIPlayScene::current()->OnCommand(nullptr, "<btn>pass");
    AIPlayScene::current()->OnCommand(nullptr, "<btn>pass");
    game.room().PutStone(RULEBOARD_AIPLAY, 0, 0);
    // The move number shows that neither the second pass nor the stone at 0, 0 was played.
    EXPECT_EQ(GetRuleMgr()->GetCurrMove(RULEBOARD_AIPLAY), 41);
    game.awaitTurn();
    game.awaitNotice();

    // 171 against 151, a prisoner and the komi.
    EXPECT_EQ(game.result(), "B+12.5");
    EXPECT_EQ(shownBoard().GetStoneObject(15, 3)->GetTerritory(), STONE_WHITE);
    game.shot("ai_counted");
    game.pressBack();
    game.runFor(0.5, 0.1);
    game.shot("ai_after_the_game");
    game.pressBack();
    EXPECT_TRUE(game.reach(SCENE_LOBBY));
}

TEST(AIGame, ItsTerritoryHasNoMarksOfAnEstimateThatWasStillOpen) {
    AIJourney game;
    game.openSettings();
    game.start();
    game.playOut({{{3, 3}, {15, 15}}});
    // With White's only stone called dead, the estimate gives the whole board to Black, the corner
    // included.
    game.server.quickEngine().dead = {{15, 15}};
    GameSystem()->UseCalcPower(AIPlayScene::current(), RULEBOARD_AIPLAY);
    game.runFor(0.5, 0.1);
    EXPECT_EQ(shownBoard().GetStoneObject(0, 0)->GetTerritory(), STONE_BLACK);

    CALCRESULT2 estimate{};
    // The lead is in tenths and negative for White: -195 is shown as 19.5.
    estimate.blackLeadTenths = -195;
    std::ranges::fill(estimate.scoreMap.owner[0], -100);
    AIPlayScene::current()->OnEstimateResult(estimate);
    EXPECT_EQ(shownBoard().GetStoneObject(0, 0)->GetTerritory(), STONE_WHITE);
    EXPECT_TRUE(game.shows("White leads by 19.5"));

    // With both stones alive nobody has territory, so any mark left in the corner could only come
    // from the estimate.
    game.server.quickEngine().dead = {};
    AIPlayScene::current()->ForceCountHouse();
    ASSERT_TRUE(game.runUntil(game.isOver));
    game.runFor(1, 0.1);
    EXPECT_EQ(shownBoard().GetStoneObject(0, 0)->GetTerritory(), STONE_EMPTY);
}

TEST(AIGame, RefusesKoAndSuicideAndMagnifiesUnderALongPress) {
    AIJourney game;
    game.openSettings();
    game.start();
    // Each pair is Black's stone and White's answer. In the last one White at 3, 3 takes the stone
    // at 4, 3, so retaking at once is ko. White's stones at 0, 1 and 1, 0 leave 0, 0 without a
    // liberty for Black.
    game.playOut({{{3, 2}, {4, 2}},
                  {{2, 3}, {5, 3}},
                  {{3, 4}, {4, 4}},
                  {{15, 15}, {0, 1}},
                  {{15, 3}, {1, 0}},
                  {{4, 3}, {3, 3}}});
    const ByteGrid stones = shownStones();
    for (const auto& [point, refusal] :
         {std::pair{tagPOINTTTYPE{4, 3}, "IDSM_PLAY_ILLEGAL_KO"}, {{0, 0}, "IDSM_PLAY_ILLEGAL_SUICIDE"}}) {
        game.place(point);
        EXPECT_TRUE(game.shows(refusal)) << refusal;
        game.awaitNotice();
    }
    game.tap(crossing({3, 2}));
    EXPECT_FALSE(game.find("<btn>chacksu")) << "an occupied point takes the aim away";

    const mirel2d::Vec2 finger = crossing({5, 5});
    game.press(finger);
    // Holding the finger down for 0.6 s doubles the board's size, and the crossing under the
    // finger must stay under it.
    game.runFor(0.6);
    EXPECT_EQ(shownBoard().getScale(), 2);
    EXPECT_LT((crossing({5, 5}) - finger).length(), 0.01f);
    game.moveTo(finger + mirel2d::Vec2{50, 0});
    game.picture().save("ai_magnified");
    game.release();
    game.runFor(0.3);
    EXPECT_EQ(shownBoard().getScale(), 1);
    // Lifting the finger only leaves the aim in place; the stone is set by the button further
    // down.
    EXPECT_EQ(shownStones(), stones) << "lifting the finger plays nothing";
    game.shot("ai_aimed");
    game.resize(1080, 2400);
    game.shot("ai_aimed_tall");
    game.tap("<btn>chacksu");
    // The slide to the right has moved the aim one crossing, from 5, 5 to 6, 5, and it has
    // outlasted the new screen size.
    EXPECT_EQ(shownStones()[6][5], STONE_BLACK);
}

TEST(AIGame, EndsOnceWhoeverResignsOrFails) {
    AIJourney game;
    game.openSettings();
    // Starts the next game from the result of the last. Exactly one result may be open, which
    // catches an end that was shown twice.
    const auto again = [&] {
        EXPECT_EQ(game.findAll<ResultPopup>().size(), 1u);
        game.pressBack();
        game.runFor(0.5, 0.1);
        game.tap("<btn>ask");
        game.runFor(0.5, 0.1);
        game.start();
    };
    game.start();
    game.play({3, 3});
    game.pressBack();
    game.tap("<btn>giveup");
    game.shot("ai_resign");
    game.tap("<btn>confirm");
    game.runFor(1.2, 0.2);
    game.shot("ai_resigned");
    EXPECT_EQ(game.result(), "W+R");

    // The AI is quicker than the player's answer to the same question.
    again();
    game.server.quickEngine().script = {{Choice::Kind::Resign}};
    game.place({3, 3});
    game.tap("<btn>giveup");
    game.awaitTurn();
    game.runFor(0.5, 0.1);
    EXPECT_EQ(game.result(), "B+R");
    // The question whether to resign must close when the AI's resignation ends the game beneath
    // it.
    EXPECT_FALSE(game.shows("IDSM_GIVEUPPOPUP_MSG_1"));

    again();
    game.server.quickEngine().failing = true;
    game.place({3, 3});
    ASSERT_TRUE(game.runUntil([&] { return game.shows("IDSM_AI_BROKE_OFF"); }));
    // A failing engine is no loss for either side: the game has no result until the player
    // decides. "No" then gives it up.
    EXPECT_FALSE(game.isOver());
    game.rest();
    game.shot("ai_broken_off");
    game.choose("<btn>no");

    const auto kept = game.server.service<server::GameArchive>().gamesOf(game.account(), 19, 0, 10);
    ASSERT_EQ(kept.size(), 2u) << "the void game is not kept";
    // The newest game comes first. The point 3, 3 is written dd, since SGF letters count from a =
    // 0.
    EXPECT_THAT(kept[0].sgf, testing::EndsWith("PB[Mirae]BR[11k]PW[The AI]WR[]RE[B+R];B[dd])"));
    EXPECT_EQ(kept[1].result, RecordResult::byResignation(STONE_WHITE));

    game.start();
    // The handler is called directly, which skips the question and its buttons.
    AIPlayResignHandler::CreateHandler()->Handler_Yes(nullptr);
    EXPECT_EQ(game.result(), "W+R");

    game.server.quickEngine().failing = false;
    // The AI resigns first, and its answer is on its way or not shown yet.
    const auto resignAfterTheAI = [&](int frames) {
        again();
        game.server.quickEngine().script = {{Choice::Kind::Resign}};
        // The engine is held until the stone has reached the server. Then only the server steps,
        // so its answer is sent before the client has run a frame.
        game.server.quickEngine().holding = true;
        game.place({3, 3});
        game.settle();
        game.server.quickEngine().holding = false;
        game.server.core().step();
        game.step(frames);
        AIPlayResignHandler::CreateHandler()->Handler_Yes(nullptr);
    };
    // With 0 frames the client has not read the AI's resignation; with 10 it has had time to, but
    // the end may not be shown yet. In both cases the AI's resignation came first and must stand.
    for (const int frames : {0, 10}) {
        resignAfterTheAI(frames);
        game.rest();
        EXPECT_EQ(game.result(), "B+R") << frames;
    }
    resignAfterTheAI(0);
    // Leaves the screen and comes back before the answer is read. The end belongs to the earlier
    // screen and must not mark the new one as over.
    GetSceneMgr()->ChangeScene(SCENE_LOBBY);
    GetSceneMgr()->ChangeScene(SCENE_AI_PLAY);
    game.rest();
    EXPECT_FALSE(game.isOver()) << "no game has ended on this screen";
}

TEST(AIGame, IsNotLeftForAMatchTheShopOrTheSignIn) {
    AIJourney game;
    game.openSettings();
    game.announceLiveMatch();
    game.tap("<btn>confirm");
    game.awaitTurn();
    game.runFor(3.5, 0.1); // "The game begins" lies over it
    // The invitation to watch the live match was announced before the game began, and accepting it
    // now must be refused.
    game.choose("<btn>watch");
    EXPECT_TRUE(game.shows("Finish your game first."));
    game.runFor(6, 0.25);
    // Lets the screen settle, looks for the words, then gives the notice time to go so that it
    // cannot satisfy the next check.
    const auto expectNotice = [&](const char* words) {
        game.rest();
        EXPECT_TRUE(game.shows(words));
        game.runFor(2, 0.25);
    };
    GameSystem()->ShowBenefitsInShop();
    expectNotice("IDSM_HUNGSEA_NOTICE");
    MsgInterfaceMgr()->ShowWithDrawalPopup();
    expectNotice("Finish your game first.");
    // The refusals must leave the game untouched, with the player still to move.
    EXPECT_TRUE(game.room().CheckOnGame() && game.room().CheckMyTurn());

    AIPlayResignHandler::CreateHandler()->Handler_Yes(nullptr);
    game.rest();
    // The same call that was refused during the game opens the shop once the game is over.
    GameSystem()->ShowBenefitsInShop();
    EXPECT_EQ(GetSceneMgr()->getCurSceneEnum(), SCENE_SHOP);
}

TEST(AIGame, CanBeCountedEarlyButNotStartedWithoutTheItem) {
    AIJourney game;
    game.openSettings();
    game.start();
    game.play({3, 3});
    game.tap("<btn>gaga");
    game.runFor(1.2, 0.2);
    game.tap("<btn>yes");
    ASSERT_TRUE(game.runUntil(game.isOver));
    // Nobody has territory yet, so the komi alone decides: 0 against 6.5.
    EXPECT_EQ(game.result(), "W+6.5");
    game.runFor(1.2, 0.2);
    game.pressBack();
    game.runFor(0.5, 0.1);

    // Without komi it is a draw.
    game.tap("<btn>ask");
    game.runFor(0.5, 0.1);
    game.pick("<btn>arrow5", 1);
    game.start();
    game.play({3, 3});
    game.tap("<btn>gaga");
    game.runFor(1.2, 0.2);
    HeardSounds sounds;
    game.tap("<btn>yes");
    ASSERT_TRUE(game.runUntil(game.isOver));
    // The click is the button's; a draw is heard as "LOSE" although the result below is its own
    // kind.
    EXPECT_THAT(sounds.take(), testing::ElementsAre("CLICK", "LOSE"));
    EXPECT_EQ(game.findAll<ResultPopup>().at(0)->GetInfo().resultKind, RESULT_DRAW);
    game.runFor(1.2, 0.2);
    game.pressBack();
    game.runFor(0.5, 0.1);

    // Lets the pass end three seconds from now by the client's clock, so that it runs out while
    // the settings are open.
    GetPlayerMgr()->GetMobileItemDataByItemCode(kAIGameItemCode)->endTime =
        UTCTime::of(GetClientTime()->GetLocalTime() + PCTimeSpan(3));
    game.tap("<btn>ask");
    game.runFor(0.5, 0.1);
    // Half a second has gone by already, so the rounded display may stand at either number.
    EXPECT_TRUE(game.shows("AI pass: 3 s left") || game.shows("AI pass: 2 s left"));
    game.runFor(3, 0.25);
    // The pass has ended since the settings opened, so confirming must check it again and lead to
    // the shop's popup instead of a game.
    game.tap("<btn>confirm");
    game.runFor(0.6, 0.2);
    game.shot("ai_no_item");
    EXPECT_EQ(game.findAll<OpenShopPopup>().size(), 1u);
    EXPECT_FALSE(game.room().CheckOnGame());
}

TEST(AIGame, GoesOnAfterARestart) {
    AIJourney game;
    game.openSettings();
    game.pick("<btn>arrow5", 3);
    game.start();
    game.playOut(
        {{{2, 5}, {16, 13}}, {{9, 2}, {13, 16}}, {{3, 9}, {16, 9}}, {{9, 9}, {9, 16}}, {{6, 16}, {16, 6}}});
    // The pass is answered with a stone, so the record to be restored holds both kinds of move.
    game.server.quickEngine().script = {{Choice::Kind::Stone, {12, 12}}};
    game.pass();
    game.awaitNotice();

    // At once, and while the AI is thinking.
    game.server.quickEngine().holding = true;
    game.place({5, 2});
    game.settle();
    const ByteGrid stones = shownStones();
    const server::Position before = game.position();
    game.server.restart();
    // Held again after the restart, so the client returns while the AI still owes its move.
    game.server.quickEngine().holding = true;
    game.restartClient(SCENE_AI_PLAY);
    game.settle();
    // Both sides are checked: the stones on the client's board and the position on the server.
    EXPECT_EQ(shownStones(), stones);
    EXPECT_EQ(game.position(), before);
    game.shot("ai_thinking");
    EXPECT_TRUE(game.find("<scene>korea1") && game.find("<scene>korea2"));
    game.server.quickEngine().holding = false;
    game.awaitTurn();
    game.play({1, 17});

    // A lost connection leads back through the sign-in.
    const ByteGrid beforeTheCut = shownStones();
    game.cutConnection();
    game.reconnect();
    ASSERT_TRUE(game.reach(SCENE_AI_PLAY));
    game.awaitTurn();
    EXPECT_EQ(shownStones(), beforeTheCut);

    // Later the player is asked, and only No gives it up.
    for (const char* answer : {"back", "<btn>yes", "<btn>no"}) {
        game.cutConnection();
        game.runFor(400, 20);
        game.restartClient();
        game.openSettings();
        ASSERT_TRUE(game.shows("IDSM_AI_CONTINUE")) << answer;
        if (answer == std::string("back")) {
            game.shot("ai_continue");
            game.pressBack();
            ASSERT_TRUE(game.reach(SCENE_LOBBY));
            game.choose("<btn>matching_menu");
            game.tapAtOnce("<btn>auto");
            game.runFor(0.3);
            // Tapped without waiting for the screen to settle. If the question has opened under
            // the finger meanwhile, this tap must not give the game up.
            game.tapAtOnce("<btn>no"); // meant for the settings
            game.runFor(0.5, 0.1);
            ASSERT_TRUE(game.shows("IDSM_AI_CONTINUE")) << "still there";
            game.cutConnection();
            game.reconnect();
            ASSERT_TRUE(game.reach(SCENE_LOBBY));
            continue;
        }
        game.tap(answer);
        game.runFor(1, 0.1);
        // Only yes puts the player back at the board with the move.
        EXPECT_EQ(game.room().CheckMyTurn(), answer == std::string("<btn>yes"));
    }
    game.restartClient();
    // After "no" the settings open at once, with no question before them.
    game.openSettings();
    EXPECT_TRUE(game.shows("IDSM_AI_SETTING_RANK"));
}

TEST(AIGame, StaysUntilItIsOver) {
    AIJourney game;
    game.openSettings();
    game.start();
    game.playOut(
        {{{3, 3}, {15, 15}}, {{15, 3}, {3, 15}}, {{9, 3}, {9, 15}}, {{3, 9}, {15, 9}}, {{5, 5}, {13, 13}}});
    game.server.quickEngine().failing = true;
    game.place({9, 9});
    ASSERT_TRUE(game.runUntil([&] { return game.shows("IDSM_AI_BROKE_OFF"); })) << game.tree();
    game.rest();
    game.server.quickEngine().failing = false;
    // Taken up again, the AI answers the stone that had failed with a pass. Ten stones, that one
    // and the pass make the 12 moves.
    game.server.quickEngine().script = {{Choice::Kind::Pass}};
    game.choose("<btn>yes");
    game.awaitTurn();
    EXPECT_EQ(game.position().moves.size(), 12u);
    EXPECT_EQ(shownStones()[9][9], STONE_BLACK);

    // Another screen has opened over it.
    GetSceneMgr()->ChangeScene(SCENE_LOBBY);
    game.rest();
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    game.openSettings();
    game.awaitTurn();

    // The player stays on the game's screen for these 360 seconds, so the cut after them still
    // leads straight back to the board.
    game.runFor(360, 20);
    game.cutConnection();
    game.reconnect();
    ASSERT_TRUE(game.reach(SCENE_AI_PLAY)) << "its age counts from the leaving";
    game.awaitTurn();
    EXPECT_EQ(game.room().GetPassCount(), 1);
    // The AI's pass was counted before the break and survives it, so this is the second in a row
    // and ends the game.
    game.tap("<btn>pass");
    EXPECT_TRUE(game.runUntil(game.isOver)) << "the AI had passed before";
}

TEST(AIGame, EndsAfterTheReturnIfTheLineSwallowedItsEnd) {
    // The relay stands between client and server and can lose what travels in one direction. The
    // game is built on it, so it has to be declared first and outlive the game.
    Relay line;
    AIJourney game(line.between());
    struct Ending {
        const char* button;
        const char* answer;
        // A reference to one direction of the line. The loop compares its address to tell which
        // side missed the end.
        Relay::Road& lost;
        const char* result;
        bool restarts = false;
    };
    for (const auto& [button, answer, lost, result, restarts] :
         {Ending{"<btn>giveup", "<btn>confirm", line.toServer, "W+R"},
          {"<btn>giveup", "<btn>confirm", line.toServer, "W+R", true},
          {"<btn>gaga", "<btn>yes", line.toServer, "W+6.5"},
          {"<btn>gaga", "<btn>yes", line.toClient, "You lost your game with the AI by 6.5."}}) {
        SCOPED_TRACE(result);
        game.openSettings();
        game.start();
        game.play({3, 3});
        game.choose(button);
        // Set before the answer is tapped, so exactly the message that ends the game, or the news
        // of it, gets lost.
        lost.isLost = true;
        game.choose(answer);
        line.cut();
        restarts ? game.restartClient() : game.reconnect();
        // If the request was lost, the server still has the game running: the client returns to
        // the board and the end must take effect there, even after a restart. If only the reply
        // was lost, the game is over and the lobby tells the result.
        if (&lost == &line.toServer) {
            ASSERT_TRUE(game.reach(SCENE_AI_PLAY));
            ASSERT_TRUE(game.runUntil(game.isOver)) << game.tree();
            EXPECT_EQ(game.result(), result);
            game.runFor(1.2, 0.2);
            game.pressBack();
            game.runFor(0.5, 0.1);
            game.pressBack();
            ASSERT_TRUE(game.reach(SCENE_LOBBY));
            game.rest();
            EXPECT_FALSE(game.shows("your game with the AI")) << "that has been seen";
        } else {
            ASSERT_TRUE(game.reach(SCENE_LOBBY));
            game.rest();
            EXPECT_TRUE(game.shows(result)) << game.tree();
        }
    }
    // Four endings, four records: a repeated request must not store a game twice, and a lost one
    // must not drop it.
    EXPECT_EQ(game.server.service<server::GameArchive>().gamesOf(game.account(), 19, 0, 10).size(), 4u);

    // The next game is another one, even if the player has not seen it begin.
    game.openSettings();
    game.start();
    game.play({3, 3});
    game.choose("<btn>giveup");
    game.choose("<btn>confirm");
    game.goBack();
    game.choose("<btn>ask");
    // The server begins the new game but the client never hears of it. After the return, the end
    // of the previous game must not be applied to this one.
    line.toClient.isLost = true;
    game.choose("<btn>confirm");
    line.cut();
    game.reconnect();
    ASSERT_TRUE(game.reach(SCENE_AI_PLAY));
    game.awaitTurn();
    game.rest();
    EXPECT_FALSE(game.isOver());
}

TEST(AIGame, BeginsOnTheTermsThatWereSentHoweverLongTheFirstStoneTakes) {
    AIJourney game;
    game.openSettings();
    game.pick("<btn>arrow1", 1);
    // The player takes White, so the AI has the first stone, and it is held back for 16 seconds
    // while the player presses the button again.
    game.server.quickEngine().holding = true;
    game.tap("<btn>confirm");
    game.runFor(16, 0.25);
    game.choose("<btn>ask");
    game.server.quickEngine().holding = false;
    game.awaitTurn();
    EXPECT_EQ(game.room().GetMyStone(), STONE_WHITE);
    // The settings that were opened by the second press must be gone once the first stone arrives.
    EXPECT_FALSE(GameSystem()->FindPopup(kTagAIPlaySetting));
}
