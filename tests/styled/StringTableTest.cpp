/*
 * Checks the table that maps ids to texts and their looks, together with the money texts that take
 * their units from it. The helpers build files byte by byte in an older and an extended format,
 * the fixture writes them to a temporary folder and loads them into the shared table, and the
 * tests read the entries back. Loading replaces what the table held, and a refused file leaves it
 * empty. Further tests cover the tools for styles and ids, how long fonts stay loaded, and prices
 * named in the game's own texts.
 */
#include "platform_common/RecordReader.h"
#include "platform_common/money/Prices.h"
#include "tests/support/LogCapture.h"
#include "tests/support/TempDir.h"
#include "text/MoneyText.h"
#include "text/cStringTable.h"
#include "text/cStringTableLoader.h"
#include "z4/font/Z4Font.h"
#include "z4/res/Z4ResManager.h"

#include <gmock/gmock.h>

#include <sstream>

using namespace std::literals;
using mirel2d::Color4B;

namespace {

// Puts the length in front of the text, in as many bytes as Length has. The cast cuts a length
// that is too big, so choose a type that can hold it.
template <class Length>
std::string sized(const std::string& text) {
    return recordBytes(static_cast<Length>(text.size())) + text;
}

/// A record of the older format. `look` is the two alignments, the colour, the outline and the shadow.
std::string record(const std::string& id, const std::string& text, const std::array<std::string, 5>& look = {}) {
    // The order of the fields is the format: id, text, font file and size, then the five looks.
    // Empty looks still write their length of 0, so no field is left out.
    std::string bytes = sized<int>(id) + sized<int>(text) + sized<int>("NanumGothic.ttf") + recordBytes(20);
    for (const std::string& field : look)
        bytes += sized<int>(field);
    return bytes;
}

std::string extendedEntry(const std::string& id, int text) {
    // `text` is an index into the list of texts, not the text itself. The s suffix matters here
    // and below: without it the literal would end at its first zero byte.
    return sized<uint8_t>(id) + recordBytes(text) + "\1\2\3\4\0\0\x18\0\0\2\6"s;
}

// 300 letters are more than a one-byte length can tell, which puts the two-byte length to use.
const std::string kLongText(300, 'x');
const std::string kOutline = "\x09\x08\x07\xFF\0\0\0\x3F"s + std::string(12, '\0');
/// The second block has no lists of its own and points into the first's.
const std::string kExtended = "Q9S1\0\0\1\0"s + sized<uint8_t>("font/NanumGothic.ttf") + recordBytes(2) + "\1\0"s +
                              sized<uint8_t>("short") + sized<uint16_t>(kLongText) + "\1\0"s + kOutline +
                              recordBytes(2) + extendedEntry("a", 0) + extendedEntry("a", 1) +
                              std::string(10, '\0') + recordBytes(1) + extendedEntry("b", 1);

class StringTableTest : public testing::Test {
protected:
    StringTableTest() { table.Init(); } // an earlier test's stage has loaded the game's
    // The next test gets a new shared table. The reference held by the fixture must not be used
    // after this.
    ~StringTableTest() override { cStringTable::purgeSharedClass(); }
    bool load(const std::string& bytes) { return table.load(folder.write("table", bytes)); }

