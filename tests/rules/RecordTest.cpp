/*
 * Checks that the board, the tree of nodes and the record's text stay in step. load() parses a
 * record and replays it to a chosen node, play() adds a move, and textOf() shows what would be
 * written. The tests step, jump, branch, take back and edit notes, then compare stones, marks and
 * text. Put and the note calls work on the current node, so the node given to load() decides where
 * a change lands.
 */
#include "rules/HiddenMoves.h"
#include "tests/rules/BoardText.h"

#include <gtest/gtest.h>

namespace {

constexpr int kNoTime = CKWBdRule::kNoTime;

class Record : public testing::Test {
protected:
    void load(const std::string& text, int node = CKWBdRule::kToEnd) {
        // The text up to its first semicolon fills the first node, so a text that starts with one
        // leaves that node empty. A failed ASSERT_TRUE leaves just this function, and the calling
        // test runs on.
        ASSERT_TRUE(board.SetSgf("(;" + text + ")"));
        board.Play(node);
    }

    void play(int x, int y) { ASSERT_TRUE(board.Put(x, y, STONE_TO_MOVE, kNoTime, true)); }

    /// A label shows its first byte.
    Rows marks() const {
        return drawn(board.GetBoardSize(), [&](int x, int y) {
            const tagMARK_INFO& mark = notes.GetMark()[x][y];
            return mark.type == MARK_LABEL ? mark.text[0] : ".o^#+"[mark.type];
        });
    }

