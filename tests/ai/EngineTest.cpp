/*
 * Puts positions to GNU Go, which runs as a child process, and to the quick engine, and checks the
 * moves, estimates and counts that come back. An engine replies through a callback from within
 * poll(), so answerOf() turns that loop and hands the reply over; an empty one means that the
 * engine failed. Time stands still meanwhile, and a child is found silent for too long only where
 * a test moves the clock. For that, FaultyProgram puts a script before GNU Go that exits or hangs
 * at a chosen command.
 */
#include "TextFormat.h"
#include "mirel2d/base/Clock.h"
#include "rules/CKWBdRule.h"
#include "rules/KWBDRuleExMgr.h"
#include "server/engine/GnuGo.h"
#include "server/engine/QuickEngine.h"
#include "tests/support/LogCapture.h"
#include "tests/support/ScriptedRoom.h"
#include "tests/support/TempDir.h"

#include <gmock/gmock.h>
#include <poll.h>

#include <csignal>
#include <filesystem>

using namespace server;

namespace {

/// Turns the engine's loop until the reply has come. The clock stands unless `inEachTurn` moves it.
template <class T, class Ask>
std::optional<T> answerOf(
    Engine& engine, Ask ask, const std::function<void()>& inEachTurn = [] {}) {
    // However slow the machine is, a child that is still thinking does not run into the limit on
    // its silence.
    mirel2d::Clock::set(0);
    // The outer optional tells whether a reply has come, the inner one is the reply itself, empty
    // on failure.
    std::optional<std::optional<T>> answer;
    // Has to live until the reply is in, as dropping a question withdraws it.
    const Engine::Question question = ask([&](std::optional<T> given) { answer = given; });
    EXPECT_FALSE(answer) << "asking must not answer";
    for (engine.poll(); !answer; engine.poll()) {
        // Needs at least one descriptor, so an engine without any has to answer in the first
        // poll(), before this is reached.
        pollfd child{engine.descriptors().front(), POLLIN, 0};
        // The limit of 100 ms lets inEachTurn run even when the child says nothing, as it must to
        // get past a hang.
        poll(&child, 1, 100);
        inEachTurn();
    }
    return *answer;
}

/// Nine lines: black has the four columns on the left and white the rest, with a black stone lost in it.
Position finishedGame() {
    Position game{.lines = 9, .komi = 6.5f};
    for (int y = 0; y < 9; ++y) {
        game.moves.push_back({STONE_BLACK, {3, y}});
        game.moves.push_back({STONE_WHITE, {4, y}});
    }
    // The colours go on alternating, and the two passes are kept apart, since two in a row would
    // end the game.
    game.moves.insert(game.moves.end(), {{STONE_BLACK, {5, 0}},
                                         {STONE_WHITE, {6, 1}},
                                         {STONE_BLACK},
                                         {STONE_WHITE, {6, 6}},
                                         {STONE_BLACK, {1, 2}},
                                         {STONE_WHITE},
                                         {STONE_BLACK, {1, 6}}});
    return game;
}

} // namespace

TEST(GoEngine, CountsTerritoryDeadStonesAndKomi) {
    GnuGo gnuGo(1);
    QuickEngine quick;
    // The quick engine is told which stone is dead; GNU Go has to find out, and must come to the
    // same list.
    quick.dead = {{5, 0}};
    for (Engine* engine : std::initializer_list<Engine*>{&gnuGo, &quick}) {
        const auto score =
            answerOf<Score>(*engine, [&](auto reply) { return engine->count(finishedGame(), reply); });
        ASSERT_TRUE(score);
        EXPECT_EQ(score->deadStones, quick.dead);
        // In tenths of a point. Black has three columns of 9 behind the wall, less two stones of
        // his own: 27 - 2 = 25.
        EXPECT_EQ(score->black.tenths, 250);
        // White has four columns of 9 less two stones, 36 - 2 = 34, then one point for the
        // prisoner and 6.5 for komi.
        EXPECT_EQ(score->white.tenths, 340 + 10 + 65);
        EXPECT_EQ(score->owners[0][8], Score::kCertain);
        // Indexed by x, then y, with white's points negative. The dead black stone at (5, 0)
        // stands on white's territory.
        EXPECT_EQ(score->owners[5][0], -Score::kCertain);
    }
}

