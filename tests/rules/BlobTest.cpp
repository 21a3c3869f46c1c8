/*
 * Tests how CKWBdRule reads and writes a game as a binary blob, and what it gives as turn data.
 * serverBlob() builds one valid example by hand; most tests change fields of it using with(), feed
 * it through the fixture's read() and then look at the stones, the text or the blob that the board
 * gives back.
 */
#include "mirel2d/base/Clock.h"
#include "tests/rules/BoardText.h"
#include "tests/support/Fuzz.h"

#include <gmock/gmock.h>

#include <cstring>

namespace {

using namespace std::string_literals;
using testing::EndsWith;
using testing::HasSubstr;

// Where the wire has the header's fields.
constexpr int kDate = 168, kDeadCount = 296, kMapCount = 298, kBlackScore = 308, kMoveCount = 316, kBodySize = 320;
constexpr int kKind = 324, kHandicap = 325, kState = 326, kHasDead = 327, kBlackRank = 328, kWin = 330;
// The moves begin at kBody, four bytes each, followed by the captured stones, the dead stones and
// the map. The body size covers only moves and captured stones: 5 * 4 + 2 = 22 in the example.
constexpr int kLines = 331, kKomi = 332, kBody = 336;

// The type of the value decides how many bytes are written: '\1' changes one, the int 4 changes
// four. at() checks only the first of them.
template <class T>
std::string with(std::string blob, int offset, T value) {
    std::memcpy(&blob.at(offset), &value, sizeof value);
    return blob;
}

template <class T>
T field(const std::string& blob, int offset) {
    T value;
    std::memcpy(&value, &blob.at(offset), sizeof value);
    return value;
}

/// As a server would send it: on three lines black takes a stone, white passes, and the players are counting.
std::string serverBlob() {
    std::string blob = "UNIV" + std::string(kBody - 4, '\0');
    const auto text = [&](int offset, std::u16string_view units) {
        std::memcpy(&blob[offset], units.data(), 2 * units.size());
    };
    text(8, u"kim");
    text(48, u"lee");
    text(88, u"김");
    text(128, u"이");
    text(kDate, u"2021-01-05 PM 01:30");
    for (const auto& [offset, value] : {std::pair{4, kBody}, {kMoveCount, 5}, {kBodySize, 22}})
        blob = with(blob, offset, value);
    for (const auto& [offset, value] : {std::pair{kDeadCount, 1},
                                        {kMapCount, 9},
                                        {kKind, 1},
                                        {kState, 1},
                                        {kHasDead, 1},
                                        {kBlackRank, 42},
                                        {kLines, 3}})
        blob[offset] = static_cast<char>(value);
    // In a move the second and third bytes are column and row counted from 1, and the fourth is
    // the number of stones taken: 0 2 1 0 is B[ba]. Literals with a zero inside need the s suffix,
    // or they would end there.
    return with(blob, kKomi, 0.5f) + "\0\2\1\0"s + "\1\1\1\0"s + "\0\1\2\1"s + "\2\0\0\0"s + "\0\3\3\0"s + // moves
           "\1\1" +                     // captured
           "\1\0\3\3"s +                // dead
           "\x64\x28\0\0\0\0\0\0\x9C"s; // map
}

class Blob : public testing::Test {
protected:
    bool read(std::string_view blob) {
        // A copy of exactly the blob's length, so that a memory checker can notice a read past its
        // end.
        const std::vector<char> exact(blob.begin(), blob.end());
        return board.SetBDData({exact.data(), exact.size()});
    }

    /// A blob is refused with nothing changed, or gives a board whose own blob and text can be read.
    void tryBlob(std::string_view blob) {
        const std::string before = textOf(board) + board.GetBDData();
        if (!read(blob)) {
            ASSERT_EQ(textOf(board) + board.GetBDData(), before);
            return;
        }
        const Rows stones = stonesOf(board);
        ASSERT_TRUE(CSgf().InputSgf("(;" + textOf(board) + ")"));
        // Replaces the game by its own blob, which is why the stones were saved first.
        ASSERT_TRUE(read(board.GetBDData()));
        ASSERT_EQ(stonesOf(board), stones);
    }

