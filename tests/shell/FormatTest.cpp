/*
 * Pins down the text helpers, namely printf-style formatting, splitting and replacing, spans of
 * time and grouped numbers, and some small services for random values, tokens and local time. The
 * cases are largely pairs of input and expected text. The spans of time take their words from the
 * string table, which has to be loaded before.
 */
#include "FILEREADFUNC.h"
#include "LocalTime.h"
#include "RANDOM_VALUE.h"
#include "STRINGUTIL.h"
#include "UTF16StringEx.h"
#include "cLog.h"
#include "cUtil.h"
#include "tests/support/Fuzz.h"
#include "tests/support/Stage.h"
#include "text/cStringTable.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

TEST(Format, PrintsAsPrintfDoes) {
    EXPECT_EQ(formatText("%d|%5d|%-5d|%05d|%+d|%%", -1, 2, 3, 4, 5), "-1|    2|3    |00004|+5|%");
    // The width follows the argument and not the letters before the d, so a plain %d prints a
    // 64-bit value whole.
    EXPECT_EQ(formatText("%d %I64d %lu", INT64_MAX, INT64_MIN, UINT64_MAX),
              "9223372036854775807 -9223372036854775808 18446744073709551615");
    EXPECT_EQ(formatText("%x %#X %c %.1f %g", -1, 255, 'k', 6.5f, 0.25), "ffffffff 0XFF k 6.5 0.25");
    EXPECT_EQ(formatText("%2$s beats %1$s", u"흑", UTF16StringEx("백")), "백 beats 흑");
    // %.4s counts bytes but does not split a character: 바 takes 3 bytes and 둑 would need 3 more,
    // so only 바 is kept.
    EXPECT_EQ(formatText("[%4s|%-4s|%.4s]", "a", std::string("b"), "바둑"), "[   a|b   |바]");
    EXPECT_EQ(cLog().LogA("%d%s", 19, "바둑"), 8);
}

TEST(Format, WhatDoesNotFitStaysPlainText) {
    // The %s that does not fit 7 stays as text but still uses up its argument, so %d gets 8.
    EXPECT_EQ(formatText("%s has %d", 7, 8), "%s has 8");
    EXPECT_EQ(formatText("%d %f %s", "seven", 8), "%d %f %s");
    EXPECT_EQ(formatText("50% off %n %99999d %9$d %", 1), "50% off %n %99999d %9$d %");
    EXPECT_EQ(formatText("[%s]", static_cast<const char*>(nullptr)), "[]");

    // With 1e308 one conversion can print 309 digits before the point and 999 after it, so the
    // bound leaves room for that but still stops runaway widths.
    fuzz({"%s %5.2f %2$-08lld %#x %c %%", "%999.999f %1$.3s"}, 0.3, [](std::string_view format) {
        ASSERT_LT(formatText(format, "바둑", 1e308, INT64_MIN, u"x", 'c').size(), 400 * (format.size() + 1));
    });
}

TEST(STRINGUTIL, ReplacesTrimsAndSplits) {
    std::string text = "xx%d ##A## ##B##xx";
    // The replacement contains the text searched for, so the search has to go on behind it or it
    // would never end.
    STRINGUTIL::replace(text, "%d", "%d%d");
    STRINGUTIL::replace(text, "##A##", 1LL << 40);
    STRINGUTIL::replace(text, "##B##", 6.5f, 2);
    STRINGUTIL::replace(text, "x", nullptr);
    STRINGUTIL::trim(text, "x");
    STRINGUTIL::make_upper(text);
    EXPECT_EQ(text, "%D%D 1099511627776 6.50");

    EXPECT_THAT(STRINGUTIL::Split("a,,b", ","), ElementsAre("a", "", "b"));
    EXPECT_THAT(STRINGUTIL::Split("<>", "<>"), ElementsAre("", ""));
    EXPECT_THAT(STRINGUTIL::Split("a,b;c", {",", "", ";"}, true), ElementsAre("a", ",", "b", ";", "c"));
    std::vector<std::string> words;
    StringSplit("  a  b ", " ", words);
    // Unlike Split(), this drops the empty parts between separators.
    EXPECT_THAT(words, ElementsAre("a", "b"));
    EXPECT_TRUE(STRINGUTIL::IsNumber("") && STRINGUTIL::IsNumber("019") && !STRINGUTIL::IsNumber("12a"));

    STRINGUTIL::stringToPrintf(text, "%s-%d-", "a", 1);
    STRINGUTIL::removeAllChar(text, '-');
    EXPECT_EQ(text, "a1");
    STRINGUTIL::stringToPrintV(text, "%s%d", {"b", 2});
    EXPECT_EQ(text + STRINGUTIL::ConvertString("c") + STRINGUTIL::ConvertString(nullptr), "b2c");
}

