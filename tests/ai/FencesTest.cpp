#include "server/engine/Fences.h"

#include "TextFormat.h"
#include "rules/CBdRule.h"
#include "server/engine/GnuGo.h"
#include "tests/support/ScriptedRoom.h"

#include <gtest/gtest.h>
#include <poll.h>

#include <algorithm>
#include <tuple>

using namespace server;

namespace {

/// Black holds a column and White the next one. Each side has lost stones behind the other's wall, and Black has
/// taken one in the corner if there is room.
Position walls(int lines, int column, int handicap, int lostByBlack, int lostByWhite) {
    Position game{.lines = lines, .komi = handicap ? 0.5f : 6.5f, .handicap = handicap};
    Board board;
    board.Init(lines, handicap);
    const auto play = [&](int colour, int x, int y) {
        if (board.GetStone(x, y) == STONE_EMPTY)
            game.moves.push_back({colour, {x, y}});
    };
    for (int y = 0; y < lines; ++y) {
        play(STONE_BLACK, column, y);
        play(STONE_WHITE, column + 1, y);
    }
    if (column >= 3)
        for (const auto& [colour, x, y] : {std::tuple(STONE_WHITE, 0, 0), {STONE_BLACK, 1, 0}, {STONE_BLACK, 0, 1}})
            play(colour, x, y);
    for (int i = 0; i < lostByWhite; ++i)
        play(STONE_WHITE, column / 2, lines / 2 + 2 * i - 1);
    for (int i = 0; i < lostByBlack; ++i)
        play(STONE_BLACK, (column + 1 + lines) / 2, lines / 2 + 2 * i - 1);
    return game;
}

/// From rows of "X" for black, "O" for white and "." for none.
Board boardOf(const std::vector<std::string>& rows) {
    Board board;
    board.Init(static_cast<int>(rows.size()), 0);
    for (int y = 0; y < board.GetBoardSize(); ++y)
        for (int x = 0; x < board.GetBoardSize(); ++x)
            if (rows[y][x] != '.')
                board.SetStone(x, y, rows[y][x] == 'X' ? STONE_BLACK : STONE_WHITE, kSetupMoveNumber);
    return board;
}

void waitFor(Engine& engine, const size_t& answers, size_t wanted) {
    for (; answers < wanted; engine.poll()) {
        pollfd child{engine.descriptors().front(), POLLIN, 0};
        poll(&child, 1, 100);
    }
}

} // namespace

TEST(ClosedBoard, IsCountedExactlyHoweverLargeItsAreasAre) {
    GnuGo engine(1);
    std::vector<Engine::Question> questions;
    size_t answers = 0;
    int variant = 0;
    for (const auto& [lines, columnStep] : {std::pair(9, 1), {19, 2}})
        for (int column = 1; column < lines - 2; column += columnStep)
            for (int lostByBlack = 0; lostByBlack <= 3; ++lostByBlack) {
                ++variant;
                const int lostByWhite = (variant + variant / 4) % 4, handicap = variant % 3 * 2;
                const Position game = walls(lines, column, handicap, lostByBlack, lostByWhite);
                CBdRule rules;
                ASSERT_TRUE(game.replay(rules));
                const auto& wall = rules.GetBoard().GetStones()[column + 1];
                if (std::count(wall.begin(), wall.begin() + lines, STONE_WHITE) != lines)
                    continue; // a handicap stone stands in it

                // An empty point counts one, and a lost stone two: its point and itself.
                int black = rules.GetCaptured(STONE_BLACK) * 10;
                int white = rules.GetCaptured(STONE_WHITE) * 10 + static_cast<int>(game.komi * 10);
                for (int x = 0; x < lines; ++x)
                    for (int y = 0; y < lines; ++y) {
                        const int stone = rules.GetBoard().GetStone(x, y);
                        if (x < column)
                            black += stone == STONE_EMPTY ? 10 : stone == STONE_WHITE ? 20 : 0;
                        else if (x > column + 1)
                            white += stone == STONE_EMPTY ? 10 : stone == STONE_BLACK ? 20 : 0;
                    }
                const std::string what =
                    formatText("%d lines, column %d, %d handicap stones, %d black and %d white lost", lines, column,
                               handicap, lostByBlack, lostByWhite);
                questions.push_back(engine.count(game, [=, &answers](std::optional<Score> score) {
                    ++answers;
                    EXPECT_EQ(std::pair(score->black.tenths, score->white.tenths), std::pair(black, white)) << what;
                }));
            }
    waitFor(engine, answers, questions.size());
}

