// The client takes only a record's main line as right, so every problem and quiz must have exactly that solution.

#include "SingletonPack.h"
#include "mirel2d/base/Clock.h"
#include "records/study/MyosuTodayItem.h"
#include "room/board/BoardLayerThumbnail.h"
#include "room/board/StoneObject.h"
#include "rules/CKWBdRule.h"
#include "state/ClientTime.h"
#include "state/SpecMgr.h"
#include "tests/study/Proofs.h"
#include "tests/support/Stage.h"
#include "z4/file/Z4FileUtils.h"
#include "z4render/drawing/CCZ4ClippingLayer.h"

#include <gtest/gtest.h>

namespace {

/// A record, mirrored into the upper left corner.
struct Puzzle {
    explicit Puzzle(const std::string& sgf) {
        CKWBdRule record;
        if (!record.SetSgf(sgf))
            throw std::runtime_error("no record");
        record.Play(0);
        turn = record.GetGameTurn();
        aim = Utf8View(record.GetRecord().FindGameComment());
        const ViewPart part = record.GetViewPart();
        const auto mirrored = [&](int x, int y) {
            x = part.x == VIEW_HIGH ? 18 - x : x;
            y = part.y == VIEW_HIGH ? 18 - y : y;
            if (part == ViewPart{} || x >= Corner::kLines || y >= Corner::kLines)
                throw std::runtime_error("it reaches beyond the points that take taps");
            return Corner::point(x, y);
        };
        for (int x = 0; x < 19; ++x)
            for (int y = 0; y < 19; ++y)
                if (const int stone = record.GetBoard().GetStone(x, y); stone != STONE_EMPTY)
                    start.stones[stone == STONE_WHITE] |= Corner::only(mirrored(x, y));
        for (int x = 0, y = 0; !record.IsLastMove(); record.Next()) {
            const auto side = record.GetNextTurn(x, y) == STONE_WHITE ? Corner::kWhite : Corner::kBlack;
            if (line.empty())
                start.toMove = side;
            if ((side == start.toMove) != (line.size() % 2 == 0))
                throw std::runtime_error("its moves do not alternate");
            line.push_back(mirrored(x, y));
        }
    }

    int solverMoves() const { return static_cast<int>(line.size() + 1) / 2; }

    std::string aim;
    int turn = STONE_EMPTY; ///< by the rules, which do not see the solution
    Corner start;
    std::vector<int> line;
};

/// The moves that reach the aim. The line's own must do so although the other side wins every ko; any other counts
/// already when it needs the solver to win them.
std::vector<int> goodMoves(const Puzzle& puzzle, const LifeAndDeath* fight, const Corner& position, int ply) {
    std::vector<int> moves = fight ? fight->moves(position) : Corner::list(Corner::window());
    std::erase_if(moves, [&](int move) {
        if (!fight)
            return !capturesWithin(position, move, puzzle.solverMoves() - ply / 2);
        const auto next = position.after(move);
        const Corner::Side koWinner = move == puzzle.line[ply] ? Corner::other(position.toMove) : position.toMove;
        return !next || fight->movesToKill(*next, koWinner).has_value() != (puzzle.aim == "kill");
    });
    return moves;
}

testing::AssertionResult isProven(const Puzzle& puzzle) {
    std::optional<LifeAndDeath> fight;
    if (puzzle.aim != "capture") {
        fight.emplace(puzzle.start);
        if (puzzle.aim != (fight->attacker() == puzzle.start.toMove ? "kill" : "live"))
            return testing::AssertionFailure() << "the aim '" << puzzle.aim << "' is not the solver's";
    }
    Corner position = puzzle.start;
    for (int ply = 0; ply < std::ssize(puzzle.line); ++ply) {
        if (ply % 2 == 0) {
            const std::vector<int> good = goodMoves(puzzle, fight ? &*fight : nullptr, position, ply);
            if (good != std::vector{puzzle.line[ply]})
                return testing::AssertionFailure() << "move " << ply + 1 << " is " << puzzle.line[ply]
                                                   << ", and good are " << testing::PrintToString(good);
        }
        position = position.after(puzzle.line[ply]).value();
    }
    return puzzle.line.size() % 2 == 1 ? testing::AssertionSuccess()
                                       : testing::AssertionFailure() << "the solver must move last";
}

struct Content : testing::Test {
    Content() { Spec()->LoadSpec(); }
    static std::string read(const std::string& file) { return Z4FileUtils::GetFileData(file).value(); }