TEST(STRINGUTIL, SpansOfTimeUseTheStringTable) {
    ASSERT_TRUE(cStringTable::sharedClass()->load("data_client/ADD_ALL"));
    // This is 90,061 seconds: 25 hours and 1 minute, or 1,501 minutes, depending on the largest
    // unit allowed. Seconds left over are dropped.
    constexpr int kOneOfEach = 86400 + 3600 + 60 + 1;
    EXPECT_EQ(STRINGUTIL::GetTimeSpanStr(59, STRINGUTIL::TIMESHOW_DAYS), "under a minute");
    EXPECT_EQ(STRINGUTIL::GetTimeSpanStr(3600, STRINGUTIL::TIMESHOW_DAYS), "1h");
    EXPECT_EQ(STRINGUTIL::GetTimeSpanStr(kOneOfEach, STRINGUTIL::TIMESHOW_HOURS), "25h1m");
    EXPECT_EQ(STRINGUTIL::GetTimeSpanStr(kOneOfEach, STRINGUTIL::TIMESHOW_MINUTES), "1501m");
    EXPECT_EQ(STRINGUTIL::GetLeftTimeStr(39 * 86400 + kOneOfEach), "40d1h1m left");
}

TEST(Numbers, AreGroupedInThreesOrInFours) {
    EXPECT_EQ(cUtil::NumToMoney(1234567), "1,234,567");
    EXPECT_EQ(cUtil::NumToMoney(-123456), "-123,456");
    EXPECT_EQ(cUtil::NumToMoney(INT64_MIN), "-9,223,372,036,854,775,808");
    EXPECT_EQ(cUtil::NumToMoney(5, 4, "0"), "0,005");
    EXPECT_EQ(cUtil::NumToString(-7, 3, "_"), "-__7");

    // The units go by ten thousands: K is 10^4, M is 10^8 and B is 10^12. 123456789 is 1M, 2345K
    // and 6789; the digit count 4 keeps 2345, 2 keeps 23 and -1 nothing after the M.
    const std::tuple<std::int64_t, int, const char*> amounts[] = {
        {0, 4, "0"},          {9999, 4, "9999"},          {10000, 4, "1K"},        {10005, 9, "1K0005"},
        {-50000, 4, "-5K"},   {123456789, 4, "1M2345K"},  {123456789, 2, "1M23K"}, {123456789, -1, "1M"},
        {100009999, 4, "1M"}, {INT64_MIN, 4, "-9223372B"}};
    for (const auto& [value, digits, expected] : amounts)
        EXPECT_EQ(cUtil::NumToKorAccountMoney(value, digits, true), expected);
    ASSERT_TRUE(cStringTable::sharedClass()->load("data_client/ADD_ALL"));
    EXPECT_EQ(cUtil::NumToKorAccountMoney(123456789, 4, false), "123,456,789");
}

TEST(SmallServices, RandomValuesRepeatWithTheirSeedAndReachBothBounds) {
    EXPECT_EQ(RANDOM_VALUE::generate(7, 3, -1), 7);
    EXPECT_EQ(RANDOM_VALUE::generate(42), RANDOM_VALUE::generate(42));
    std::set<std::int64_t> seen;
    // The seed -1 gives fresh values; a repeating one would leave a single value in the set.
    for (int draw = 0; draw < 200; ++draw)
        seen.insert(RANDOM_VALUE::generate(-1, 1, -1));
    EXPECT_THAT(seen, ElementsAre(-1, 0, 1));
}

TEST(SmallServices, ParseTokStopsAtItsLengthAndAtTheLastToken) {
    const auto parse = [](std::size_t slots, int length) {
        char line[] = "a,b,c";
        std::vector<char*> tokens(slots);
        FILEREADFUNC::ParseTok(tokens, line, length);
        std::erase(tokens, nullptr);
        return std::vector<std::string>(tokens.begin(), tokens.end());
    };
    EXPECT_THAT(parse(3, 6), ElementsAre("a", "b", "c"));
    // Length 3 covers only the first comma, so the rest of the line stays in one token.
    EXPECT_THAT(parse(3, 3), ElementsAre("a", "b,c"));
    EXPECT_THAT(parse(2, 6), ElementsAre("a", "b,c"));
}

TEST(SmallServices, LocalTimeIsTheGamesClockInTheDevicesZone) {
    Stage stage({.launchGame = false});
    stLOCAL_TIME now{};
    HGetLocalTime(&now);
    // The third field is the weekday, 0 for Sunday, ahead of the day of the month.
    EXPECT_THAT(now, testing::FieldsAre(2025, 6, 0, 15, 12, 0, 0));
}

} // namespace
