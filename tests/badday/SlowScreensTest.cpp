// A line on which each message takes a second: what comes late finds its place, or none.

#include "SingletonPack.h"
#include "records/gibo/GiboListItem.h"
#include "records/gibo/GiboMgr.h"
#include "records/study/StudyRows.h"
#include "rules/KWBDRuleExMgr.h"
#include "server/games/GameArchive.h"
#include "state/MyosuManager.h"
#include "tests/ai/AIJourney.h"
#include "tests/support/Relay.h"

#include <gtest/gtest.h>

namespace {

/// Within the two seconds that the news of a saved game needs.
void hurryToStart(AIJourney& game) {
    game.restartClient();
    game.openSettings();
    ASSERT_TRUE(game.shows("IDSM_AI_SETTING_RANK"));
    game.tap("<btn>confirm");
}

// The saved game is resumed at once while it is fresh and only on request after 400 s. Either way
// the settings are confirmed before its news has come, and no new game may replace it unasked.
TEST(ASlowLine, KeepsTheSavedGameOfWhoStartsAnotherBeforeItsNews) {
    Relay line;
    AIJourney game(line.between());
    game.openSettings();
    game.start();
    game.play({3, 3});
    const ByteGrid stones = shownStones();
    const auto goesOn = [&] { return game.room().CheckMyTurn() && shownStones() == stones; };
    line.slowDown(1);

    hurryToStart(game);
    EXPECT_TRUE(game.runUntil(goesOn)) << "a fresh one goes on unasked";
    // Yes comes first because it keeps the saved game for the second round; no gives it up.
    for (const bool wanted : {true, false}) {
        game.cutConnection(); // its age counts from then on
        game.runFor(400, 20);
        hurryToStart(game);
        ASSERT_TRUE(game.runUntil([&] { return game.shows("IDSM_AI_CONTINUE"); }));
        game.runFor(1, 0.1);
        game.tap(wanted ? "<btn>yes" : "<btn>no");
        game.runFor(1, 0.1);
        if (wanted) {
            EXPECT_TRUE(game.runUntil(goesOn));
        } else {
            // The refusal leaves the settings to be confirmed again before the new game begins.
            game.tap("<btn>confirm");
            EXPECT_TRUE(game.runUntil([&] { return game.room().CheckMyTurn(); })) << "the next new one begins";
            EXPECT_TRUE(game.position().moves.empty());
        }
    }
}

/// As many as make two pages. Each has a move more than the one before.
void playManyGames(TestServer& server) {
    server::FinishedGame game;
    game.black = server::KeptGame::Player::of(server.account("Mirae"));
    game.white = {.id = "Dolsori", .nickname = "Dolsori"};
    // 18 columns by 2 rows make 36 games of 1 to 36 moves. With no two alike in length, a record
    // can be told by its number of moves.
    for (int column = 0; column < 18; ++column) {
        for (const int row : {3, 15}) {
            game.position.moves.push_back({game.position.toMove(), {column, row}});
            server.service<server::GameArchive>().keep(game);
        }
    }
}

TEST(ASlowLine, OpensTheRecordThatWasTappedLast) {
    Relay line;
    Journey game(line.between({.prepare = playManyGames}));
    game.choose("<btn>gibo");
    game.tap("<btn>2");
    ASSERT_TRUE(game.reach(SCENE_GIBO));
    game.rest();
    const auto tapFirstRow = [&] { game.tap(game.find("<btn>list_btn", game.findAll<GiboListItem>().at(0))); };
    line.slowDown(1);

    // The next page ends the waiting.
    game.tap("<btn>right");
    game.runFor(0.5);
    // Asked for at 0.5 s, this record is due at 2.5 s, but the new page comes at 2 s and the next
    // tap follows it. The older answer then arrives first and must not be opened.
    tapFirstRow();
    ASSERT_TRUE(game.runUntil([&] { return game.shows("2 / 2"); }));
    game.step();
    const int moves = GetGiboMgr()->m_vecGibo.at(0).moves;
    tapFirstRow();
    ASSERT_TRUE(game.reach(SCENE_GIBO_VIEW));
    EXPECT_EQ(GetRuleMgr()->GetTotalMove(RULEBOARD_GIBO), moves);

    game.tap("<btn>exit");
    ASSERT_TRUE(game.runUntil([&] { return !game.findAll<GiboListItem>().empty(); }));
    game.step();
    // An answer now takes 12 s. The failure is shown by 10.5 s, and the record that comes at 12 s
    // finds nobody waiting when the scene is checked at 15.5 s.
    line.slowDown(6);
    tapFirstRow();
    game.runFor(10.5, 0.1);
    EXPECT_TRUE(game.shows("IDSM_GIBO_OPEN_FAILED"));
    game.runFor(5, 0.1);
    EXPECT_EQ(GetSceneMgr()->getCurSceneEnum(), SCENE_GIBO) << "it is no longer waited for";
}

TEST(ASlowLine, TicksAProblemInTheListOnceTheServerHasTakenNote) {
    Relay line;
    Journey game(line.between());
    game.tap("<btn>study");
    ASSERT_TRUE(game.reach(SCENE_MYOSU_LOBBY));
    MyosuMgr()->PlayMyosu(MyosuManager::kStageProblem, 1, 0);
    ASSERT_TRUE(game.reach(SCENE_MYOSU_PLAY));
    line.slowDown(1);

    game.tap(crossing({3, 4}));
    game.tap("<btn>chacksu");
    // The client judges the solution itself: at 0.8 s nothing has reached the server. Its
    // confirmation is due at 2 s, so the lobby entered before that still lacks the tick.
    game.runFor(0.8, 0.1);
    EXPECT_TRUE(game.shows("IDSM_MYOSU_SOLVED"));
    game.tap("<btn>exit");
    game.runFor(0.5, 0.1);
    game.tap("<btn>yes");
    ASSERT_TRUE(game.reach(SCENE_MYOSU_LOBBY));
    const auto row = [&](size_t number) { return game.findAll<MyosuClassSubItem>().at(number); };
    EXPECT_FALSE(game.find("<scene>check", row(0)));
    game.runFor(2, 0.1);
    EXPECT_TRUE(game.find("<scene>check", row(0)));
    EXPECT_TRUE(isEnabled(game.find("<btn>see", row(1))));
}

TEST(ASlowLine, LeavesAProblemSolvedThatWasSolvedAsItDied) {
    // If the report is lost, the server learns of the solution only from a later one. If just its
    // answer is lost, the server already knows. The player must end up at stage 1 in both cases.
    for (const bool isReportLost : {true, false}) {
        Relay line;
        Journey game(line.between());
        MyosuMgr()->PlayMyosu(MyosuManager::kStageProblem, 1, 0);
        ASSERT_TRUE(game.reach(SCENE_MYOSU_PLAY));
        (isReportLost ? line.toServer : line.toClient).isLost = true;
        game.tap(crossing({3, 4}));
        game.tap("<btn>chacksu");
        game.runFor(0.8, 0.1);
        EXPECT_TRUE(game.shows("IDSM_MYOSU_SOLVED"));
        line.cut();
        game.restartClient();
        game.settle();
        EXPECT_EQ(MyosuMgr()->playInfo().GetCurrentStage(1), 1) << isReportLost;
    }
}

} // namespace