    Stage stage;
};

TEST(Proofs, RefuseWhatIsNoGoodProblem) {
    const std::string threeInARow = "AB[ac][bc][cc][dc][ec][eb][ea]AW[ab][bb][cb][db][da]";
    const std::string fourInARow = "AB[ac][bc][cc][dc][ec][fc][fb][fa]AW[ab][bb][cb][db][eb][ea]";
    const std::string bentFour = "AB[ea][eb][ec][dc][cc][cd][bd][ad]AW[da][db][cb][bb][bc][ac]";
    const std::pair<std::string, bool> cases[] = {
        {"GC[kill]" + threeInARow + ";B[ba]", true},
        {"GC[kill]" + threeInARow + ";B[aa]", false},
        {"GC[live]" + threeInARow + ";B[ba]", false},
        {"GC[kill]" + fourInARow + ";B[ba]", false}, // it lives anyhow
        {"GC[live]" + fourInARow + ";W[ba]", false}, // in more ways than one
        {"GC[kill]" + bentFour + ";B[ba]", false},   // only a ko
        {"GC[capture]AW[dd]AB[cd][dc][ed];B[de]", true},
        {"GC[capture]AW[dd][aa]AB[cd][dc][ed][ba];B[de]", false},
        {"GC[capture]AW[dd]AB[cd][dc];B[ed];W[aa];B[de]", false}, // White need not help
    };
    for (const auto& [body, proven] : cases)
        EXPECT_EQ(bool(isProven(Puzzle("(;SZ[19]" + body + ")"))), proven) << body;
}

TEST_F(Content, EveryProblemHasOneSolutionAndSaysItsAim) {
    std::vector<double> movesByLevel;
    for (const auto& [id, group] : Spec()->myosuGroups()) {
        EXPECT_GE(group.problems.size(), 12u);
        double& moves = movesByLevel.emplace_back();
        for (const MyosuInfo& problem : group.problems) {
            SCOPED_TRACE(problem.sgfFile);
            const Puzzle puzzle(read(problem.sgfFile));
            EXPECT_TRUE(isProven(puzzle));
            EXPECT_EQ(problem.info1Id,
                      "problem_" + puzzle.aim +
                          (puzzle.aim == "capture" ? "_" + std::to_string(puzzle.solverMoves()) : ""));
            EXPECT_EQ(problem.info2Id,
                      puzzle.start.toMove == Corner::kBlack ? "problem_black_plays" : "problem_white_plays");
            EXPECT_EQ(puzzle.turn == STONE_BLACK, puzzle.start.toMove == Corner::kBlack);
            moves += 1.0 * puzzle.solverMoves() / group.problems.size();
        }
    }
    EXPECT_EQ(movesByLevel.size(), 3u);
    EXPECT_TRUE(std::ranges::is_sorted(movesByLevel)) << "each level asks for more reading";
}

TEST_F(Content, TheDaysBoardsShowAllTheirStones) {
    GetClientTime()->Initialize(PCTime(2025, 6, 15, 12, 0, 0).GetSystemTime());
    for (int day = 0; day < 6; ++day) { // two a day: all twelve of each level
        stage.show(MyosuTodayItem::simpleUI());
        const auto boards = Stage::findAll<BoardLayerThumbnail>();
        EXPECT_EQ(boards.size(), 6u);
        for (BoardLayerThumbnail* board : boards) {
            const mirel2d::Rect shown =
                dynamic_cast<CCZ4ClippingLayer&>(*board->getParent()).getWorldClippingRect();
            const mirel2d::Vec2 corner = mirel2d::Vec2{12, 12} * board->getScale();
            for (const StoneObject* stone : Stage::findAll<StoneObject>(board)) {
                const mirel2d::Vec2 place = stone->convertToWorldSpace({});
                EXPECT_TRUE(stone->GetColour() == STONE_EMPTY ||
                            (shown.contains(place - corner) && shown.contains(place + corner)));
            }
        }
        mirel2d::Clock::advance(kSecondsPerDay);
    }
}

TEST_F(Content, EveryQuizHasOneSolutionAndEveryLessonPlaysThrough) {
    ASSERT_GE(Spec()->courses().size(), 3u);
    for (const auto& [id, course] : Spec()->courses()) {
        for (const StudyInfo& lesson : course.lessons) {
            SCOPED_TRACE(lesson.sgfFile);
            if (lesson.colour != 0) {
                EXPECT_TRUE(isProven(Puzzle(read(lesson.sgfFile))));
            }
            CKWBdRule record;
            ASSERT_TRUE(record.SetSgf(read(lesson.sgfFile)));
            record.Play(0);
            do
                EXPECT_TRUE(record.GetNotes().GetComment());
            while (record.Next());
            EXPECT_EQ(record.GetCurrMove(), record.GetTotalMove()) << "the rules refused a move";
        }
    }
}

} // namespace