TEST(GoEngine, JudgesAnOpenGameWithoutGivingTheBoardAway) {
    GnuGo engine(1);
    // The handicap stones are not among the moves, and white moves first after them.
    const Position opening{.handicap = 2, .moves = {{STONE_WHITE, {16, 16}}, {STONE_BLACK, {16, 5}}}};
    const auto estimate = answerOf<Score>(engine, [&](auto reply) { return engine.estimate(opening, reply); });
    const auto count = answerOf<Score>(engine, [&](auto reply) { return engine.count(opening, reply); });
    for (const auto& score : {estimate, count}) {
        ASSERT_TRUE(score);
        EXPECT_EQ(score->owners[3][15], Score::kCertain) << "a handicap stone";
        EXPECT_LT(score->owners[18][18], 0);
        EXPECT_EQ(score->owners[9][9], 0);
    }
}

TEST(GoEngine, AnEstimateDoesNotFavourTheSideToMove) {
    GnuGo engine(1);
    // The two sides mirror each other, black with both corners on the left and white with both on
    // the right. Four moves are played, so black is to move, and an estimate that credited him
    // with the next move would part the territories.
    const Position even{
        .moves = {{STONE_BLACK, {3, 3}}, {STONE_WHITE, {15, 15}}, {STONE_BLACK, {3, 15}}, {STONE_WHITE, {15, 3}}}};
    const auto score = answerOf<Score>(engine, [&](auto reply) { return engine.estimate(even, reply); });
    EXPECT_NEAR(score.value().black.territory, score->white.territory, 2);
}

TEST(GoEngine, AThreatThatIsSimplyAnsweredTurnsNoGame) {
    GnuGo engine(1);
    Position even{.komi = 4.5f};
    for (const tagPOINTTTYPE point : ScriptedRoom::movesOf("Hon-61-2.mgt")) {
        even.moves.push_back({even.toMove(), point});
        // Only the positions after 196, 197 and 198 moves are asked about, so that each side is to
        // move at least once. The lead has to stay within 50 tenths, or five points, either way.
        if (const size_t moves = even.moves.size(); moves < 196 || moves > 198)
            continue;
        const auto estimate = answerOf<Score>(engine, [&](auto reply) { return engine.estimate(even, reply); });
        const auto count = answerOf<Score>(engine, [&](auto reply) { return engine.count(even, reply); });
        EXPECT_NEAR(estimate.value().blackLeadTenths(), 0, 50) << even.moves.size();
        EXPECT_NEAR(count.value().blackLeadTenths(), 0, 50) << even.moves.size();
    }
}

TEST(GoEngine, NobodyOwnsAnEmptyBoardWhateverWasAskedBefore) {
    GnuGo engine(1);
    // The order matters: the finished game leaves owners behind in the same engine, and the empty
    // board after it must show none of them.
    for (const Position& position : {finishedGame(), Position{.lines = 9}}) {
        const auto score = answerOf<Score>(engine, [&](auto reply) { return engine.estimate(position, reply); });
        EXPECT_EQ(score.value().owners == ByteGrid{}, position.moves.empty());
    }
}

TEST(GoEngine, AnEstimateThatIsAskedForAgainIsTheSame) {
    GnuGo engine(1);
    Position game;
    for (const tagPOINTTTYPE point : ScriptedRoom::movesOf("Hon-78-1.mgt"))
        if (game.moves.size() < 89)
            game.moves.push_back({game.toMove(), point});
    const auto estimate = [&] {
        return answerOf<Score>(engine, [&](auto reply) { return engine.estimate(game, reply); });
    };
    const auto first = estimate();
    // The same up to 20 tenths, or two points.
    EXPECT_NEAR(estimate().value().blackLeadTenths(), first.value().blackLeadTenths(), 20);
}

