/*
 * Turns a finished 7 by 7 position into points and checks each way of marking it. The fixture lays
 * the position out, scores() asks CountHouse for half points and owners() draws who holds each
 * point. A first count gives neither side any area; SetSafety, PointDeadStone, setBig or
 * CalcPowerHouse assigns it, so the tests alternate marking with scoring. Counting must be on for
 * marks to be accepted: CountHouse or CalcPowerHouse switches it on, and a replay switches it off.
 */
#include "tests/rules/BoardText.h"

#include <gtest/gtest.h>

namespace {

/// Each side has a dead stone in its area, and one point between the walls is nobody's.
const Rows kEnding{
    "..XO...", //
    ".OXO...", //
    "..XO.X.", //
    "..X.O..", //
    "..XO...", //
    "..XO...", //
    "..XO...",
};

class Counting : public testing::Test {
protected:
    Counting() { setUp(board, kEnding); }

    /// In points, black first.
    std::pair<double, double> scores() {
        int white = 0;
        int black = 0;
        board.CountHouse(white, black);
        return {black / 2.0, white / 2.0};
    }

    Rows owners() {
        ByteGrid marks;
        EXPECT_TRUE(board.Who(marks));
        // The mark indexes the string: 0 is neutral, 1 black, 2 white and 4 a reopened point. A
        // '!' means that the grid and the single-point call disagree.
        return drawn(board.GetBoardSize(),
                     [&](int x, int y) { return board.Who(x, y) == marks[x][y] ? "-bw ?"[marks[x][y]] : '!'; });
    }

    CKWBdRule board;
};

TEST_F(Counting, StartsNeutralAndCountsDeadStonesTwice) {
    EXPECT_EQ(scores(), std::pair(0.0, 6.5));

    Spoint dead;
    dead.xinsert({1, 1, STONE_WHITE});
    dead.xinsert({5, 2, STONE_BLACK});
    ASSERT_TRUE(board.SetSafety(dead));
    EXPECT_EQ(owners(), (Rows{"bbbwwww", "bbbwwww", "bbbwwww", "bbb-www", "bbbwwww", "bbbwwww", "bbbwwww"}));
    EXPECT_EQ(board.GetHouse(STONE_BLACK), 14);
    EXPECT_EQ(board.GetHouse(STONE_WHITE), 20);
    EXPECT_EQ(board.GetBlackDead(), 1);
    // Black has 14 points, the dead stone's own included, plus 1 for the prisoner: 15. White has
    // 20 + 1 + 6.5 = 27.5.
    EXPECT_EQ(scores(), std::pair(15.0, 27.5));

    Spoint reopened;
    reopened.xinsert({6, 0});
    reopened.xinsert({7, 0}); // off the board
    EXPECT_TRUE(board.SetEmpty(reopened));
    EXPECT_EQ(owners()[0], "bbbwww?");
    ByteGrid safeties;
    EXPECT_TRUE(board.Safety(safeties));
    EXPECT_EQ(drawn(7, [&](int x, int y) { return "d."[safeties[x][y]]; }),
              (Rows{"......d", ".d.....", ".....d.", ".......", ".......", ".......", "......."}));
    EXPECT_EQ(safeties[7][0], SAFETY_ALIVE);
    EXPECT_EQ(scores(), std::pair(15.0, 27.5)) << "nothing is recounted";
}

TEST_F(Counting, OnlyAStringWithoutLibertiesIsDead) {
    setUp(board, {"OOX", "XXX", "..."});
    Spoint string;
    board.StringDead(0, 0, string);
    EXPECT_EQ(string.size(), 2);
    board.StringDead(2, 0, string);
    EXPECT_EQ(string.size(), 0) << "others of its stones have some";
}

TEST_F(Counting, PlayersMarkGroupsAndRegions) {
    scores();
    board.SetSafety(Spoint());
    EXPECT_EQ(scores(), std::pair(0.0, 6.5)) << "a living stone spoils the area around it";

    board.PointDeadStone(1, 1);
    EXPECT_EQ(board.Safety(1, 1), SAFETY_DEAD);
    EXPECT_EQ(scores(), std::pair(15.0, 6.5));
    // The call toggles, so a second one revives the stone and its area is nobody's again.
    board.PointDeadStone(1, 1);
    EXPECT_EQ(scores(), std::pair(0.0, 6.5));

    // The region is handed over as it stands: 13 empty points without the living white stone, and
    // no prisoner.
    EXPECT_EQ(board.setBig(OWNER_BLACK, 0, 0), OWNER_BLACK);
    EXPECT_EQ(scores(), std::pair(13.0, 6.5));
    board.setBig(OWNER_WHITE, 0, 6);
    EXPECT_EQ(scores(), std::pair(0.0, 19.5));
    board.setBig(OWNER_NEUTRAL, 0, 0);
    EXPECT_EQ(scores(), std::pair(0.0, 6.5));
    EXPECT_EQ(board.setBig(OWNER_BLACK, 1, 1), -1);
}

TEST_F(Counting, AnEstimateOwnsFromThirtyOne) {
    setUp(board, {"...", "...", "O.X"});
    ByteGrid map{};
    map[0] = {31, 30, 100};
    map[1] = {-31, -30, SAFETY_FIXED};
    map[2] = {0, 0, -100};

    // The refused call still stores the dead stones, as GetDStones shows below.
    EXPECT_FALSE(board.SetSafety(map)) << "only CalcPowerHouse switches counting on";
    EXPECT_EQ(board.GetLastError(), RULE_NOT_COUNTING);
    ByteGrid dead;
    board.GetDStones(dead);
    EXPECT_EQ(drawn(3, [&](int x, int y) { return "d."[dead[x][y]]; }), (Rows{"...", "...", "d.d"}));

    // A stone on a point owned by the other side is dead: 100 lies on the white stone, -100 on the
    // black one. Each side gets 2 points and 1 prisoner, so white has 3 + 6.5 = 9.5.
    board.CalcPowerHouse(map);
    const Rows expected{"bw-", "---", "b-w"};
    EXPECT_EQ(owners(), expected);
    EXPECT_EQ(scores(), std::pair(3.0, 9.5));
    EXPECT_EQ(board.setBig(OWNER_BLACK, 1, 2), SAFETY_FIXED);

    board.CountHouseOff();
    scores();
    board.SetSafety();
    EXPECT_EQ(owners(), expected) << "from the lists that were kept";

    EXPECT_EQ(board.RemoveDStone(0, 2), 1);
    EXPECT_EQ(board.GetCaptured(STONE_BLACK), 1);
    EXPECT_EQ(scores(), std::pair(3.0, 9.5)) << "lifting a dead stone changes no score";
}

TEST_F(Counting, ReplayingSwitchesItOff) {
    scores();
    board.Play(0);
    EXPECT_EQ(board.Who(0, 0), -1);
    EXPECT_EQ(board.GetHouse(STONE_BLACK), -1);
    EXPECT_FALSE(board.PointDeadStone(1, 1) || board.CountHouseOff());
    EXPECT_EQ(board.GetLastError(), RULE_NOT_COUNTING);
}

} // namespace
