/*
 * Drives the shared manager, which keeps boards under ids and hands calls on to the one named. The
 * tests check that boards stay apart, that an id without a board gets a fixed answer, and that
 * texts, notes, counting and variations come through plain ids, out parameters and raw buffers. An
 * id has to be opened first; StartGame, Init, SgfInit or SetSgf then gives its board a game.
 */
#include "Z4String.h"
#include "rules/KWBDRuleExMgr.h"
#include "tests/rules/BoardText.h"

#include <gtest/gtest.h>

namespace {

constexpr int kRoom = 7;

class Manager : public testing::Test {
protected:
    // The manager is shared by the whole process, so a board left under kRoom would otherwise
    // still be there for the next test.
    ~Manager() override { KWBDRuleExMgr::purgeSharedClass(); }

    KWBDRuleExMgr& boards = *KWBDRuleExMgr::sharedClass();
};

TEST_F(Manager, AnIdWithoutABoardIsHarmless) {
    // GetNextTurn and CountHouse must leave both at 5 when there is no board. GetLastMove, further
    // down, does write and sets them to -1.
    int x = 5;
    int y = 5;
    for (const int answer : {boards.GetBoardSize(kRoom), boards.GetHandy(kRoom), boards.GetGameTurn(kRoom),
                             boards.GetCaptured(kRoom, 1), boards.GetMoveNum(kRoom, 0, 0),
                             boards.GetGameCount(kRoom), boards.GetCurrNode(kRoom), boards.GetTotalMove(kRoom),
                             boards.GetNextTurn(kRoom, x, y), boards.GetTimeLeft(kRoom, 1),
                             boards.RemoveDStone(kRoom, 0, 0), boards.Who(kRoom, 0, 0), boards.Safety(kRoom, 0, 0),
                             boards.GetHouse(kRoom, 1), boards.GetDead(kRoom, 1), boards.SetBig(kRoom, 1, 0, 0)})
        EXPECT_EQ(answer, -1);
    boards.Clear(kRoom);
    boards.Close(kRoom);
    // Each call has to return false, or the || would skip those behind it.
    EXPECT_FALSE(boards.Put(kRoom, 0, 0, 1, 0, true) || boards.Pass(kRoom, 1, 0, true) ||
                 boards.SetSgf(kRoom, "(;B[])") || boards.CountHouse(kRoom, x, y) || boards.GetComment(kRoom) ||
                 boards.IsLastMove(kRoom) || boards.IsValid(kRoom));
    EXPECT_EQ(boards.GetBDData(kRoom) + boards.GetTurnData(kRoom), "");
    EXPECT_EQ(std::pair(x, y), std::pair(5, 5));
    EXPECT_EQ(boards.GetStone(kRoom, 0, 0), STONE_EMPTY);
    EXPECT_EQ(boards.GetLastError(kRoom), RULE_NO_RECORD);

    boards.GetLastMove(kRoom, x, y);
    EXPECT_EQ(std::pair(x, y), std::pair(-1, -1));
    std::string stones = "old";
    boards.GetCalcDataString(kRoom, stones);
    EXPECT_EQ(stones, "");
}

TEST_F(Manager, TryingOutLeavesTheRoomsBoardAlone) {
    boards.Open(kRoom);
    boards.StartGame(kRoom, {.lines = 9, .komi = 6.5f});
    EXPECT_TRUE(boards.Put(kRoom, 2, 3, STONE_TO_MOVE, -1, true) && boards.Pass(kRoom, STONE_TO_MOVE, -1, false));

    boards.Open(RULEBOARD_NOABOGI);
    // The tryout board takes over the room's position as data, so the move made on it does not
    // reach the room's record.
    ASSERT_TRUE(boards.SetBDData(RULEBOARD_NOABOGI, boards.GetBDData(kRoom)));
    boards.Put(RULEBOARD_NOABOGI, 0, 8, STONE_TO_MOVE, -1, true);

    std::string stones;
    boards.GetCalcDataString(RULEBOARD_NOABOGI, stones);
    // Three bytes for each stone: colour, column + 1 and row + 1. The stone at (0, 8) is 1, 1, 9
    // and the one at (2, 3) is 1, 3, 4. Counting from one keeps zero bytes out of the coordinates.
    EXPECT_EQ(stones, "\1\1\x09\1\3\4");
    Z4String text;
    boards.GetSgf(kRoom, text);
    EXPECT_TRUE(text.ends_with(";B[cd];W[tt])")) << "a pass is always recorded: " << text;
    // Off the board the answer is -1, whereas an id without a board gives STONE_EMPTY.
    EXPECT_EQ(boards.GetStone(kRoom, 9, 0), -1);
    EXPECT_FALSE(boards.Play(kRoom, 0));
    // From the first node, -1 leads to node 2, the pass at the end of the record.
    EXPECT_TRUE(KWBDRuleExMgr::MoveN(kRoom, -1));
    EXPECT_EQ(boards.GetCurrNode(kRoom), 2);

    BoardGrid<int> string;
    // GetString writes 1 for the stones of the string and leaves other entries alone, so the
    // caller has to fill the grid first.
    fillGrid(string, 9);
    boards.GetString(kRoom, 2, 3, string);
    EXPECT_EQ(std::pair(string[2][3], string[2][4]), std::pair(1, 9));
}

TEST_F(Manager, ATextThatDoesNotFitIsNotCopied) {
    boards.Open(kRoom);
    boards.SetSgf(kRoom, "(;GC[about]C[four]N[start])");
    char text[8]{};
    // The size has to cover the closing zero: "four" needs 5 and gets 4, while "start" below fits
    // into exactly 6. A refused call leaves the buffer as it was.
    EXPECT_FALSE(boards.GetComment(kRoom, text, 4) || boards.GetComment(kRoom + 1, text, 8));
    EXPECT_STREQ(text, "");
    EXPECT_TRUE(boards.GetNodeName(kRoom, text, 6));
    EXPECT_STREQ(text, "start");
    EXPECT_TRUE(boards.GetGameComment(kRoom, text, 6));
    EXPECT_STREQ(text, "about");
}

TEST_F(Manager, ARecordIsEditedNodeByNode) {
    boards.Open(kRoom);
    boards.SgfInit(kRoom, {.kind = DAEGUK_BETTING,
                           .lines = 9,
                           .time = {.mainTime = 600, .overtimeSecond = 30, .overtimeFirst = 3},
                           .date = 1});
    tagTIME_INFO time;
    EXPECT_EQ(boards.GetTimeInfo(kRoom, time), 2);
    EXPECT_EQ(std::tuple(time.mainTime, time.overtimeFirst, time.overtimeSecond), std::tuple(600, 3, 30));
    EXPECT_EQ(boards.GetDaegukKind(kRoom), DAEGUK_BETTING);
    EXPECT_TRUE(boards.IsSetOK(kRoom));

    // The edits below go into this new node, so the first one keeps just the facts of the game.
    EXPECT_TRUE(boards.AddEmptyNode(kRoom));
    EXPECT_TRUE(boards.SetComment(kRoom, "calm"));
    EXPECT_TRUE(boards.SetNodename(kRoom, "start"));
    // The mark's value is used as its column too: the circle, 1, lands on (1, 0), and the others
    // appear in the text at c, d and e.
    for (const MarkMode mark : {MARK_CIRCLE, MARK_TRIANGLE, MARK_SQUARE, MARK_CROSS})
        boards.SetMark(kRoom, mark, 0, mark);
    EXPECT_TRUE(boards.DelMark(kRoom, 1, 0, MARK_CIRCLE));
    EXPECT_TRUE(boards.SetAutoLetterMode(kRoom, LABEL_LATIN));
    EXPECT_TRUE(boards.SetLetter(kRoom, 0, 1, nullptr) && boards.SetLetter(kRoom, 1, 1, nullptr));
    EXPECT_TRUE(boards.DelLetter(kRoom, 0, 1)) << "the second is the first now";
    EXPECT_TRUE(boards.SetTempLetter(kRoom, 2, 1, "unrecorded"));
    EXPECT_TRUE(boards.IsLetter(kRoom, 2, 1));
    EXPECT_TRUE(boards.DelAllTempLetter(kRoom));
    EXPECT_FALSE(boards.IsLetter(kRoom, 2, 1));
    EXPECT_TRUE(boards.SetStone(kRoom, 0, 2, STONE_BLACK) && boards.SetStone(kRoom, 1, 2, STONE_WHITE));
    EXPECT_TRUE(boards.DelStone(kRoom, 0, 2));

    std::string text;
    boards.GetSgf(kRoom, text);
    EXPECT_TRUE(text.ends_with("HA[0];C[calm]N[start]TR[ca]SQ[da]MA[ea]LB[bb:A]AW[bc])")) << text;
}

TEST_F(Manager, APositionIsSetUpPlayedAndCounted) {
    const auto scores = [this] {
        std::pair<int, int> halfPoints; // black's first
        boards.CountHouse(kRoom, halfPoints.second, halfPoints.first);
        return halfPoints;
    };
    boards.Open(kRoom);
    EXPECT_TRUE(boards.Init(kRoom, 5, 0.5f, 0));
    boards.SetBoard(kRoom, stonesIn({".XO.X", "OXO..", "XXO..", ".XO..", ".XO.."}));
    // Takes the last liberty of the white stone at (0, 1). White cannot play back there, since its
    // three neighbours are black and have liberties elsewhere.
    boards.Put(kRoom, 0, 0, STONE_BLACK, -1, false);
    EXPECT_TRUE(boards.ModifiedPosition(kRoom)->xfind({0, 1})) << "captured";
    EXPECT_TRUE(boards.IsPutable(kRoom, 0, 1, STONE_BLACK));
    EXPECT_FALSE(boards.IsPutable(kRoom, 0, 1, STONE_WHITE));
    BoardGrid<int> numbers{};
    boards.GetMoveNum(kRoom, numbers);
    EXPECT_EQ(std::pair(numbers[0][0], numbers[0][1]), std::pair(1, kNoMoveNumber));

    EXPECT_EQ(scores(), std::pair(2, 1)) << "the prisoner and the komi";
    EXPECT_TRUE(boards.PointDeadStone(kRoom, 4, 0));
    // White's two columns are 10 points, the dead stone's own included. With 1 prisoner and 0.5
    // komi that is 11.5, or 23 halves. Black's 3 points come in with SetSafety below: with the
    // prisoner they make 4, or 8 halves.
    EXPECT_EQ(scores(), std::pair(2, 23)) << "and white's side";
    Spoint dead;
    dead.xinsert({4, 0});
    EXPECT_TRUE(boards.SetSafety(kRoom, dead));
    EXPECT_EQ(scores(), std::pair(8, 23)) << "and black's";
    ByteGrid owners{};
    ByteGrid safeties{};
    ByteGrid stored{};
    EXPECT_TRUE(boards.Who(kRoom, owners) && boards.Safety(kRoom, safeties));
    boards.GetDStones(kRoom, stored);
    EXPECT_EQ(drawn(5, [&](int x, int y) { return "-bw"[owners[x][y]]; }), Rows(5, "bbwww"));
    EXPECT_EQ(drawn(5, [&](int x, int y) { return "d."[safeties[x][y]]; }),
              (Rows{"....d", ".....", ".....", ".....", "....."}));
    EXPECT_EQ(stored, safeties);
    EXPECT_EQ(std::pair(boards.Who(kRoom, 4, 0), boards.Safety(kRoom, 4, 0)),
              std::pair(+owners[4][0], +SAFETY_DEAD));

    boards.CountHouseOff(kRoom);
    EXPECT_EQ(scores(), std::pair(2, 1));
    EXPECT_TRUE(boards.SetSafety(kRoom));
    EXPECT_EQ(scores(), std::pair(8, 23)) << "by the list that was kept";
}

TEST_F(Manager, ALineIsChosenAndAnotherAdded) {
    boards.Open(kRoom);
    ASSERT_TRUE(boards.SetSgf(kRoom, "(;SZ[9];B[cc](;W[dd];B[ee])(;W[gc];B[dg]))"));
    EXPECT_TRUE(boards.SetMapActive(kRoom, 3, 2));
    EXPECT_EQ(boards.GetCurrMap(kRoom), (NodeAddress{3, 2}));
    tagPOINTTTYPE min;
    tagPOINTTTYPE max;
    boards.GetMinMaxCoordinates(kRoom, min, max);
    // The chosen line holds B[cc], W[gc] and B[dg], so the maximum joins the column of one stone
    // to the row of another.
    EXPECT_EQ(std::pair(min, max), std::pair(tagPOINTTTYPE{2, 2}, tagPOINTTTYPE{6, 6}));

    // In this mode a new line goes behind its siblings. The first Put merely continues the chosen
    // line at its end; the one after Play(kRoom, 1) opens the third.
    boards.SetSgfInsertMode(kRoom, SGF_INSERT_LAST);
    boards.Put(kRoom, 0, 0, STONE_TO_MOVE, -1, true);
    boards.Play(kRoom, 1);
    boards.Put(kRoom, 1, 1, STONE_TO_MOVE, -1, true);
    std::string text;
    boards.GetSgf(kRoom, text);
    EXPECT_TRUE(text.ends_with("(;W[dd];B[ee])(;W[gc];B[dg];W[aa])(;W[bb]))")) << text;

    ByteGrid stones;
    BoardGrid<int> numbers{};
    BoardGrid<tagMINSTONE_INFO> hidden{};
    BoardGrid<int> hiddenNumbers{};
    EXPECT_TRUE(boards.GetHiddenMove(kRoom, stones, numbers, hidden, hiddenNumbers, 2));
    // The first line is followed, not the chosen one, and the limit of 2 leaves out B[ee], whose
    // number stays 0.
    EXPECT_EQ(std::tuple(numbers[2][2], numbers[3][3], numbers[4][4]), std::tuple(1, 2, 0)) << "the main line";
}

TEST_F(Manager, OpeningAgainAndPurgingStartAfresh) {
    boards.Open(kRoom);
    boards.Put(kRoom, 0, 0, STONE_BLACK, -1, true);
    boards.Open(kRoom);
    EXPECT_EQ(boards.GetTotalMove(kRoom), 0);

    KWBDRuleExMgr::purgeSharedClass();
    // Fetched anew, because the reference in the fixture belongs to the manager before the purge.
    EXPECT_FALSE(KWBDRuleExMgr::sharedClass()->IsValid(kRoom));
}

} // namespace