TEST(GoEngine, OnceBothHavePassedAnEstimateIsTheCount) {
    Position quarrel{.lines = 9};
    // Letters count from a = 0 with none left out, so "gd" is (6, 3). After these ten moves black
    // is to play, as the cases below expect.
    for (const char* move : {"gd", "ce", "ec", "dg", "fd", "de", "cc", "fg", "gf", "hh"})
        quarrel.moves.push_back({quarrel.toMove(), {move[0] - 'a', move[1] - 'a'}});
    // The fight has to be one that an estimate and a count see differently, or the two cases that
    // expect a difference would fail. A stone after both passes reopens the game.
    const struct {
        const char* what;
        std::vector<Position::Move> moves;
        bool isTheCount;
    } cases[] = {{"one pass", {{STONE_BLACK}}, false},
                 {"two passes", {{STONE_BLACK}, {STONE_WHITE}}, true},
                 {"play went on", {{STONE_BLACK}, {STONE_WHITE}, {STONE_BLACK, {8, 0}}}, false}};
    GnuGo engine(1);
    for (const auto& [what, moves, isTheCount] : cases) {
        Position game = quarrel;
        game.moves.insert(game.moves.end(), moves.begin(), moves.end());
        const auto estimate = answerOf<Score>(engine, [&](auto reply) { return engine.estimate(game, reply); });
        const auto count = answerOf<Score>(engine, [&](auto reply) { return engine.count(game, reply); });
        EXPECT_EQ(estimate.value().owners == count.value().owners, isTheCount) << what;
    }
}

TEST(GoEngine, MovesAndEstimatesDoNotWaitForEachOther) {
    GnuGo engine(1);
    int estimates = 0, moves = 0;
    std::vector<Engine::Question> questions(200);
    for (Engine::Question& question : questions)
        question = engine.estimate({}, [&](auto) { ++estimates; });
    EXPECT_TRUE(
        answerOf<Choice>(engine, [&](auto reply) { return engine.move({.lines = 9}, Strength::Easy, reply); }));
    // The move was asked for last, yet it has to come before half of the 200 estimates.
    EXPECT_LT(estimates, 100);

    // Ends the games if the estimate never gets its turn, so that the test fails instead of
    // running on.
    constexpr int kMostMoves = 5000;
    // Drops all but five of the waiting estimates; playOn() then replaces those five with moves.
    questions.resize(5);
    // Each answer asks for the next move of its game and puts the question in the same slot, which
    // must therefore stay where it is in the vector.
    const std::function<void(Engine::Question&)> playOn = [&](Engine::Question& game) {
        if (++moves < kMostMoves)
            game = engine.move({.lines = 9}, Strength::Easy, [&](auto) { playOn(game); });
    };
    std::ranges::for_each(questions, playOn);
    EXPECT_TRUE(answerOf<Score>(engine, [&](auto reply) { return engine.estimate({}, reply); }));
    EXPECT_LT(moves, kMostMoves);
}

