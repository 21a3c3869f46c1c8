/*
 * Checks how the facts about a game pass between short texts, structs and the record: results,
 * ranks, dates, names, komi and time limits. Three tests run tables of cases through the
 * converting functions. The other two use a board: one writes the facts with StartGame,
 * ModifyGameInfo and SetResult and compares the record's text, the other reads a record back
 * through GetGameInfo.
 */
#include "mirel2d/base/Clock.h"
#include "rules/KiboDatetime.h"
#include "rules/Rank.h"
#include "tests/rules/BoardText.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>

namespace {

/// 5 March 2021, 00:00 in Seoul.
constexpr std::int64_t kMidnight = 1'614'870'000;
constexpr int kMinute = 60;
constexpr int kHour = 60 * kMinute;

class GameInfo : public testing::Test {
protected:
    GameInfo() {
        // POSIX signs run backwards, so KST-9 is nine hours ahead of UTC. The clock below stands
        // at 01:00 in Seoul, which is still 4 March in UTC, so a date made in the wrong zone would
        // show.
        setenv("TZ", "KST-9", 1);
        tzset();
        mirel2d::Clock::set(kMidnight + kHour);
    }

    CKWBdRule board;
};

TEST_F(GameInfo, ResultsAreReadLaxlyAndWrittenPlainly) {
    // No case yields 99 by itself, so a field that still holds it was left untouched by the
    // parser.
    constexpr unsigned kept = 99;
    const struct {
        const char* text;
        RecordResult result;
        const char* written;
    } cases[] = {
        {"B+Resign", {1, RESULT_RESIGNATION, kept}, "B+R"},
        {"w+12.5", {2, RESULT_SCORE, 125}, "W+12.5"},
        {"W+t", {2, RESULT_TIME, kept}, "W+T"},
        {"B+F", {1, RESULT_FORFEIT, kept}, "B+F"},
        {"W+N", {2, RESULT_ENDING_N, kept}, "W+N"},
        {"I", {kept, RESULT_ENDING_I, kept}, "I"},
        {"Draw", {kept, RESULT_DRAW, kept}, "0"},
        {"Void", {kept, RESULT_DRAW, kept}, "0"},
        {"W+", {2, RESULT_SCORE, 0}, "W+0.0"},
        {"B+-3", {1, RESULT_SCORE, 0}, "B+0.0"},
        {"Jigo", {0, RESULT_SCORE, 0}, "B+0.0"},
        {"?", {kept, RESULT_UNDECIDED, kept}, "?"},
        {"", {kept, RESULT_UNDECIDED, kept}, "?"},
        {nullptr, {kept, RESULT_UNDECIDED, kept}, "?"},
    };
    for (const auto& c : cases) {
        RecordResult read{kept, kept, kept};
        GetResultFromStr(c.text, read.winner, read.reason, read.score);
        EXPECT_EQ(read, c.result) << c.written;
        // Scores are in tenths, so 125 is written as 12.5. Writing does not always reverse the
        // reading: Jigo is read as winner 0 with score 0 and comes out as B+0.0.
        EXPECT_EQ(GetStrFromResult(read), c.written);
    }
}

TEST_F(GameInfo, Ranks) {
    char text[8];
    // Kyu ranks are 2 * (21 - n), so 20k is 2 and 1k is 40. Dan ranks are 40 + 2 * n, a star adds
    // 1, and a 9p is 100 + 9.
    for (const auto& [name, rank] :
         {std::pair{"20k", 2}, {"1k", 40}, {"1k*", 41}, {"1d", 42}, {"3d*", 47}, {"9d", 58}, {"9p", 109}}) {
        EXPECT_EQ(StrtoIRank(name), rank);
        ASSERT_TRUE(ItoStrRank(rank, text, sizeof text));
        EXPECT_STREQ(text, name);
    }
    // 34d* gives 40 + 68 + 1 = 109, the same number as 9p, and 9 dan gives 24, as 9k would. A d
    // without a number gives 0.
    for (const auto& [name, rank] :
         {std::pair{"9P*", 109}, {"34d*", 109}, {"9 dan", 24}, {"k5", 42}, {"d", 0}, {"d*", 0}})
        EXPECT_EQ(StrtoIRank(name), rank) << name;
    EXPECT_FALSE(ItoStrRank(0, text, sizeof text));
}

TEST_F(GameInfo, Dates) {
    // A PM mark adds twelve hours, so half past noon is PM 00:30, while PM 12:30 lands on 00:30 of
    // the same day. A time too far behind the date is ignored, and a text without a full date
    // gives kNoKiboDatetime.
    const std::pair<std::u16string, std::int64_t> cases[] = {
        {u"2021/03/05(13:30)", kMidnight + 13 * kHour + 30 * kMinute},
        {u"2021-03-05 PM 01:30", kMidnight + 13 * kHour + 30 * kMinute},
        {u"2021-03-05 오후 00:30", kMidnight + 12 * kHour + 30 * kMinute},
        {u"2021-03-05 PM 12:30", kMidnight + 30 * kMinute},
        {u"2021-03-05 AM 12:10", kMidnight + 12 * kHour + 10 * kMinute},
        {u"2021-03-05", kMidnight},
        {u"2021-03-05 " + std::u16string(500, u'x') + u" 01:30", kMidnight},
        {u"March 2021", kNoKiboDatetime},
    };
    for (const auto& [text, time] : cases)
        EXPECT_EQ(ParseKiboDatetime(text), time);
    EXPECT_EQ(FormatKiboDatetime(kMidnight + 12 * kHour + 30 * kMinute), "2021-03-05 PM 00:30");
}

TEST_F(GameInfo, AGameFromStartToResult) {
    board.StartGame({.black = {"kim", "김", 38},
                     .white = {"lee", "Lee", 109},
                     .kind = DAEGUK_FRIENDLY,
                     .lines = 19,
                     .handicap = 6,
                     .komi = 0.5f,
                     .time = {.mainTime = 600, .overtimeSecond = 30, .overtimeFirst = 3}});
    const Rows started = stonesOf(board);
    // Seven stones are written and the centre is taken out again, which leaves the six of the
    // handicap.
    const std::string stones = "AB[pd][dp][dd][pp][jj][dj][pj]AE[jj]";
    EXPECT_EQ(textOf(board), "SZ[19]GN[친선대국]PB[kim#N:김]PW[lee#N:Lee]RE[?]TM[600]OT[3:30]KM[0.5]HA[6]" +
                                 stones + "BR[2k]WR[9p]");
    board.Play(0);
    EXPECT_EQ(stonesOf(board), started);
    EXPECT_FALSE(board.GetRecord().HasDate());

    board.Put(2, 2, STONE_TO_MOVE, CKWBdRule::kNoTime, true);
    board.Put(2, 3, STONE_TO_MOVE, CKWBdRule::kNoTime, true);
    board.Prev();
    // A second identical call must not write a property twice. The board stands one node before
    // the end, yet B[cd] has to survive, and the white rank that is not given stays 9p.
    for (int twice = 0; twice < 2; ++twice)
        board.ModifyGameInfo({.black = {"a", "c", 42},
                              .white = {"b", "d"},
                              .kind = DAEGUK_BETTING,
                              .handicap = 6,
                              .komi = 7,
                              .time = {.mainTime = 60, .overtimeSecond = 20, .overtimeFirst = 5}});
    board.SetPointDeadStoneMode(true);
    // An undecided result leaves the marking mode on; the score that follows ends it.
    board.SetResult(STONE_WHITE, RESULT_UNDECIDED, 0);
    EXPECT_TRUE(board.IsPointDeadStoneMode());
    board.SetResult(STONE_BLACK, RESULT_SCORE, 65);
    EXPECT_FALSE(board.IsPointDeadStoneMode());
    EXPECT_EQ(textOf(board), "SZ[19]GN[베팅대국]PB[a#N:c]PW[b#N:d]RE[B+6.5]TM[60]OT[5:20]KM[7]HA[6]" + stones +
                                 "BR[1d]WR[9p]DT[2021-03-05];W[cc];B[cd]");
    EXPECT_TRUE(board.GetRecord().HasDate());
    EXPECT_EQ(GetDaegukKind(board.GetRecord()), DAEGUK_BETTING);
    EXPECT_EQ(board.GetDum(), 7);

    // Nicknames are matched, not ids, so "a" finds nobody, and neither does the replaced "Lee".
    const auto colourOf = [this](const char* nickname) { return GetColourOf(board.GetRecord(), nickname); };
    EXPECT_EQ(std::tuple(colourOf("c"), colourOf("d"), colourOf("Lee"), colourOf("a")),
              std::tuple(STONE_BLACK, STONE_WHITE, STONE_EMPTY, STONE_EMPTY));
    board.ModifyGameInfo({.black = {"a", "c"}, .white = {"b", "c"}});
    EXPECT_EQ(colourOf("c"), STONE_WHITE);
}

TEST_F(GameInfo, WhatTheScreensGet) {
    ASSERT_TRUE(
        board.SetSgf("(;PB[abcdefghijklmnopqrstuvwxyz#N:김]PW[#N:abcdefghijklmnopqrstuvwxyz]BR[3d]WR[9p]HA[3]"
                     "KM[0.5]RE[W+2.5]DT[May 1951]GN[Final]TM[1800.5]OT[5x30];W[aa])"));
    tagGAME_INFO info;
    board.GetGameInfo(info);
    using Text = std::u16string;
    // Ids are cut to 19 characters. White's text has nothing before the #N: mark, so the whole of
    // it serves as both id and nickname.
    EXPECT_EQ(Text(info.blackId), u"abcdefghijklmnopqrs");
    EXPECT_EQ(Text(info.blackNick), u"김");
    EXPECT_EQ(Text(info.whiteId), u"#N:abcdefghijklmnop");
    EXPECT_EQ(Text(info.whiteNick), info.whiteId);
    EXPECT_EQ(Text(info.blackRankText) + info.whiteRankText + info.date + info.gameName, u"3d9pMay 1951Final");
    EXPECT_EQ(std::tuple(info.blackRank, info.whiteRank, info.handicap, info.komi), std::tuple(46, 109, 3, 0.5f));
    EXPECT_EQ((RecordResult{info.resultWinner, info.resultReason, info.resultScore}),
              (RecordResult{2, RESULT_SCORE, 25}));
    // The fraction of TM is dropped. OT[5x30] lacks the colon, so 5 is read but overtimeSecond
    // stays 0.
    EXPECT_EQ(std::tuple(info.time.mainTime, info.time.overtimeFirst, info.time.overtimeSecond),
              std::tuple(1800, 5, 0));
    EXPECT_EQ(GetTimeInfo(board.GetRecord(), info.time), 1);
}

} // namespace
