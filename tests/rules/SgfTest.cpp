/*
 * Feeds game record text to the reader and compares what is written back, so most expectations are
 * plain strings. The helper textOf gives a record without its outer bracket and fixed header,
 * which is why the tests put "(;" and ")" round the text before reading it again. Tests on CSgf
 * cover the tree of elements, while those on CKWBdRule also replay the moves on a board. Broken
 * input goes through tryRecord, which checks the rules that must hold whether the text is accepted
 * or refused.
 */
#include "server/records/ProGame.h"
#include "tests/rules/BoardText.h"
#include "tests/support/Fuzz.h"
#include "tests/support/LogCapture.h"
#include "tests/support/RealGames.h"

#include <gtest/gtest.h>

#include <ctime>
#include <map>

namespace {

// One record with compressed points, escaped text, a pass and nested variations, used as the seed
// for damaged input. Its last character closes the outermost bracket, and must go on doing so: the
// cutting test expects every shorter prefix to be refused.
const std::string kRichRecord =
    R"((;SZ[9]HA[2]KM[0.5]RU[AGA]PB[a#N:b]BR[3d]RE[W+2.5]TM[60]OT[3:20]DT[2021-03-05])"
    R"(AB[aa:bb]PL[W]C[a\]b];W[cc]WL[12]LB[dd:x]TR[ee](;B[]N[n];W[gg])(;B[ff]XY[1][2])))";

// Counts down to zero, so a count of zero or less gives an empty string.
std::string repeated(std::string_view text, int times) {
    std::string all;
    while (times-- > 0)
        all += text;
    return all;
}

/// Whether two records hold the same elements in the same places.
bool isSameTree(const CSgf& one, const CSgf& other) {
    // An explicit stack of pairs replaces recursion, so a record thousands of elements deep can be
    // compared without using up the call stack.
    std::vector<std::pair<const tagSGF_ELEM*, const tagSGF_ELEM*>> open{{one.GetRoot(), other.GetRoot()}};
    const auto content = [](const tagSGF_ELEM* e) {
        // std::tie compares through references, in the order listed, without copying the texts.
        return std::tie(e->type, e->value, e->secondValue, e->letters, e->text);
    };
    while (!open.empty()) {
        const auto [a, b] = open.back();
        open.pop_back();
        // Both sides ending together is a match. This test must come before the next one, which
        // takes a single missing side as a difference in shape and only then looks into the
        // elements.
        if (!a && !b)
            continue;
        if (!a || !b || content(a) != content(b))
            return false;
        open.insert(open.end(), {{a->firstChild, b->firstChild}, {a->nextSibling, b->nextSibling}});
    }
    return true;
}

TEST(Sgf, WritesBackWhatItRead) {
    // Each text is already in the form the writer uses, so reading and writing must give it back
    // character for character. The empty one stands for a record with nothing but the header.
    for (const std::string text : {
             "",
             "SZ[19]KM[6.5];B[pd];W[dp]",
             "KM[-0.5]HA[0]RU[Korean]PL[W]",
             "AB[aa][bb][cc]AW[dd]AE[ee]TB[ff]TW[gg];TR[aa][bb]SQ[cc]CR[dd]MA[ee]MA[ff]KO[]",
             R"(TM[1\]]OT[\\3];LB[aa:x\]][bb:a:b]C[a\]b\[c]N[name])",
             ";B[aa]BL[12]OB[3](;W[bb](;B[cc])(;B[dd]))(;W[tt]XY[1][2])",
             "(;B[pd])(;B[dp])",
             "SY[a]CP[b]PB[c]PW[d]DT[e]PC[f]GN[g]BR[h]WR[i]EV[j]SO[k]GC[l]RE[m]US[한글]",
         }) {
        CSgf record;
        EXPECT_TRUE(record.InputSgf("(;GM[1]FF[4]" + text + ")")) << text;
        EXPECT_EQ(textOf(record), text);
    }
    // Rows count from the top here: "p" is the 16th letter, so "dp" reads d16. An empty location
    // is a pass.
    EXPECT_EQ(arg_Loc2Disp("dp") + arg_Loc2Disp(""), "d16PASS") << "a point as people read it";
}

TEST(Sgf, ReadsOtherDialectsIntoOurs) {
    // Pairs of foreign text and the form it is written back in. Lower-case letters in a property
    // name are dropped, so SiZe becomes SZ and Black becomes B. Komi is cut to a half point, 3.75
    // to 3.5. The rectangle aa:bb becomes its four points. A second comment in a node joins the
    // first after a line break, whereas a second PB replaces the first and is written in the root
    // even when it was read further down.
    const std::pair<const char*, const char*> cases[] = {
        {"junk (\n; SiZe [9]\r\n;Black[aa] )(;B[bb])", "SZ[9];B[aa]"},
        {"(;B[];W[aa:bb]WL[12.7])", "B[tt];W[aa]WL[12]"},
        {"(;AB[aa:bb][tt]AW[dd:cc][ee])", "AB[aa][ab][ba][bb]"},
        {"(;TE[t]GN[]RD[d]L[aa][bb]PL[2])", "GN[t]DT[d]LB[aa:A][bb:B]PL[W]"},
        {"(;HA[1]KM[3.75]SZ[19:13])", "HA[0]KM[3.5]SZ[19]"},
        {"(;C[a]TR[aa]C[b])", "C[a\r\nb]TR[aa]"},
        {"(;C[a](;C[b])C[c])", "C[a\r\nc];C[b]"},
        {"(;PB[old];B[aa]PB[new]RE[B+R])", "PB[new]RE[B+R];B[aa]"},
        {"(;SZ[9](;B[aa]RE[B+R])(;B[bb]))", "SZ[9]RE[B+R](;B[aa])(;B[bb])"},
    };
    for (const auto& [text, ours] : cases) {
        CSgf record;
        EXPECT_TRUE(record.InputSgf(text)) << text;
        EXPECT_EQ(textOf(record), ours);
    }
}

TEST(Sgf, RefusesAndSaysWhy) {
    // The key is the reason that must be logged, the list holds texts that must fail for it.
    // HA[12345678901] has a number too large for 32 bits.
    const std::map<std::string, std::vector<std::string>> cases{
        {"a bad token", {"(;ABC[1])", "(;B[aa]", "(;b[aa])", "(;C[a\xFF])", "(;C[a\\"}},
        {"a bad argument", {"(;SZ[25])", "(;SZ[1])", "(;PL[black])", "(;HA[12345678901])"}},
        {"a bad board position", {"(;AB[a1])", "(;B[A])", "(;LB[aa])"}},
    };
    for (const auto& [message, texts] : cases)
        for (const std::string& text : texts) {
            // A new capture for each text keeps the count to that text alone, so the reason must
            // be logged exactly once per refusal.
            const LogCapture log;
            EXPECT_FALSE(CSgf().InputSgf(text)) << text;
            EXPECT_EQ(log.count("Read SGF ERROR : " + message), 1) << text;
        }
    // The three results are joined by "or", so one accepted text is enough to fail the line. Only
    // the refusal is checked here, not the logged reason.
    EXPECT_FALSE(CSgf().InputSgf("") || CSgf().InputSgf("no game") || CSgf().InputSgf("(;"));
}

TEST(Sgf, EditsTheTree) {
    CSgf record;
    // A record that has read nothing reports its size as -1.
    EXPECT_EQ(record.FindBoardSize(), -1);
    ASSERT_TRUE(record.InputSgf("(;SZ[9];B[aa]C[x](;W[bb])(;W[cc])(;W[dd]))"));
    tagSGF_ELEM* comment = record.FindType(SGF_COMMENT);

    // Children are not linked in written order: lastChild of the comment leads to W[bb], the
    // variation written first, as the place of B[ee] in the expected text shows.
    record.SetCurrent(comment->lastChild->firstChild);
    record.appendNode();
    record.appendMove(STONE_BLACK, "ee");
    record.setKomi(-0.75f);
    // The name lands in W[dd], in the variation written last, although the move was just added
    // behind W[bb]. The komi of -0.75 is cut towards zero, to -0.5.
    record.setNodename("last");
    EXPECT_EQ(textOf(record), "SZ[9]KM[-0.5];B[aa]C[x](;W[bb];B[ee])(;W[cc])(;W[dd]N[last])");

    CSgf copy;
    // The target comes first and the source second.
    copy.ElemCopy(copy.GetRoot(), record.GetRoot());
    EXPECT_TRUE(isSameTree(copy, record));

    // The parent has to be fetched now, because the next call takes the comment out of the tree.
    tagSGF_ELEM* move = comment->parent;
    // The two calls differ in what happens to the children. The first removes C[x] alone and its
    // variations move up to the move; the second removes the child that is then active, W[bb],
    // with B[ee] below it.
    record.ElemDeleteActiveChild(move);
    record.ElemDestroyActiveChild(move);
    EXPECT_EQ(textOf(record), "SZ[9]KM[-0.5];B[aa](;W[cc])(;W[dd]N[last])");
    record.Clear();
    EXPECT_EQ(record.GetElementCount(), 0u);

    record.setEvent("cup");
    record.setPlace("Seoul");
    record.setSource("paper");
    record.setCopyright("free");
    record.setUser("kim");
    record.setGameComment("final");
    EXPECT_FALSE(record.FindKO());
    record.ElemCreate(SGF_KO);
    EXPECT_TRUE(record.FindKO());
    EXPECT_EQ(textOf(record), "EV[cup]PC[Seoul]SO[paper]CP[free]US[kim]GC[final]KO[]");
}

TEST(Sgf, LengthAndDepthCostNoStack) {
    const LogCapture log;
    CKWBdRule board;
    // Nesting of 100,000 levels is refused with one logged reason, while the 5,000 levels below,
    // each with a side variation, must be read and written again.
    EXPECT_FALSE(board.SetSgf(repeated("(;", 100'000) + repeated(")", 100'000)));
    EXPECT_EQ(log.count("a bad token"), 1);

    ASSERT_TRUE(board.SetSgf(repeated("(;(;)", 5'000) + repeated(")", 5'000)));
    EXPECT_TRUE(CSgf().InputSgf("(;" + textOf(board) + ")"));

    // The first semicolon is the root and the other 100,000 are empty nodes, hence node 100,000 at
    // the end. Written back without the root, each takes one character, which gives the size
    // checked last.
    ASSERT_TRUE(board.SetSgf("(" + repeated(";", 100'001) + ")"));
    EXPECT_EQ(board.Play(-1), 100'000);
    EXPECT_EQ(board.GetCurrMap(), (NodeAddress{100'000, 1}));
    EXPECT_EQ(textOf(board).size(), 100'000u);
}

// Each of these would take many seconds if the reader searched the long node, or its variations, for every repeat.
TEST(Sgf, ReadingTimeFollowsTheLength) {
    const LogCapture log;
    // Nine characters name 26 x 26 = 676 points, so a short text asks for a very long node.
    const std::string longNode = repeated("AB[aa:zz]", 150);
    // The flag tells whether the text should be accepted; a refusal has to be just as quick.
    const std::pair<std::string, bool> cases[] = {
        {"C[first]" + longNode + repeated("C[]", 20'000), true},
        {longNode + repeated("PB[]SZ[9]", 10'000), true},
        {repeated("(", 9'000) + longNode + repeated(")", 9'000), true},
        {repeated("(;)", 50'000) + repeated("LB[aa:x]", 20'000), false},
    };
    for (const auto& [text, isRead] : cases) {
        // std::clock counts processor time, so waiting for other programs does not use up the two
        // seconds.
        const std::clock_t start = std::clock();
        EXPECT_EQ(CSgf().InputSgf("(;" + text + ")"), isRead) << text.substr(0, 20);
        EXPECT_LT(std::clock() - start, 2 * CLOCKS_PER_SEC) << text.substr(0, 20);
    }
}

/// A text is refused with the position as it was, or gives a record that every screen can use and that reads again.
void tryRecord(CKWBdRule& board, std::string_view text) {
    // The stones are kept from before the call, because a refused text must leave them as they
    // were.
    const ByteGrid before = board.GetBoard().GetStones();
    if (!board.SetSgf(text)) {
        // A failed ASSERT leaves only this helper, so the loops that call it go on with the next
        // text.
        ASSERT_EQ(board.GetBoard().GetStones(), before) << text;
        return;
    }
    // Play(-1) goes to the end of the record and returns the node reached. One step back and one
    // forward must lead to the same node, and its address must be accepted again.
    const int last = board.Play(-1);
    board.Prev();
    board.Next();
    ASSERT_EQ(board.GetCurrNode(), last) << text;
    const NodeAddress end = board.GetCurrMap();
    ASSERT_TRUE(board.SetMapActive(end.node, end.branch)) << text;
    tagGAME_INFO info;
    // Nothing is compared for these two calls; they only have to get through whatever the text
    // produced.
    board.GetGameInfo(info);
    board.GetViewPart();
    ASSERT_TRUE(CSgf().InputSgf("(;" + textOf(board) + ")")) << text;
}

TEST(Sgf, SurvivesEveryCutAndChangedByte) {
    const LogCapture log;
    CKWBdRule board;
    ASSERT_TRUE(board.SetSgf(kRichRecord));
    for (std::size_t at = 0; at < kRichRecord.size(); ++at) {
        // The cut is copied to a buffer of exactly its own length with no terminator, so that
        // reading past the end leaves the allocation, where a memory checker can notice it.
        const std::vector<char> cut(kRichRecord.begin(), kRichRecord.begin() + at);
        EXPECT_FALSE(board.SetSgf({cut.data(), cut.size()}));
        // The length of 12 is given because the last byte is a zero, at which a plain literal
        // would end after 11.
        for (const char byte : std::string_view("()[];:\\z9A\xFF\0", 12))
            tryRecord(board, std::string(kRichRecord).replace(at, 1, 1, byte));
    }
}

TEST(Sgf, Fuzz) {
    const LogCapture log;
    CKWBdRule board;
    // The second seed adds properties that the first lacks, such as L, AE, KO and GC. One board
    // takes all the texts, so each meets the state the previous one left.
    fuzz({kRichRecord, "(;B[aa](;W[ba]L[aa:cc];B[];W[ab])(;AE[aa]KO[]GC[g]PW[w];))"}, 2,
         [&](std::string_view text) { tryRecord(board, text); });
}

TEST(Sgf, RealGamesReplayAndSurviveRewriting) {
    std::vector<std::string> cutShort;
    // In order: captures counted for black, captures counted for white, black stones and white
    // stones left on the board, summed over all games.
    std::array<int, 4> totals{};
    CKWBdRule board;
    CKWBdRule again;
    for (const auto& file : std::filesystem::directory_iterator(kRealGames)) {
        SCOPED_TRACE(file.path());
        ASSERT_TRUE(board.SetSgf(server::readProGame(file)));
        std::string written;
        board.GetSgf(written);
        ASSERT_TRUE(again.SetSgf(written));
        // Both boards must be played to the end here, since the stones, move numbers and captures
        // below are read from the final position.
        EXPECT_EQ(again.Play(-1), board.Play(-1));
        EXPECT_EQ(stonesOf(again), stonesOf(board));
        EXPECT_TRUE(isSameTree(again.GetRecord(), board.GetRecord()));
        // A replay that stops before the last move puts the game on the list of those cut short.
        if (board.GetCurrMove() < board.GetTotalMove())
            cutShort.push_back(file.path().filename());

        totals[0] += board.GetCaptured(STONE_BLACK);
        totals[1] += board.GetCaptured(STONE_WHITE);
        for (const auto& column : board.GetBoard().GetStones()) {
            totals[2] += static_cast<int>(std::ranges::count(column, STONE_BLACK));
            totals[3] += static_cast<int>(std::ranges::count(column, STONE_WHITE));
        }
    }
    // A directory is walked in no fixed order, so the names are sorted before they are compared.
    std::ranges::sort(cutShort);
    EXPECT_EQ(cutShort,
              (std::vector<std::string>{"M-65-5.sgf", "M-77-1.mgt", "M-77-2.mgt", "M-77-4.mgt", "T-22-4.mgt"}))
        << "these end with stones on stones";
    // Each side's prisoners and stones at the end, over all games, as an independent engine counts them.
    EXPECT_EQ(totals, (std::array{3977, 3898, 60779, 60395}));
}

} // namespace