TEST(GoEngine, TakesTheGroupThatDecidesTheGameAtEveryStrength) {
    // Both have one liberty left, at (0, 4).
    Position race{.lines = 9};
    for (int x = 1; x < 9; ++x)
        race.moves.insert(
            race.moves.end(),
            {{STONE_BLACK, {x, 2}}, {STONE_WHITE, {x, 3}}, {STONE_BLACK, {x, 4}}, {STONE_WHITE, {x, 5}}});
    // Black's stone at (4, 0) only keeps the turns alternating, so that he is to move. At (0, 4)
    // he takes the nine white stones of row 3; left to white, that point costs him the eight of
    // row 4.
    race.moves.insert(race.moves.end(),
                      {{STONE_BLACK, {0, 2}}, {STONE_WHITE, {0, 3}}, {STONE_BLACK, {4, 0}}, {STONE_WHITE, {0, 5}}});
    GnuGo engine(1);
    for (const Strength strength : {Strength::Easy, Strength::Fair, Strength::Strong, Strength::Master})
        EXPECT_EQ(answerOf<Choice>(engine, [&](auto reply) { return engine.move(race, strength, reply); }),
                  (Choice{Choice::Kind::Stone, {0, 4}}));
}

TEST(GoEngine, ForgetsDroppedQuestionsAndAnswersEmptyWhenItsProgramFails) {
    GnuGo engine(1);
    // Each question is a temporary that ends with its statement, so it is withdrawn at once and
    // its callback must never run.
    for (int i = 0; i < 5; ++i)
        std::ignore = engine.move({}, Strength::Master, [](auto) { ADD_FAILURE() << "answered"; });
    EXPECT_TRUE(answerOf<Choice>(engine, [&](auto reply) { return engine.move({}, Strength::Easy, reply); }));

    const LogCapture log;
    // The first cannot be started at all, the second starts and exits without a word.
    for (const char* program : {"/no/such/program", "/bin/true"}) {
        GnuGo broken(1, program);
        EXPECT_FALSE(answerOf<Score>(broken, [&](auto reply) { return broken.count({}, reply); })) << program;
    }
}

TEST(GoEngine, AFolderOfItsNameIsNotTheProgram) {
    const TempDir folder;
    // Writing the file creates a folder called gnugo, which the changed PATH offers before the
    // real program.
    folder.write("gnugo/notes", "");
    setenv("PATH", (folder.path() + ":" + std::getenv("PATH")).c_str(), 1);
    EXPECT_TRUE(std::filesystem::is_regular_file(GnuGo::installedProgram())) << GnuGo::installedProgram();
}

/// GNU Go behind a filter that goes wrong at a command, in the first few children.
struct FaultyProgram {
    // Each start adds one empty line to the file children. Commands pass line by line to the real
    // GNU Go on descriptor 3, until one begins with atCommand while no more than faultyChildren
    // have started; then the fault runs. A hang notes its pid first, and exec lets sleep keep that
    // pid. The doubled percent sign is for formatText and leaves one in the script, where it cuts
    // the path down to its folder.
    FaultyProgram(const char* fault, const char* atCommand, int faultyChildren)
        : path(folder.write("engine", formatText(R"(#!/bin/bash
            cd "${0%%/*}"; echo >>children; exec 3> >(exec %s "$@")
            hang() { echo $$ >hanging; exec sleep 300; }
            while read -r line; do
                [[ $line == "%s"* && $(wc -l <children) -le %d ]] && %s
                echo "$line" >&3
            done)",
                                                 GnuGo::installedProgram(), atCommand, faultyChildren, fault))) {
        std::filesystem::permissions(path, std::filesystem::perms::owner_all);
    }

    void waitOutAHang() const {
        const pid_t hanging = std::atoi(folder.read("hanging").c_str());
        // Signal 0 only asks whether the process still exists, so the clock moves while the hang
        // lasts and not against the child that replaces it. A pid of 0 must be kept out, as kill()
        // would take it for the caller's own process group.
        if (hanging > 0 && kill(hanging, 0) == 0)
            mirel2d::Clock::advance(GnuGo::kLongestSilenceSeconds + 1);
    }

    // One byte for each start, the newline that echo writes.
    size_t childCount() const { return folder.read("children").size(); }

    // Declared before path, whose initializer writes the script into this folder.
    const TempDir folder{programFolder()};
    const std::string path;
};