    TempDir folder;
    cStringTable& table = *cStringTable::sharedClass();
};

TEST_F(StringTableTest, ReadsTheOlderFormat) {
    EXPECT_EQ(table.getText("a"), "Not initialized!");
    // Holds a repeated id, an entry without id, and one whose id has a space and whose looks are
    // incomplete. Without the key check the first "a" wins, the empty id is reported, and "b c" is
    // kept.
    const std::string file = record("a", "first", {"right", "Top", "300,20,30", "0,0,0,255", "0,0,0,128,1"}) +
                             record("a", "second") + record("", "no id") +
                             record("b c", "", {"x", "", "7", "", ""});
    LogCapture log;
    ASSERT_TRUE(load(file));
    EXPECT_EQ(log.count("StringLoad error : NULL KEY"), 1);
    const _stringTableData& a = *table.getTableData("a");
    EXPECT_EQ(std::tuple(a.text, a.fontFile, a.horizontalAlignment, a.verticalAlignment),
              std::tuple("first", "font/NanumGothic.ttf", 2, 4));
    // The red of 300 wraps to a byte, 300 - 256 = 44.
    EXPECT_EQ(a.color, (Color4B{44, 20, 30, 255}));
    // No outline width is written in the record, so 0.1 stands in. The shadow gives 1 for x alone,
    // and y takes 0.05.
    EXPECT_EQ(std::tuple(a.style.outlineWidth, a.style.shadowOffset.x, a.style.shadowOffset.y),
              std::tuple(0.1f, 1.f, 0.05f));
    const _stringTableData& b = *table.getTableData("b c");
    // Looks that cannot be read fall back to the alignments 1 and 5, and the unfinished colour "7"
    // to an alpha of 0.
    EXPECT_EQ(std::tuple(b.horizontalAlignment, b.verticalAlignment, b.color.a), std::tuple(1, 5, 0));

    table.appendString("a", "taken");
    table.appendString("new", "added");
    EXPECT_EQ(table.getText("a") + table.getText("new"), "firstadded");
    // `a` is still read here, after a new entry was added, so the reference into the table must
    // have stayed good.
    EXPECT_EQ(table.getFontColor("new"), a.color);

    table.setKeyCheck(true);
    ASSERT_TRUE(load(file));
    // The log has been open since the first load, so a count of 2 also shows that loading without
    // the key check reported neither of them.
    EXPECT_EQ(log.count("DUPLLICATION_KEY") + log.count("CONTAIN_SPACE_IN_KEY"), 2);
    EXPECT_FALSE(table.getTableData("b c"));
}

TEST_F(StringTableTest, ReadsTheExtendedFormatAndTwoFilesAtOnce) {
    ASSERT_TRUE(
        table.load(folder.write("one", kExtended), folder.write("two", record("a", "late") + record("c", "more"))));
    // For an id in both files the first file wins, so "a" is "short" and not "late".
    EXPECT_EQ(table.getText("a") + table.getText("c"), "shortmore");
    const _stringTableData& b = *table.getTableData("b");
    EXPECT_EQ(std::tuple(b.text, b.fontFile, b.fontSize, b.horizontalAlignment, b.verticalAlignment,
                         b.style.outlineWidth),
              std::tuple(kLongText, "font/NanumGothic.ttf", 24, 2, 6, 0.5f));
    EXPECT_EQ(b.color, (Color4B{1, 2, 3, 4}));
    EXPECT_TRUE(b.isUsing(kStringTableOutline) && !b.isUsing(kStringTableShadow));
    EXPECT_EQ(table.getFontColor3B("b"), (mirel2d::Color3B{1, 2, 3}));
    EXPECT_TRUE(table.isFontExist("font/NanumGothic.ttf") && !table.isFontExist("NanumGothic.ttf"));
    // A copy is cleared, which leaves the entry in the table as it is. Clearing sets the alpha to
    // 0 but keeps red, green and blue.
    _stringTableData cleared = b;
    cleared.clear();
    EXPECT_EQ(std::tuple(cleared.text, cleared.fontSize, cleared.color, cleared.isUsing(kStringTableOutline)),
              std::tuple("", 0, Color4B{1, 2, 3, 0}, false));
}

TEST_F(StringTableTest, ToolsConvertCompareAndWriteStylesAndCheckIds) {
    _convertStringStyle converted{
        .outlineColor = {1, 2, 3, 4}, .outlineWidth = 0.5f, .shadowColor = {5, 6, 7, 8}, .shadowOffset = {1, 2}};
    _StringTableStyle style{{9, 9, 9, 9}, 9, {9, 9, 9, 9}, {9, 9}};
    copyFromConvertStyle(style, converted);
    // With both switches off, the colours and widths in `converted` are passed over and the nines
    // in `style` are replaced by an empty style. Then one switch at a time brings its part in.
    EXPECT_TRUE(style.compare({}));
    converted.outlineOn = true;
    copyFromConvertStyle(style, converted);
    EXPECT_TRUE(style.compare({{1, 2, 3, 4}, 0.5f, {0, 0, 0, 0}, {0, 0}}));
    converted.shadowOn = true;
    copyFromConvertStyle(style, converted);
    std::ostringstream file;
    style.writeTo(file);
    // Written field by field without gaps: 4 bytes of colour and 4 of width for the outline, 4 of
    // colour and 8 of offset for the shadow, 20 in all.
    EXPECT_EQ(file.str(), "\1\2\3\4\0\0\0\x3F\5\6\7\x08\0\0\x80\x3F\0\0\0\x40"s);
    _StringTableStyle other = style;
    other.shadowOffset.y = 0;
    EXPECT_FALSE(style.compare(other));

    cStringTable::Entries entries{{"taken", {}}};
    // Works on the entries given to it and not on the shared table, so "taken" is a duplicate
    // merely because it stands in the list above.
    const cStringTableLoader loader(entries, false);
    for (const auto& [id, error] :
         {std::pair{"taken", kDuplicateKey}, {"a b", kSpaceInKey}, {"new", kStringLoadOk}})
        EXPECT_EQ(loader.checkVerifyOption(id), error) << id;
    EXPECT_TRUE(cStringTableLoader::merge("data_client/ADD_ALL", table));
    EXPECT_FALSE(cStringTableLoader::merge("data_client/none", table));
}

TEST_F(StringTableTest, AMissingOrDamagedFileIsRefusedWithOneLine) {
    ASSERT_TRUE(load(kExtended));
    // In a loaded table an unknown id comes back as its own text. An empty table answers with the
    // fixed sentence instead, which shows below that the failed load has cleared it.
    EXPECT_EQ(table.getText("unknown"), "unknown");
    const LogCapture missing;
    EXPECT_FALSE(table.load(folder.path() + "missing"));
    EXPECT_EQ(missing.lines().size(), 1u);
    EXPECT_EQ(table.getText("a"), "Not initialized!");

    for (const std::string& whole :
         {kExtended, record("a", "one") + record("b", "two", {"l", "b", "1,2", "3,4", "5,6"})}) {
        int accepted = 0;
        // Tries the beginnings of the file from 7 bytes on. Very short contents can pass as a
        // table without entries, as the five letters in the fonts test do.
        for (size_t size = 7; size < whole.size(); ++size) {
            const LogCapture log;
            const bool loaded = load(whole.substr(0, size));
            accepted += loaded;
            ASSERT_EQ(log.lines().size(), loaded ? 0u : 1u);
            // A file is taken whole or not at all: entries read before the damage must not stay
            // behind.
            EXPECT_EQ(table.getTableData("a") != nullptr, loaded);
        }
        EXPECT_EQ(accepted, 1) << "only the cut between the two records or blocks";
        // Changes one byte at a time, which also makes lengths and indexes huge or negative. A
        // changed byte may still give a valid file, so the test asks that the load either succeeds
        // or logs the damage once. The string is copied first, and `whole` stays intact for the
        // next place.
        for (size_t place = 0; place < whole.size(); ++place) {
            for (const char changed : {'\0', '\x7F', '\xFF'}) {
                const LogCapture log;
                const bool loaded = load(std::string(whole).replace(place, 1, 1, changed));
                ASSERT_EQ(log.count("damaged"), loaded ? 0 : 1);
            }
        }
    }
}

TEST_F(StringTableTest, KeepsItsFontsLoadedForAsLongAsItNamesThem) {
    // Loads the font and gives its own reference back at once. If the font is found after that,
    // something else holds it, here the table. The name looked up is the file with its size, which
    // is 24 as in the entries of kExtended.
    const auto staysLoaded = [](const std::string& file) {
        Z4Font::Font(file, 24)->Release();
        return Z4ResManager::Singleton()->Find(file + "_24", kZ4ResFont) != nullptr;
    };
    ASSERT_TRUE(load(kExtended));
    EXPECT_TRUE(staysLoaded("font/NanumGothic.ttf"));
    EXPECT_FALSE(staysLoaded("font/NanumGothicBold.ttf"));
    // The content "empty" loads as a table that names no fonts, and so lets go of the one held
    // before.
    ASSERT_TRUE(load("empty"));
    EXPECT_FALSE(staysLoaded("font/NanumGothic.ttf"));
}

TEST_F(StringTableTest, MoneyCountsInTheTablesUnitsOrInThousands) {
    // Functions instead of finished texts, because each is called twice, once for either table.
    // The units are 10,000, 100,000,000 and 1,000,000,000,000, so 10,001 is 1M1. Without the rest
    // an amount is cut towards zero: -15,000 becomes -1M, and 9999 becomes 0. The two functions
    // differ for negative amounts: with both flags false MoneyToStringEx keeps the sign, while
    // NumToStringEx gives 0.
    const std::tuple<std::function<Z4String()>, const char*, const char*> amounts[] = {
        {[] { return MoneyToString(0); }, "0", "0"},
        {[] { return MoneyToString(10'001); }, "1M1", "10,001"},
        {[] { return MoneyToString(-1'000'100'000'001); }, "-1J1E1", "-1,000,100,000,001"},
        {[] { return MoneyToString(120'000, true); }, "12K", "120,000"},
        {[] { return MoneyToStringEx(9999, false, true); }, "9999", "9,999"},
        {[] { return MoneyToStringEx(9999, false, false); }, "0", "0"},
        {[] { return MoneyToStringEx(-15'000, false, false); }, "-1M", "-10,000"},
        {[] { return NumToStringEx(123'456'789, false, false); }, "1E2,345M", "123,450,000"},
        {[] { return NumToStringEx(-50'000, false, true); }, "-5M", "-50,000"},
        {[] { return NumToStringEx(-50'000, false, false); }, "0", "0"},
    };
    for (const auto& [text, inUnits, inEnglish] : amounts) {
        load(record("IDSM_TENTHOUSAND", "M") + record("IDSM_HUNDREDMILLION", "E") + record("IDSM_TRILLION", "J") +
             record("k", "K"));
        EXPECT_EQ(text(), inUnits);
        table.load("data_client/ADD_ALL");
        EXPECT_EQ(text(), inEnglish);
    }
    // The lowest value has no positive counterpart in 64 bits, so simply negating it would
    // overflow.
    EXPECT_EQ(MoneyToStringWithG(INT64_MIN), "-9,223,372,036,854,775,808 gold");
}

TEST_F(StringTableTest, TextsNameThePricesThatTheServerTakes) {
    ASSERT_TRUE(table.load("data_client/ADD_ALL"));
    // Ties the numbers written in the texts to the constants: whoever changes a price must change
    // its text as well. The space in front of the number keeps a price of 50 from being found in
    // 150.
    const std::tuple<const char*, int64_t, const char*> prices[] = {
        {"IDSM_MYOSU_RETRY", kProblemTryPrice, "gold"},
        {"IDSM_MYOSU_HINT", kProblemHintPrice, "gold"},
        {"IDSM_STROKE_MSG_5", kHintPriceInDiamonds, "diamonds"},
        {"bet_lotto_ask", kLottoEntryDiamonds, "diamonds"},
    };
    for (const auto& [id, price, currency] : prices)
        EXPECT_THAT(table.getText(id), testing::HasSubstr(" " + NumToStringByComma(price) + " " + currency));
}

} // namespace