    // Has to stay above notes, which is bound to it, since members are initialised in the order
    // they are declared.
    CKWBdRule board;
    NodeNotes& notes = board.GetNotes();
};

TEST_F(Record, FollowsPlayAndTakeBack) {
    board.Put(3, 3, STONE_TO_MOVE, 290, true);
    // A time of 0 is a real time and is written as WL[0]; kNoTime leaves the property out.
    board.Pass(STONE_TO_MOVE, 0, true);
    play(4, 4);
    EXPECT_EQ(textOf(board), ";B[dd]BL[290];W[tt]WL[0];B[ee]");
    EXPECT_EQ(board.GetHistory().front().timeLeft, 290);
    EXPECT_EQ(board.GetCurrNode(), 2) << "a pass leaves the node number";

    EXPECT_FALSE(board.Undo(STONE_BLACK, true)) << "white is to move";
    EXPECT_TRUE(board.Undo(STONE_WHITE, true) && board.Undo(STONE_TO_MOVE, true));
    play(5, 5);
    // Without recording, the stone is still played and counted as move 3, but the text ends at
    // W[ff].
    board.Put(6, 6, STONE_TO_MOVE, kNoTime, false);
    EXPECT_EQ(textOf(board), ";B[dd]BL[290];W[ff]");
    EXPECT_EQ(board.GetCurrMove(), 3);
}

TEST_F(Record, TakingBackCutsThatMoveAndNoOther) {
    load("SZ[9];C[before];B[aa];W[bb]C[goes]");
    board.Put(5, 5, STONE_TO_MOVE, kNoTime, false);
    // The move taken back was never recorded, so no node may be cut. The next Undo removes W[bb]
    // together with its comment.
    board.Undo(STONE_TO_MOVE, true);
    EXPECT_EQ(textOf(board), "SZ[9];C[before];B[aa];W[bb]C[goes]");
    board.Undo(STONE_TO_MOVE, true);
    EXPECT_EQ(textOf(board), "SZ[9];C[before];B[aa]");
}

TEST_F(Record, ALiveGameGrowsWhileAnEarlierMoveIsShown) {
    load("SZ[3];B[aa];W[bb]", 1);
    EXPECT_TRUE(board.PutLast(2, 2, STONE_BLACK, 30));
    EXPECT_FALSE(board.PutLast(3, 0, STONE_WHITE, 30) || board.PutLast(1, 0, STONE_TO_MOVE, 30));
    EXPECT_EQ(stonesOf(board), (Rows{"X..", "...", "..."}));
    EXPECT_EQ(textOf(board), "SZ[3];B[aa];W[bb];B[cc]BL[30]");
    EXPECT_TRUE(board.Next() && !board.IsLastMove() && board.Next() && board.IsLastMove());
}

TEST_F(Record, StepsAgreeWithReplayWhateverTheNodesHold) {
    // A move in the first node, a comment alone, a refused move, a pass out of turn, a capture, an empty last node.
    load("SZ[3]B[ba];C[only];W[aa];B[aa];W[];B[ab];", 0);
    // One picture for each node from 0 to 6. B[aa] in node 3 falls on a stone and changes nothing;
    // B[ab] in node 5 captures that stone.
    const std::vector<Rows> shown{{".X.", "...", "..."}, {".X.", "...", "..."}, {"OX.", "...", "..."},
                                  {"OX.", "...", "..."}, {"OX.", "...", "..."}, {".X.", "X..", "..."},
                                  {".X.", "X..", "..."}};
    const int last = static_cast<int>(shown.size()) - 1;
    for (int node = 0; node <= last; ++node) {
        EXPECT_EQ(board.GetCurrNode(), node);
        EXPECT_EQ(stonesOf(board), shown[node]);
        EXPECT_EQ(board.Next(), node < last);
    }
    EXPECT_EQ(board.GetCurrMove(), 3);
    // The five moves in the text are counted, the refused one and the pass included.
    EXPECT_EQ(board.GetTotalMove(), 5);
    EXPECT_EQ(board.GetLastCaptureCount(), 1);
    // A step back may undo no more than its node did: leaving node 5 returns the white stone, but
    // leaving node 3 must not take back W[aa].
    for (int node = last; node >= 0; --node) {
        EXPECT_EQ(board.GetCurrNode(), node);
        EXPECT_EQ(stonesOf(board), shown[node]);
        EXPECT_EQ(board.Prev(), node > 0);
    }
    // A node beyond the end stops at the last one, and the node reached is returned.
    EXPECT_EQ(board.Play(99), last);
}

TEST_F(Record, TermsComeFromTheRecordOrTheDefaults) {
    load("");
    EXPECT_EQ(std::tuple(board.GetBoardSize(), board.GetDum(), board.GetGameTurn()), std::tuple(19, 6.5f, 1));
    load("SZ[13]KM[-1]PL[W]");
    EXPECT_EQ(std::tuple(board.GetBoardSize(), board.GetDum(), board.GetGameTurn()), std::tuple(13, 0.0f, 2));

    // HA alone puts the stones on star points, while AB in the record takes their place.
    load("SZ[9]HA[2]");
    EXPECT_EQ(stonesOf(board)[2], "......X..");
    load("SZ[9]HA[2]AB[ac][bc]");
    EXPECT_EQ(stonesOf(board)[2], "XX.......") << "a freely placed handicap";
    EXPECT_EQ(board.GetBoard().GetHandy(), 2);
    EXPECT_EQ(board.GetGameTurn(), STONE_WHITE);

    // Black moves twice before white, so nothing is placed beforehand; a handicap stone at (6, 2)
    // would have blocked W[gc].
    load("SZ[9]HA[2];B[cc];B[gg];W[gc]");
    EXPECT_EQ(stonesOf(board)[2], "..X...O..") << "a handicap that is in the moves";
    EXPECT_EQ(stonesOf(board)[6], "......X..");
}

TEST_F(Record, Variations) {
    load("SZ[3];B[aa](;W[ba](;B[ca])(;B[cb]))(;W[bb]C[second];B[cc])", 1);
    int x = -1;
    int y = -1;
    EXPECT_EQ(board.GetNextTurn(x, y), STONE_WHITE);
    EXPECT_EQ(std::pair(x, y), std::pair(1, 0));
    EXPECT_FALSE(board.GoinSibling(2, 2));
    // The index counts from zero, so 1 is the second variation, which GetCurrMap numbers as 2.
    ASSERT_TRUE(board.GoinSibling(1, 1) && board.Next());
    EXPECT_STREQ(notes.GetComment(), "second");
    EXPECT_EQ(board.GetCurrMap(), (NodeAddress{2, 2}));

    const Rows ends[] = {{"XOX", "...", "..."}, {"XO.", "..X", "..."}, {"X..", ".O.", "..X"}};
    // Branches are numbered from 1 across the whole depth, in the order of the text. Going 2, 3, 1
    // crosses the fork after B[aa] in both directions.
    for (const int branch : {2, 3, 1}) {
        ASSERT_TRUE(board.SetMapActive(3, branch));
        EXPECT_EQ(stonesOf(board), ends[branch - 1]);
        EXPECT_EQ(board.GetCurrMap(), (NodeAddress{3, branch}));
    }
    EXPECT_FALSE(board.SetMapActive(3, 4) || board.SetMapActive(4, 1) || board.SetMapActive(-1, 1));
    EXPECT_TRUE(board.SetMapActive(0, 0));
    EXPECT_EQ(board.GetCurrMove(), 0);

    load(";B[aa];W[bb]", 1);
    play(2, 2);
    EXPECT_EQ(textOf(board), ";B[aa](;W[cc])(;W[bb])") << "a new line becomes the main line";
}

TEST_F(Record, TheCornerInUse) {
    // Columns and rows are judged apart, and marks and labels count like stones. Column 11 and row
    // 12 are still low, but column 12 in AB[da][ma] is not, so no part is left. A span from 7 to
    // 18 is high; rows 6 and 13 together fit neither side. A board of 13 lines gets no part.
    const std::pair<const char*, ViewPart> cases[] = {{"AB[aa];B[lm]", {VIEW_LOW, VIEW_LOW}},
                                                      {"AW[ha]TR[sm];B[]", {VIEW_HIGH, VIEW_LOW}},
                                                      {"LB[ah:a][as:b]", {VIEW_LOW, VIEW_HIGH}},
                                                      {"AB[da][ma]", {}},
                                                      {"AB[ag][an]", {}},
                                                      {"SZ[13]AB[aa]", {}}};
    for (const auto& [text, part] : cases) {
        load(text);
        EXPECT_EQ(board.GetViewPart(), part) << text;
    }
}

TEST_F(Record, MarksBelongToTheirNode) {
    load("SZ[3]CR[aa]TR[ba][zz];B[bb]SQ[aa]MA[ba]LB[ca:Q];W[cc]", 0);
    EXPECT_EQ(marks(), (Rows{"o^.", "...", "..."}));
    notes.SetTempLetter(0, 2, "t");
    EXPECT_TRUE(notes.IsLetter(0, 2));
    board.Next();
    EXPECT_EQ(marks(), (Rows{"#+Q", "...", "..."}));

    notes.SetMark(0, 1, MARK_TRIANGLE);
    notes.SetLetter(1, 1, "z");
    EXPECT_TRUE(notes.DelMark(0, 0, MARK_SQUARE) && notes.DelLetter(2, 0));
    EXPECT_FALSE(notes.DelMark(0, 0, MARK_CIRCLE)) << "that one is the first node's";
    EXPECT_FALSE(notes.SetMark(19, 0, MARK_CROSS) || notes.SetLetter(-1, 0, "a") || notes.SetLetter(0, 0, nullptr));
    EXPECT_EQ(marks(), (Rows{".+.", "^z.", "..."}));
    // SQ goes with its last point, the [zz] off the board is kept as it was read, and the
    // temporary letter was never written.
    EXPECT_EQ(textOf(board), "SZ[3]CR[aa]TR[ba][zz];B[bb]MA[ba]TR[ab]LB[bb:z];W[cc]");
}

TEST_F(Record, AutomaticLabelsCloseTheirGaps) {
    const std::pair<int, const char*> cases[] = {{LABEL_LATIN, "LB[aa:A][ca:B][da:C][ea:D]"},
                                                 {LABEL_KOREAN, "LB[aa:가][ca:나][da:다][ea:라]"},
                                                 {77, "LB[aa:1][ca:2][da:3][ea:4]"}};
    for (const auto& [mode, labels] : cases) {
        board.Clear();
        notes.SetAutoLetterMode(mode);
        for (int x = 0; x < 4; ++x)
            notes.SetLetter(x, 0, nullptr);
        const std::string second = notes.GetMark()[1][0].text;
        // The labels behind the gap move up, so (2, 0) gets what (1, 0) had and the next new label
        // is the fourth.
        EXPECT_TRUE(notes.DelLetter(1, 0));
        notes.SetLetter(4, 0, nullptr);
        EXPECT_EQ(textOf(board), labels);
        EXPECT_EQ(notes.GetMark()[2][0].text, second);
    }

    // The Korean series has 14 letters. The fifteenth call still returns true but sets no label,
    // and the numbers left in row 0 use up none of the series.
    notes.SetAutoLetterMode(LABEL_KOREAN);
    for (int x = 0; x < 15; ++x)
        EXPECT_TRUE(notes.SetLetter(x, 1, nullptr));
    EXPECT_STREQ(notes.GetMark()[13][1].text, "하");
    EXPECT_FALSE(notes.IsLetter(14, 1));
}

TEST_F(Record, SetupStonesCommentsAndNames) {
    load("SZ[3]GC[about]AB[aa];W[bb]", 0);
    EXPECT_TRUE(notes.SetStone(2, 2, STONE_WHITE) && notes.SetStone(1, 0, STONE_BLACK) && notes.DelStone(0, 0));
    // Column 3 is off the board, (0, 0) is empty by now, and there is no comment to clear.
    EXPECT_FALSE(notes.SetStone(3, 0, STONE_BLACK) || notes.DelStone(0, 0) || notes.SetComment(""));
    notes.SetComment("first");
    notes.SetComment("four");
    notes.SetNodename("start");
    EXPECT_EQ(stonesOf(board), (Rows{".X.", "...", "..O"}));
    EXPECT_EQ(textOf(board), "SZ[3]GC[about]AW[cc]AB[ba]C[four]N[start];W[bb]");

    EXPECT_STREQ(notes.GetComment(), "four");
    EXPECT_STREQ(notes.GetNodeName(), "start");
    board.Next();
    EXPECT_EQ(notes.GetComment(), nullptr);
    EXPECT_STREQ(board.GetRecord().FindGameComment(), "about");
}

TEST_F(Record, AKoFightIsListedUnderItsPoints) {
    // White takes at (1, 1) and black at (2, 1) in turn, and the passes between them lift the ko.
    load("SZ[4]AB[ba][ab][bc][dd]AW[ca][db][cc]AE[dd];W[bb];B[cb];W[];B[];W[bb];B[];W[];B[cb];W[];B[];W[bb];B[ad]");
    ByteGrid stones;
    BoardGrid<int> numbers{};
    BoardGrid<tagMINSTONE_INFO> hidden{};
    BoardGrid<int> hiddenNumbers{};
    // The limit of 5 counts stones and not passes, so B[ad], the sixth stone, is left out.
    GetHiddenMove(board, stones, numbers, hidden, hiddenNumbers, 5);

    EXPECT_EQ(drawn(4, [&](int x, int y) { return numbers[x][y] ? '0' + numbers[x][y] : ".XO"[stones[x][y]]; }),
              (Rows{".XO.", "X12O", ".XO.", "...."}));
    // Each column lists the moves at one point from top to bottom: 1, 3, 5 at (1, 1) and 2, 4 at
    // (2, 1).
    EXPECT_EQ(drawn(4, [&](int column, int row) { return '0' + hiddenNumbers[row][column]; }),
              (Rows{"1200", "3400", "5000", "0000"}));
    EXPECT_EQ(std::tuple(hidden[1][1].x, hidden[1][1].y, hidden[1][1].colour), std::tuple(2, 1, STONE_BLACK));
}

} // namespace
