#include "Z4String.h"
#include "rules/KWBDRuleExMgr.h"

#include <gtest/gtest.h>

namespace {

constexpr int kRoom = 7;

class Manager : public testing::Test {
protected:
    ~Manager() override { KWBDRuleExMgr::purgeSharedClass(); }

    KWBDRuleExMgr& boards = *KWBDRuleExMgr::sharedClass();
};

TEST_F(Manager, AnIdWithoutABoardIsHarmless) {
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
    ASSERT_TRUE(boards.SetBDData(RULEBOARD_NOABOGI, boards.GetBDData(kRoom)));
    boards.Put(RULEBOARD_NOABOGI, 0, 8, STONE_TO_MOVE, -1, true);

    std::string stones;
    boards.GetCalcDataString(RULEBOARD_NOABOGI, stones);
    EXPECT_EQ(stones, "\1\1\x09\1\3\4");
    Z4String text;
    boards.GetSgf(kRoom, text);
    EXPECT_TRUE(text.ends_with(";B[cd];W[tt])")) << "a pass is always recorded: " << text;
    EXPECT_EQ(boards.GetStone(kRoom, 9, 0), -1);
    EXPECT_FALSE(boards.Play(kRoom, 0));
    EXPECT_TRUE(KWBDRuleExMgr::MoveN(kRoom, -1));
    EXPECT_EQ(boards.GetCurrNode(kRoom), 2);

    BoardGrid<int> string;
    fillGrid(string, 9);
    boards.GetString(kRoom, 2, 3, string);
    EXPECT_EQ(std::pair(string[2][3], string[2][4]), std::pair(1, 9));
}

TEST_F(Manager, ATextThatDoesNotFitIsNotCopied) {
    boards.Open(kRoom);
    boards.SetSgf(kRoom, "(;GC[about]C[four]N[start])");
    char text[8]{};
    EXPECT_FALSE(boards.GetComment(kRoom, text, 4) || boards.GetComment(kRoom + 1, text, 8));
    EXPECT_STREQ(text, "");
    EXPECT_TRUE(boards.GetNodeName(kRoom, text, 6));
    EXPECT_STREQ(text, "start");
    EXPECT_TRUE(boards.GetGameComment(kRoom, text, 6));
    EXPECT_STREQ(text, "about");
}

TEST_F(Manager, OpeningAgainAndPurgingStartAfresh) {
    boards.Open(kRoom);
    boards.Put(kRoom, 0, 0, STONE_BLACK, -1, true);
    boards.Open(kRoom);
    EXPECT_EQ(boards.GetTotalMove(kRoom), 0);

    KWBDRuleExMgr::purgeSharedClass();
    EXPECT_FALSE(KWBDRuleExMgr::sharedClass()->IsValid(kRoom));
}

} // namespace