TEST(GoEngine, AChildThatDiesOrHangsIsReplacedOnce) {
    struct Case {
        const char* fault;
        const char* atCommand;
        int faultyChildren;
        bool isAnswered;
    };
    const LogCapture log;
    // One fault is made good by the second child. Two hangs at initial_influence leave no answer,
    // but two exits at final_status_list still leave the estimate to answer with. None of the
    // cases may start a third child.
    for (const auto [fault, atCommand, faultyChildren, isAnswered] : {
             Case{"exit", "initial_influence", 1, true}, Case{"hang", "initial_influence", 1, true},
             Case{"hang", "initial_influence", 2, false},
             Case{"exit", "final_status_list", 2, true}, // by the estimate
         }) {
        const FaultyProgram program(fault, atCommand, faultyChildren);
        GnuGo engine(1, program.path);
        const auto score = answerOf<Score>(
            engine, [&](auto reply) { return engine.count(finishedGame(), reply); },
            [&] { program.waitOutAHang(); });
        EXPECT_EQ(score.has_value(), isAnswered) << fault << " at " << atCommand;
        // White is ahead in the finished game, 41.5 to 25, so an answer has to show a negative
        // lead.
        EXPECT_TRUE(!score || score->blackLeadTenths() < 0);
        EXPECT_EQ(program.childCount(), 2u);
    }
}

TEST(GoEngine, WhatTakesASlowMachineTooLongIsNotAskedAgainAsItWas) {
    const LogCapture log;
    // With 99 faulty children every one started here hangs at that command, so the second can only
    // answer if it is never sent it.
    const FaultyProgram slow("hang", "level 10", 99);
    GnuGo engine(1, slow.path);
    const auto waitOutAHang = [&] { slow.waitOutAHang(); };
    EXPECT_TRUE(answerOf<Choice>(
        engine, [&](auto reply) { return engine.move(finishedGame(), Strength::Master, reply); }, waitOutAHang));
    EXPECT_TRUE(answerOf<Score>(
        engine, [&](auto reply) { return engine.count(finishedGame(), reply); }, waitOutAHang));
    EXPECT_EQ(slow.childCount(), 2u) << "a count is estimated at once";
}

TEST(GoEngine, ReadsAClientsTurnDataAndRefusesWhatIsNoGame) {
    KWBDRuleExMgr& rules = *KWBDRuleExMgr::sharedClass();
    rules.Open(1);
    ASSERT_TRUE(rules.SetSgf(1, "(;SZ[19]HA[2];W[qq];B[];W[aa])"));
    rules.Play(1, -1);
    const std::string data = rules.GetTurnData(1);

    const Position expected{19, 0.5f, 2, {{STONE_WHITE, {16, 16}}, {STONE_BLACK}, {STONE_WHITE, {0, 0}}}};
    EXPECT_EQ(Position::fromTurnData(data, 19, 0.5f), expected);
    EXPECT_FALSE(Position::fromTurnData(data, 9, 0.5f)) << "off the board";
    EXPECT_FALSE(Position::fromTurnData(data, 20, 0.5f));
    // The data is one byte and then four for each move. Bytes 1 to 4 are white's stone at (16,
    // 16), here played a second time.
    EXPECT_FALSE(Position::fromTurnData(data + data.substr(1, 4), 19, 0.5f)) << "occupied";
    // Breaks off within the first move, one byte short.
    EXPECT_FALSE(Position::fromTurnData(data.substr(0, 4), 19, 0.5f));

    std::string passes = data.substr(0, 1);
    for (int i = 0; i < Position::kMostMoves; ++i)
        passes += data.substr(5, 4);
    // Bytes 5 to 8 are the pass. Exactly kMostMoves of them are still a game, and one more is
    // refused.
    EXPECT_TRUE(Position::fromTurnData(passes, 19, 0.5f));
    EXPECT_FALSE(Position::fromTurnData(passes + data.substr(5, 4), 19, 0.5f)) << "longer than any game";
}