TEST(AlmostClosedBoard, IsCountedAsIfTheNextPlayerWentOn) {
    const struct {
        const char* what;
        std::vector<std::string> rows;
        int leadIfBlackIsNext, leadIfWhiteIsNext;
    } cases[] = {
        {"the first line is open, and each side has lost stones",
         {".........", "...XO....", "...XO....", "...XO....", "...XO.O..", "...XO.O..", "...XO....", "XX.XO....",
          "O.XXO...."},
         -90,
         -100},
        {"a corner with three points, whose middle one makes it live or die",
         {"...XO....", "XXXXO....", "OOOOO....", ".........", "OOOOOOOOO", "XXXXXXXXX", ".........", ".........",
          "........."},
         80,
         -60},
        {"a group lives in the other side's corner, and the last line is open",
         {".O.O...XO....", "OOOO...XO....", ".......XO....", ".......XO....", ".......XO....", ".......XO....",
          ".......XO....", ".......XO....", ".......XO....", ".......XO....", ".......XO....", ".......XO....",
          "............."},
         220,
         210},
        {"an engine takes one of two equal moves by where it lies",
         {".........", ".........", ".XXXXXXX.", ".XOOOOOX.", ".OO.O..XX", ".X..OXXXO", "..X.OXXOO", "...O.OOO.",
          "........."},
         20,
         -40},
    };
    GnuGo engine(1);
    std::vector<Engine::Question> questions;
    size_t answers = 0;
    const auto expectLead = [&](Position game, int next, int lead, const std::string& what) {
        game.komi = 0;
        game.moves.insert(game.moves.end(), {{next}, {opponentOf(next)}});
        questions.push_back(engine.count(game, [=, &answers](std::optional<Score> score) {
            ++answers;
            EXPECT_EQ(score->blackLeadTenths(), lead) << what << ", next is " << next;
        }));
    };
    for (const auto& [what, rows, leadIfBlackIsNext, leadIfWhiteIsNext] : cases)
        for (const auto& [next, lead] :
             {std::pair(STONE_BLACK, leadIfBlackIsNext), {STONE_WHITE, leadIfWhiteIsNext}}) {
            const Position game = Position::of(boardOf(rows));
            expectLead(game, next, lead, what);
            Position mirrored = game;
            for (auto& [colour, point] : mirrored.moves) {
                colour = opponentOf(colour);
                point = {point.y, game.lines - 1 - point.x};
            }
            expectLead(mirrored, opponentOf(next), -lead, what + std::string(", mirrored"));
        }
    // A ko that Black has just taken.
    Position ko = Position::of(boardOf({"...XO....", "...XO....", "...XO....", "...XO....", "..XO.O...",
                                        "...XO....", "...XO....", "...XO....", "...XO...."}));
    ko.moves.push_back({STONE_BLACK, {4, 4}});
    expectLead(ko, STONE_WHITE, -80, "a ko");

    const Position open = Position::of(boardOf({"....X....", "..OOX....", "..OX.....", "..OX.....", "..OX.XXX.",
                                                "..XX..OO.", ".....O...", "...O.....", "........."}));
    questions.push_back(engine.count(open, [&](std::optional<Score> score) {
        ++answers;
        EXPECT_FALSE(score->isDecided()) << "the estimate names another winner";
    }));
    waitFor(engine, answers, questions.size());
}

TEST(OpenGame, IsCountedAsItIsEstimatedAndDecidesNothing) {
    GnuGo engine(1);
    std::vector<Engine::Question> questions;
    size_t answers = 0;
    const std::tuple<const char*, const char*, int> cases[] = {
        {"no fence is closed", "Hon-51-7.sgf", 50},
        {"one side would own nearly everything, behind two openings", "Hon-59-4.mgt", 70},
        {"one side would own half the board, behind many openings", "Hon-75-7.sgf", 70},
    };
    for (const auto& [what, record, moves] : cases) {
        Position game;
        for (const tagPOINTTTYPE point : ScriptedRoom::movesOf(record))
            if (std::ssize(game.moves) < moves)
                game.moves.push_back({game.toMove(), point});
        questions.push_back(engine.estimate(game, [&, what = what, game](std::optional<Score> estimate) {
            questions.push_back(engine.count(game, [=, &answers](std::optional<Score> count) {
                ++answers;
                EXPECT_NEAR(count->blackLeadTenths(), estimate->blackLeadTenths(), 100) << what;
                EXPECT_FALSE(count->isDecided()) << what;
            }));
        }));
    }
    waitFor(engine, answers, std::size(cases));
}

TEST(ClosedBoard, OnlyLargeAreasOfOneSideAreFilled) {
    const struct {
        const char* what;
        std::vector<std::string> rows;
        std::vector<tagPOINTTTYPE> captives;
    } cases[] = {
        {"a lost stone, and a group that lives behind the fence",
         {"....XO...", ".O..XO...", "....XO...", "....XO...", "XXXXXO...", "OOOOXO...", ".O.OXO...", "OOOOXO...",
          "XXXXXO..."},
         {{1, 1}}},
        {"both live by the two points between them",
         {"XXXXXXXXX", "X.XXXXX.X", "XXXXXXXXX", "OOOOOOOOX", "XXXXXX.OX", "OOOOOO.XX", "OOOOOOOXX", "O.OOO.OOO",
          "OOOOOOOOO"},
         {}},
        {"a game that has hardly begun, and a corner",
         {".X.......", "X........", "......O..", ".........", ".........", "......O..", ".........", ".........",
          "........."},
         {}},
        {"a fence with a hole",
         {"...XO....", ".O.XO....", "...XO....", "...XO....", "....O....", "...XO....", "...XO....", "...XO....",
          "...XO...."},
         {{1, 1}}},
        {"a forgotten move on the first line",
         {".........", "...XO....", "...XO....", "...XO....", "...XO.O..", "...XO.O..", "...XO....", "XX.XO....",
          "O.XXO...."},
         {}},
    };
    for (const auto& [what, rows, captives] : cases) {
        const Board board = boardOf(rows), filled = withFencedAreasFilled(board);
        std::vector<tagPOINTTTYPE> gone;
        for (int x = 0; x < 9; ++x)
            for (int y = 0; y < 9; ++y)
                if (isPlayer(board.GetStone(x, y)) && filled.GetStone(x, y) != board.GetStone(x, y))
                    gone.push_back({x, y});
        EXPECT_EQ(gone, captives) << what;
    }
}