    CKWBdRule board;
};

TEST_F(Blob, AServersBlobIsReadAndWrittenAgainByteForByte) {
    setenv("TZ", "UTC", 1);
    ASSERT_TRUE(read(serverBlob()));
    EXPECT_EQ(stonesOf(board), (Rows{".X.", "X..", "..X"}));
    EXPECT_EQ(textOf(board), "SZ[3]GN[친선대국]PB[kim#N:김]PW[lee#N:이]RE[?]TM[0]OT[0:0]KM[0.5]HA[0]BR[1d]"
                             ";B[ba];W[aa];B[ab];W[tt];B[cc]");
    EXPECT_TRUE(board.IsPointDeadStoneMode());
    EXPECT_EQ(board.GetBDData(), serverBlob());
}

TEST_F(Blob, TheRightSideMovesAfterAPass) {
    ASSERT_TRUE(read(with(serverBlob(), kMoveCount, 4)));
    EXPECT_EQ(board.GetGameTurn(), STONE_BLACK);
}

TEST_F(Blob, Results) {
    const struct {
        char state, win, hasDead;
        const char* result;
    } cases[] = {{0, 0, 0, "?"},   {3, 0, 1, "B+6.5"}, {3, 0, 0, "B+R"}, {2, 1, 1, "W+R"}, {2, 2, 0, "W+T"},
                 {3, 3, 0, "B+N"}, {2, 0, 1, "W+0.0"}, {4, 0, 0, "0"},   {5, 0, 0, "I"}};
    for (const auto& c : cases) {
        const std::string ended = with(with(serverBlob(), kState, c.state), kWin, c.win);
        // The score is in tenths: {3, 0, 1} gives B+6.5, while {3, 0, 0}, without the mark for
        // dead stones, gives B+R.
        ASSERT_TRUE(read(with(with(ended, kHasDead, c.hasDead), kBlackScore, 65)));
        EXPECT_STREQ(board.GetRecord().FindResult(), c.result);

        CKWBdRule source;
        source.SetSgf("(;RE["s + c.result + "])");
        ASSERT_TRUE(read(source.GetBDData()));
        EXPECT_STREQ(board.GetRecord().FindResult(), c.result);
    }
}

TEST_F(Blob, CopiesAnUndatedRecordAtTheMoveShown) {
    CKWBdRule source;
    source.SetSgf("(;SZ[9]HA[2];W[aa];B[ba];W[ee];B[ab];W[ff])");
    source.Play(4);
    const std::string blob = source.GetBDData();
    // Only four of the five moves are shown. They take 16 bytes, and the stone that B[ab] captures
    // takes 2, which makes 18.
    EXPECT_EQ(field<int>(blob, kMoveCount), 4);
    EXPECT_EQ(field<int>(blob, kBodySize), 18);
    EXPECT_EQ(blob.size(), kBody + 18u);
    EXPECT_EQ(blob[kHandicap], 2);
    ASSERT_TRUE(read(blob));
    EXPECT_EQ(stonesOf(board), stonesOf(source));
}

TEST_F(Blob, CountsAreThoseOfWhatIsWritten) {
    ASSERT_TRUE(read(serverBlob()));
    board.SetSafety(Spoint());
    board.SetSafety2(Spoint());
    board.SetResult(STONE_WHITE, RESULT_RESIGNATION, 0);
    // An int read at 296 spans the counts at 296 and 298, so one 0 covers both.
    EXPECT_EQ(field<int>(board.GetBDData(), kDeadCount), 0) << "neither dead stones nor a map";

    for (int i = 0; i < 40'000; ++i)
        board.Pass(STONE_TO_MOVE, 0, false);
    // The 40'005 moves would need over 160'000 bytes; the blob stops at 155'228, which leaves room
    // for 38'723.
    const std::string cut = board.GetBDData();
    EXPECT_EQ(cut.size(), 155'228u);
    EXPECT_EQ(field<int>(cut, kMoveCount), (155'228 - kBody) / 4);
    EXPECT_TRUE(read(cut));
}

TEST_F(Blob, ACaptureTooLargeForItsByteKeepsTheSectionsInStep) {
    Rows rows(19, std::string(19, 'O'));
    rows[0][0] = '.';
    setUp(board, rows);
    ASSERT_TRUE(board.put(0, 0));
    const std::string blob = board.GetBDData();
    // Black's move takes 360 stones, more than a byte can count. The count in the move's fourth
    // byte must still agree with the number of two-byte stones written after it.
    EXPECT_EQ(blob.size(), kBody + 4u + 2 * field<std::uint8_t>(blob, kBody + 3));
}

TEST_F(Blob, RefusalsAndBareHeadersLeaveTheGame) {
    const std::string good = serverBlob();
    ASSERT_TRUE(read(good));
    const std::string record = textOf(board);
    for (const std::string& bad :
         {with(good, 0, 'X'), good.substr(0, kBody - 1), with(good, kLines, '\1'), with(good, kLines, '\x14'),
          with(good, kKomi, NAN), with(good, kKomi, INFINITY), good + std::string(155'232 - good.size(), '\0')})
        EXPECT_FALSE(read(bad));
    EXPECT_TRUE(read("UNIV" + std::string(kBody - 4, '\0')));
    EXPECT_EQ(textOf(board), record);
    EXPECT_EQ(board.GetCurrMove(), 5);
}

TEST_F(Blob, IsReadAsFarAsTheDataGoes) {
    mirel2d::Clock::set(1'600'000'000);
    const std::string good = serverBlob();
    for (int length = 0; length <= std::ssize(good); ++length) {
        ASSERT_EQ(read(good.substr(0, length)), length >= kBody);
        // At length 349 this is (349 - 336) / 4 = 3: a move cut short does not count.
        EXPECT_EQ(board.GetCurrMove(), std::clamp((length - kBody) / 4, 0, 5));
    }
    // 1 << 30 moves of four bytes are 2^32 bytes, more than an int holds.
    for (const int count : {-1, 1 << 30, INT32_MAX})
        for (const int offset : {kMoveCount, kDeadCount})
            EXPECT_TRUE(read(with(good, offset, count)));

    // The dead stone comes after 20 bytes of moves and 2 of captures; its third byte becomes a
    // coordinate of 4 on a board of three lines.
    ASSERT_TRUE(read(with(with(good, kState, '\0'), kBody + 24, '\4')));
    EXPECT_TRUE(board.GetDeadStones().empty()) << "a dead stone off the board";

    for (int at = 0; at < std::ssize(good); ++at)
        for (const char byte : {'\0', '\x13', '\xFF'})
            tryBlob(with(good, at, byte));
}

TEST_F(Blob, Fuzz) {
    mirel2d::Clock::set(1'600'000'000);
    fuzz({serverBlob(), with(with(serverBlob(), kLines, '\x13'), kHandicap, '\6')}, 2,
         [&](std::string_view blob) { tryBlob(blob); });
}

TEST_F(Blob, TurnData) {
    board.Init(19, 0.5f, 2);
    board.put(16, 3);
    board.pass();
    // Here too points count from 1, so put(16, 3) is \x11\4, but a pass is \xFF\xFF and not zeros
    // as in the blob.
    EXPECT_EQ(board.GetTurnData(), "\2"s + "\1\x11\4\0"s + "\1\xFF\xFF\0"s);

    read(serverBlob());
    EXPECT_THAT(board.GetTurnData(), HasSubstr("\0\1\2\1"s)) << "the move that took a stone";
    for (int i = 0; i < 600; ++i)
        board.pass();
    // One byte and 500 moves of four bytes: the 605 played do not all fit.
    EXPECT_EQ(board.GetTurnData().size(), 2001u);
    EXPECT_THAT(board.GetTurnData(), EndsWith("\xFF\xFF\0"s));
}

} // namespace
