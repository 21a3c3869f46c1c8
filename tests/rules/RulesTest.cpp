/*
 * Checks placing, capturing, ko, suicide, passing and taking back, along with the point lists and
 * the handicap stones. Positions are drawn as text, a move is made with put or Put, and the
 * resulting picture is compared; undo then has to bring the former one back. The closing test
 * plays random moves and holds the rules to playPlainly, a simple flooding version of the same
 * move.
 */
#include "tests/rules/BoardText.h"

#include <gmock/gmock.h>

#include <random>

namespace {

using testing::ElementsAre;

// Black at (2, 1) captures the white stone at (1, 1), and without a ko rule white could take
// straight back.
const Rows kKo{".XO..", "XO.O.", ".XO..", ".....", "....."};

TEST(Points, SetsHoldAPointOnceAndListsRepeatIt) {
    Spoint set;
    EXPECT_TRUE(set.xinsert({3, 4, 2}));
    // Points are matched by their coordinates and not by the value, so the first value stays.
    EXPECT_FALSE(set.xinsert({3, 4, 1}));
    EXPECT_EQ(set[0].value, 2);
    set.xinsert({1, 1});
    EXPECT_FALSE(set.erase(-1) || set.erase(2));

    Spoint other;
    other.xinsert({5, 5});
    other.xinsert({3, 4});
    EXPECT_EQ((set + other).size(), 3);
    // push_back skips the check that xinsert makes, and copying keeps the repeat. The -= below
    // removes both copies.
    other.push_back({5, 5});
    const Spoint copied = other;
    set = other;
    EXPECT_EQ(std::tuple(copied.size(), set.size(), other.withoutRepeats().size()), std::tuple(3, 3, 2));
    set.xinsert({1, 1});
    set -= other;
    EXPECT_THAT(std::vector(set.begin(), set.end()), ElementsAre(bpoint{1, 1}));

    Vpoint list;
    list.xinsert({1, 1});
    list.xinsert({1, 1});
    EXPECT_EQ(list.size(), 2);
}

TEST(Rules, CapturesAndTakesThemBack) {
    // In the third case one string touches the move on two sides and must give 3 prisoners, not 6.
    // In the fourth the move has no liberty until its capture has been made.
    const struct {
        const char* what;
        Rows before;
        tagPOINTTTYPE move;
        Rows after;
        int captured;
    } cases[] = {
        {"a corner stone", {"OX.", "...", "..."}, {0, 1}, {".X.", "X..", "..."}, 1},
        {"two strings at once", {"O.OX", "X.X.", "....", "...."}, {1, 0}, {".X.X", "X.X.", "....", "...."}, 2},
        {"a string touched twice", {"OOX.", "O...", "X...", "...."}, {1, 1}, {"..X.", ".X..", "X...", "...."}, 3},
        {"into the last eye", {"OOO", "O.O", "OOO"}, {1, 1}, {"...", ".X.", "..."}, 8},
        {"a liberty is left", {"OO.", "...", "..."}, {0, 1}, {"OO.", "X..", "..."}, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        CKWBdRule rules;
        setUp(rules, c.before);
        EXPECT_TRUE(rules.IsPutable(c.move.x, c.move.y, STONE_BLACK));
        ASSERT_TRUE(rules.put(c.move.x, c.move.y));
        EXPECT_EQ(stonesOf(rules), c.after);
        EXPECT_EQ(rules.GetCaptured(STONE_BLACK), c.captured);
        // After a move the list holds the captured stones without the move itself; after undo it
        // has the move's point as well.
        EXPECT_EQ(rules.ModifiedPosition().size(), c.captured);
        EXPECT_EQ(rules.GetLastCaptureCount(), c.captured);
        EXPECT_EQ(rules.GetKo(), kNoKoPoint);

        ASSERT_TRUE(rules.undo());
        EXPECT_EQ(stonesOf(rules), c.before);
        EXPECT_EQ(rules.GetCaptured(STONE_BLACK), 0);
        EXPECT_EQ(rules.ModifiedPosition().size(), c.captured + 1);
    }
}

TEST(Rules, ASmallerBoardKeepsItsStonesAndEndsAtItsNewEdge) {
    Board board;
    const auto ignored = [](int, int, int) {};
    board.Play(1, 1, STONE_WHITE, 1, ignored);
    board.Play(1, 0, STONE_BLACK, 2, ignored);
    // With two lines (1, 1) is a corner whose neighbours are (1, 0) and (0, 1), so the next black
    // stone takes its last liberty.
    board.SetBoardSize(2);
    EXPECT_EQ(board.GetStone(1, 1), STONE_WHITE);
    board.Play(0, 1, STONE_BLACK, 3, ignored);
    EXPECT_EQ(board.GetStone(1, 1), STONE_EMPTY) << "captured in the corner";
}

TEST(Rules, ARefusalSaysWhyAndChangesNothing) {
    const Rows position{".O.X.", "OO.XO", "...XO", "OOO.X", "X.O.."};
    // The second case joins the stone at (0, 4) and leaves both without a liberty; the third does
    // the same to three white stones. The edge is checked before the colour, so (5, 0) with
    // STONE_PASS is RULE_OFF_BOARD.
    const struct {
        int x, y, colour;
        RuleError error;
    } cases[] = {{0, 0, STONE_BLACK, RULE_SUICIDE},  {1, 4, STONE_BLACK, RULE_SUICIDE},
                 {4, 0, STONE_WHITE, RULE_SUICIDE},  {1, 0, STONE_BLACK, RULE_OCCUPIED},
                 {5, 0, STONE_PASS, RULE_OFF_BOARD}, {0, -1, STONE_BLACK, RULE_OFF_BOARD},
                 {2, 2, STONE_PASS, RULE_BAD_COLOUR}};
    CKWBdRule rules;
    setUp(rules, position);
    for (const auto& c : cases) {
        EXPECT_FALSE(rules.Put(c.x, c.y, c.colour, 0, true));
        EXPECT_EQ(rules.GetLastError(), c.error) << c.x << "," << c.y;
        // IsPutable does not object to the colour, so the last case passes here although Put
        // refuses it.
        EXPECT_EQ(rules.IsPutable(c.x, c.y, c.colour), c.error == RULE_BAD_COLOUR);
    }
    EXPECT_FALSE(rules.undo());
    EXPECT_EQ(rules.GetLastError(), RULE_NOTHING_TO_UNDO);
    EXPECT_EQ(stonesOf(rules), position);
    EXPECT_EQ(rules.GetGameTurn(), STONE_BLACK);
    EXPECT_EQ(textOf(rules), "");

    EXPECT_TRUE(rules.put(1, 1, STONE_BLACK, true)) << "force replaces a stone";
    // A stone that is replaced does not count as a prisoner.
    EXPECT_EQ(rules.GetCaptured(STONE_BLACK), 0);
}

TEST(Rules, AKoIsClosedToBothSidesForOneTurn) {
    CKWBdRule rules;
    setUp(rules, kKo);
    ASSERT_TRUE(rules.put(2, 1));
    EXPECT_EQ(stonesOf(rules), (Rows{".XO..", "X.XO.", ".XO..", ".....", "....."}));
    for (const int colour : {STONE_WHITE, STONE_BLACK}) {
        EXPECT_FALSE(rules.IsPutable(1, 1, colour));
        EXPECT_FALSE(rules.put(1, 1, colour));
        EXPECT_EQ(rules.GetLastError(), RULE_KO);
    }
    rules.pass();
    EXPECT_EQ(rules.GetKo(), kNoKoPoint);
    rules.undo();
    EXPECT_FALSE(rules.put(1, 1)) << "taking the pass back closes it again";

    // After one move by each side elsewhere, white may retake.
    ASSERT_TRUE(rules.put(4, 4) && rules.put(4, 3) && rules.put(1, 1));
    EXPECT_EQ(stonesOf(rules), (Rows{".XO..", "XO.O.", ".XO..", "....X", "....O"}));
}

TEST(Rules, ASnapBackIsNoKo) {
    CBdRule rules;
    setUp(rules, {"O.XO.", "XXXO.", "OOO..", ".....", "....."});
    // Black captures a single stone, but the capturing stone joins four others whose one liberty
    // is (0, 0). White retakes five stones and not one, so the ko rule must not forbid it.
    ASSERT_TRUE(rules.put(1, 0) && rules.put(0, 0));
    EXPECT_EQ(stonesOf(rules), (Rows{"O..O.", "...O.", "OOO..", ".....", "....."}));
}

TEST(Rules, TakingBackRestoresNumbersTurnAndLastMove) {
    CBdRule rules;
    rules.put(0, 0);
    rules.pass();
    rules.put(1, 0, STONE_WHITE); // out of turn
    // Captures the stone at (0, 0), which has no move number until the undo.
    rules.put(0, 1, STONE_WHITE);
    EXPECT_EQ(rules.GetBoard().GetMoveNum(1, 0), 3) << "passes count";
    EXPECT_EQ(rules.GetBoard().GetMoveNum(0, 0), kNoMoveNumber);

    rules.undo();
    EXPECT_EQ(rules.GetBoard().GetMoveNum(0, 0), 1);
    EXPECT_EQ(rules.GetGameTurn(), STONE_BLACK) << "as before that move, not switched";
    rules.undo();
    EXPECT_EQ(rules.GetLastMove(), (tagPOINTTTYPE{0, 0})) << "a pass is not the last move";
    rules.undo();
    EXPECT_EQ(rules.GetGameTurn(), STONE_WHITE);
    rules.undo();
    EXPECT_EQ(rules.GetLastMove(), kNoBoardPoint);
    EXPECT_TRUE(rules.GetKibo().empty());
}

/// The picture without the rows and columns that have no star point.
std::string starPointsOf(const CBdRule& rules) {
    const int lines = rules.GetBoardSize();
    // Star points lie on the third line of boards below 13 lines and on the fourth from 13 on.
    const int edge = lines < 13 ? 2 : 3;
    const Rows rows = stonesOf(rules);
    std::string stars;
    for (const int y : {edge, lines / 2, lines - 1 - edge})
        stars += {rows[y][edge], rows[y][lines / 2], rows[y][lines - 1 - edge], '/'};
    return stars;
}

TEST(Rules, HandicapsOnAllSizes) {
    // Indexed by the number of stones placed. From five on, odd numbers use the centre and even
    // ones leave it free.
    const std::string pictures[] = {".../.../.../", "..X/.../.../", "..X/.../X../", "X.X/.../X../", "X.X/.../X.X/",
                                    "X.X/.X./X.X/", "X.X/X.X/X.X/", "X.X/XXX/X.X/", "XXX/X.X/XXX/", "XXX/XXX/XXX/"};
    CBdRule rules;
    for (int lines = kMinBoardLines; lines <= 21; ++lines)
        for (int asked = -1; asked <= 10; ++asked) {
            SCOPED_TRACE(testing::Message() << lines << " lines, handicap " << asked);
            const int most = lines >= 19 ? 9 : lines == 9 || lines == 11 || lines == 13 ? 5 : 0;
            const int placed = std::clamp(asked, 0, most);
            rules.Init(lines, 0.5f, asked);
            int stones = 0;
            for (const std::string& row : stonesOf(rules))
                stones += static_cast<int>(std::ranges::count(row, 'X'));
            EXPECT_EQ(stones, placed);
            EXPECT_EQ(rules.GetBoard().GetHandy(), placed);
            EXPECT_EQ(rules.GetGameTurn(), placed > 0 ? STONE_WHITE : STONE_BLACK);
            if (most > 0) {
                EXPECT_EQ(starPointsOf(rules), pictures[placed]);
            }
        }
}

/// Plays by flooding, as the rule book does. False for suicide.
bool playPlainly(Board& board, int x, int y, int colour) {
    // Captures have to come before the last liberty count, or a stone that captures from inside an
    // eye would look like suicide. Liberties are counted afresh for each neighbour, so a string
    // touched twice is gone at the second look. The board is changed even when the answer is
    // false, so the caller passes a copy.
    board.SetStone(x, y, colour, 0);
    for (const auto next : neighboursOf(x, y))
        if (board.GetStone(next.x, next.y) == opponentOf(colour) && board.LibertyCnt(next.x, next.y) == 0) {
            Spoint string;
            board.String(next.x, next.y, string);
            board.RemoveStone(string);
        }
    return board.LibertyCnt(x, y) > 0;
}

TEST(Rules, TheFastBoardAgreesWithPlainFlooding) {
    // The fixed seed gives the same moves in each run.
    std::mt19937 random(7);
    for (const int lines : {2, 5, 9, 19}) {
        CBdRule rules;
        rules.Init(lines, 0, 0);
        // Positions from before each accepted move, latest last. The last one is what undo must
        // restore, and also what the ko rule forbids a move to recreate.
        std::vector<ByteGrid> earlier;
        for (int attempt = 0; attempt < 4000; ++attempt) {
            if (random() % 40 == 0 && rules.undo()) {
                ASSERT_EQ(rules.GetBoard().GetStones(), earlier.back());
                earlier.pop_back();
            }
            const int x = static_cast<int>(random() % lines);
            const int y = static_cast<int>(random() % lines);
            if (rules.GetBoard().GetStone(x, y) != STONE_EMPTY)
                continue;
            const ByteGrid before = rules.GetBoard().GetStones();
            Board plain = rules.GetBoard();
            const bool isLegal = playPlainly(plain, x, y, rules.GetGameTurn()) &&
                                 (earlier.empty() || plain.GetStones() != earlier.back());
            ASSERT_EQ(rules.put(x, y), isLegal) << testing::PrintToString(stonesOf(rules)) << x << "," << y;
            // A refused move must leave the board as it was.
            ASSERT_EQ(rules.GetBoard().GetStones(), isLegal ? plain.GetStones() : before);
            if (isLegal)
                earlier.push_back(before);
        }
        // Makes sure that the random moves led to captures at all.
        EXPECT_GT(rules.GetCaptured(STONE_WHITE), 0);
    }
}

} // namespace
