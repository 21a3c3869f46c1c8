// What the client makes of the AI's answers, apart from any screen.

#include "dispatch/AICandidates.h"
#include "lobby/helps/CalcPowerInfo.h"
#include "platform_common/SavedAIGame.h"
#include "tests/support/Stage.h"

#include <gmock/gmock.h>

using enum AIMoveKind;

// The highest value wins. Equal values go to the earlier candidate, as 2 before 3 at 40.1, but a
// resignation loses to a pass of the same value. Once 100 moves are played, a best stone of only
// 0.8 turns into a resignation that keeps its point.
TEST(AIAnswers, PicksTheMove) {
    const struct {
        std::vector<AICandidate> candidates;
        int movesPlayed;
        AIMoveKind kind;
        int x = -1;
    } cases[] = {
        {{}, 0, Resign},
        {{{1, 1, Put, 30}, {2, 2, Put, 40.1}, {3, 3, Put, 40.1}, {-1, -1, Pass, 40.1}}, 0, Put, 2},
        {{{-1, -1, Resign, 40}, {-1, -1, Pass, 40}}, 0, Pass},
        {{{1, 1, Put, 0.8}}, 99, Put, 1},
        {{{1, 1, Put, 0.8}}, 100, Resign, 1},
    };
    for (const auto& test : cases) {
        const AICandidate move = chooseAIMove(test.candidates, test.movesPlayed);
        EXPECT_EQ(std::pair(move.kind, move.x), std::pair(test.kind, test.x)) << &test - cases;
    }
}

TEST(AIAnswers, PicksTheHint) {
    const auto hint = [](std::vector<AICandidate> candidates, int lines = 19) {
        return chooseHint(candidates, lines);
    };
    EXPECT_EQ(hint({{1, 1, Put, 70}, {2, 2, Put, 50}, {3, 3, Put, 50}, {4, 4, Put, 20}}), (tagPOINTTTYPE{3, 15}));
    EXPECT_EQ(hint({{1, 1, Put, 70}, {2, 2, Put, 55}, {3, 3, Put, 0.0005}}), (tagPOINTTTYPE{2, 16}));
    EXPECT_EQ(hint({{2, 2, Put, 50}}, 9), (tagPOINTTTYPE{2, 6}));
    // Neither a pass nor x 19, one past the last column, is a point to show.
    EXPECT_EQ(hint({{2, 2, Pass, 50}, {19, 2, Put, 50}}), kNoBoardPoint);
}

TEST(AIAnswers, ReadsASavedGame) {
    const auto game = SavedAIGame::read("(;SZ[19]HA[2]KM[10.5]GC[W,5];B[pp];B[d@d];W[qd];B[];W[tt];B[aa])");
    ASSERT_TRUE(game);
    // The two handicap stones are dropped and the rows turned over: qd becomes qp, as 18 - 3 = 15,
    // and aa becomes as. The passes, [] and tt, stay as they are, and the stray @ is skipped.
    EXPECT_EQ(game->sgf, "(;SZ[19]HA[2]KM[10.5]GC[W,5];W[qp];B[];W[tt];B[as])");
    const AISettings& terms = game->settings;
    EXPECT_EQ((std::vector<int>{terms.colour, terms.power, terms.handicap, terms.komiIndex}),
              (std::vector{1, 3, 2, 2}));

    // Only one black stone stands before white's, so only that one is dropped though HA says 4.
    // Without SZ the board has 19 lines.
    EXPECT_EQ(SavedAIGame::read("(;HA[4]GC[b,2];B[pp];W[dd])").value().sgf, "(;HA[4]GC[b,2];W[dp])");
    for (const char* malformed : {"", "(;HA[", "(;GC[b,2];B[a", "(;GC[b,2];B[az])", "(;GC[b,2,1])", "(;GC[b,6])",
                                  "(;SZ[19])", "(;SZ[9]GC[b,2])"})
        EXPECT_FALSE(SavedAIGame::read(malformed)) << malformed;
}

TEST(AIAnswers, WordsAnEstimate) {
    const Stage stage;
    const struct {
        float komi;
        int blackTotal;
        std::optional<int> margin;
        const char* text;
        std::pair<int, int> totals;
    } cases[] = {
        {6.5f, 57, {}, "Black leads by half a point", {57, 50}},
        {6.5f, 56, {}, "White leads by half a point", {56, 50}},
        {6.5f, 60, {}, "Black leads by 3.5", {60, 50}},
        {6.5f, 50, {}, "White leads by 6.5", {50, 50}},
        {5, 56, {}, "Black leads by 1", {56, 50}},
        {0, 50, {}, "The game is even", {50, 50}},
        {0, 48, {}, "White leads by 2", {48, 50}},
        {6.5f, 50, 5, "Black leads by half a point", {57, 50}},
        {6.5f, 60, -25, "White leads by 2.5", {60, 56}},
        {5, 50, 10, "Black leads by 1", {56, 50}},
        {0.5f, 50, -5, "White leads by half a point", {50, 50}},
        {0, 53, 30, "Black leads by 3", {53, 50}},
    };
    for (const auto& test : cases) {
        CalcPowerInfo info{.blackTotal = test.blackTotal, .whiteTotal = 50, .komi = test.komi};
        // The margin is black's lead in tenths, and one side's total is raised to fit it. With
        // komi 6.5, 60 against 50 is a lead of 3.5 for black; a margin of -25 raises white by 6 to
        // 56.
        test.margin ? info.judgeByMargin(*test.margin) : info.judgeByTotals();
        EXPECT_EQ(info.text, test.text);
        EXPECT_EQ(std::pair(info.blackTotal, info.whiteTotal), test.totals) << test.text;
    }
}
