/*
 * Tests the text helpers: conversion between UTF-8, UTF-16 and code pages, fixed-size fields, the
 * string classes, the growing buffer and free functions on plain arrays. Two rules run through it:
 * malformed input becomes U+FFFD instead of being passed on, and text that does not fit is cut at
 * a whole character, so that no surrogate pair or byte sequence is split. Several cases hand an
 * object its own contents as argument.
 */
#include "CompareDoubleUlps.h"
#include "FixedText.h"
#include "MFlexibilityBuffer.h"
#include "UTF16StringEx.h"
#include "UTF8Text.h"
#include "WString.h"
#include "Z4String.h"
#include "tests/support/Fuzz.h"
#include "z4/text/Base64.h"
#include "z4/text/Z4StringConvert.h"
#include "z4/text/Z4StringUtil.h"

#include <gmock/gmock.h>

#include <cstring>
#include <list>

using namespace std::literals;
using namespace Z4StringConvert;
using testing::ElementsAre;

namespace {

TEST(Conversion, GoesBothWaysAndMarksWhatIsMalformed) {
    EXPECT_EQ(Utf8ToUtf16("aé바😀"), u"aé바😀");
    EXPECT_EQ(Utf16ToUtf8(u"aé바😀"), "aé바😀");
    // A stray continuation, a cut character, a slash in two bytes, a surrogate, a value beyond Unicode.
    for (const char* malformed : {"\x80", "\xEB\xB0", "\xC0\xAF", "\xED\xA0\x80", "\xF4\x90\x80\x80"})
        EXPECT_EQ(Utf8ToUtf16("a"s + malformed + "z"), u"a\uFFFDz");
    EXPECT_EQ(Utf16ToUtf8(std::u16string{0xD83D, u'z', 0xDE00}), "\uFFFDz\uFFFD");

    EXPECT_EQ(MbsToUtf8("euc-kr", "\xB9\xD9\xB5\xCF!"), "바둑!");
    EXPECT_EQ(MbsToUtf8("euc-kr", "a\xB9"), "a\uFFFD");
    EXPECT_EQ(Utf8ToMbs("euc-kr", "바😀둑"), "\xB9\xD9?\xB5\xCF");
    EXPECT_EQ(MbsToUtf8("no such page", "a"), "");
}

TEST(Conversion, ABufferIsTerminatedAndCutAtAWholeCharacter) {
    char16_t units[3];
    // Of three units one is for the terminator. After the a only one is free, and the emoji needs
    // two, so it is left out whole.
    EXPECT_EQ(Utf8ToUtf16(units, 3, "a😀"), 1);
    EXPECT_EQ(units, u"a"s);
}

TEST(Conversion, CountsCharactersAndComparesWithoutCase) {
    EXPECT_EQ(z4UTF8CharNum("a바😀"), 3);
    EXPECT_EQ(z4UTF8CharNextIndex("a바😀", 4), 8);
    EXPECT_EQ(z4stricmp("<BTN>Ok", "<btn>oK"), 0);
    EXPECT_EQ(z4stricmp("a", "B"), -1);
    EXPECT_EQ(z4stricmp("ab", "A"), 1);
    EXPECT_EQ(base64encode("go\0!"sv), "Z28AIQ==");
    EXPECT_EQ(base64decode("Z28AIQ=="), "go\0!"sv);
    EXPECT_EQ(base64decode("Z2*A"), "");
}

TEST(Conversion, AnyBytesGiveAWellFormedText) {
    fuzz({"aé바😀", "\xB9\xD9\xB5\xCF"}, 0.3, [](std::string_view bytes) {
        // Malformed text would come back with U+FFFD in it, so an unchanged round trip proves the
        // text well formed.
        for (const std::string& text : {readUtf8Field(bytes.data(), bytes.size()), MbsToUtf8("euc-kr", bytes),
                                        readUtf16FieldAsUtf8(bytes.data(), bytes.size())})
            ASSERT_EQ(Utf16ToUtf8(Utf8ToUtf16(text)), text);
        Utf8ToMbs("euc-kr", bytes);
    });
}

TEST(FixedText, NeverReachesPastItsField) {
    FixedUtf16<4> name;
    name.set("ab😀");
    EXPECT_EQ(name.utf8(), "ab");
    std::memcpy(name.bytes, u"abc😀", sizeof name.bytes); // no terminator, and half a character at the end
    EXPECT_EQ(name.utf16(), u"abc");

    FixedUtf8<6> title;
    title.set("바둑");
    // The literal brings its own zero, making six bytes: three of text, then zeros to the end of
    // the field.
    EXPECT_THAT(title.bytes, testing::ElementsAreArray("바\0\0"));
}

TEST(Z4String, CutsSearchesAndReplaces) {
    const Z4String text = "abcdef";
    // A count of -1 means up to the end, while -2 gives nothing. Too large a count is cut, and a
    // start outside the text gives an empty string.
    const std::tuple<int, int, const char*> cuts[] = {{2, -1, "cdef"}, {2, 0, ""},  {2, -2, ""}, {4, 10, "ef"},
                                                      {6, 1, ""},      {7, -1, ""}, {-1, 2, ""}};
    for (const auto& [start, count, expected] : cuts)
        EXPECT_EQ(text.Mid(start, count), expected) << start << ", " << count;

    EXPECT_EQ(text.FindString("cd", 2), 2);
    EXPECT_EQ(text.FindString("", 3), 3);
    for (const int start : {-1, 2, 7})
        EXPECT_EQ(text.FindString("b", start), -1);
    EXPECT_EQ(text + static_cast<const char*>(nullptr) + "g", "abcdefg");

    Z4String changed = "aaaaxbx";
    // Matches do not overlap and replaced text is not searched again: aaaa becomes aa, not a.
    EXPECT_EQ(changed.Replace("aa", "a"), 2);
    EXPECT_EQ(changed.Replace("x", nullptr), 2);
    EXPECT_EQ(changed.Replace("", "y"), 0);
    EXPECT_EQ(changed, "aab");
    changed.Format("%s-%s", changed, changed.c_str());
    changed.AppendFormat("%d", 7);
    EXPECT_EQ(changed, "aab-aab7");
}

TEST(UTF16StringEx, HoldsEmojiAndTakesItselfAsArgument) {
    UTF16StringEx text("a rather long text");
    text.Copy("😀😀");
    // A null pointer leaves the text as it was, so appending it to itself doubles four units to
    // eight.
    text.Copy(static_cast<const char*>(nullptr));
    text.Append(text);
    EXPECT_EQ(text.GetLength(), 8);
    // The source lies inside the text being overwritten; skipping two units drops the first emoji.
    text.Copy(text.c_str() + 2);
    text.Copy(text);
    EXPECT_EQ(text.GetUTF8String(), "😀😀😀");

    const UTF16StringEx word(u"tesu");
    EXPECT_EQ(word.Mid(1, 10), u"esu");
    EXPECT_EQ(word.Mid(5, 1), u"");
    EXPECT_EQ(word.Mid(-1, 1), u"");
    EXPECT_TRUE(word < u"tesuji" && word > u"te" && word < u"\uAC00");

    UTF16StringEx kept(3);
    EXPECT_EQ(kept, u"");
    kept = u"tesuji";
    EXPECT_EQ(kept.Compare(word), 1);
    MFlexibilityBuffer utf8;
    UTF16StringEx("바둑"s).GetUTF8String(utf8);
    EXPECT_STREQ(utf8.c_str(), "바둑");
}

TEST(MFlexibilityBuffer, KeepsItsBytesOnlyWhenItGrows) {
    MFlexibilityBuffer buffer;
    buffer.assign("kept");
    buffer.AllocMemory(200, true);
    EXPECT_STREQ(buffer.c_str(), "kept");
    // A smaller request keeps the capacity of 200 but empties the text, even though keeping is
    // asked for.
    buffer.AllocMemory(100, true);
    EXPECT_STREQ(buffer.c_str(), "");
    EXPECT_EQ(buffer.capacity(), 200u);

    const std::u16string longText = std::u16string(300, u'바') + u"😀";
    WStringToUTF8(buffer, longText);
    // Reads from the very buffer it writes to: the 904 bytes of UTF-8 must survive until they are
    // converted.
    UTF8ToWString(buffer, buffer.c_str());
    EXPECT_EQ(buffer.w_str(), longText);
}

TEST(WString, CopiesStayInsideTheDestination) {
    char16_t field[6] = u"old";
    EXPECT_EQ(WStringCopy(field, u""), 0);
    EXPECT_EQ(WStringCat(field, u"e😀"), u"olde"s);
    EXPECT_EQ(WStringCopy(field, u"far too long"), 5);
    EXPECT_EQ(field, u"far t"s);
    EXPECT_EQ(WStringCopyFromChar(field, "😀😀😀"), 4);

    WStringCopy(field, u"xxxxx");
    // The counted copy adds no terminator; the old x units remain behind it.
    EXPECT_EQ(WStringNCopy(field, u"abcde", 3), u"abcxx"s);
    WStringNCopyFromChar(field, "a", 100);
    EXPECT_THAT(field, ElementsAre(u'a', 0, 0, 0, 0, 0));

    const char16_t unterminated[2] = {u'a', u'b'};
    EXPECT_EQ(WStringLength(unterminated), 2);
}

TEST(WString, ComparesByUnitsAndShowsIdsWithoutTheirSite) {
    EXPECT_EQ(WStringCompare(u"ab", u"abcd"), -1);
    EXPECT_EQ(WStringCompare(u"\uFF21", u"a"), 1);
    EXPECT_EQ(WStringCompareToCount(u"abca", u"abcf", 3), 0);
    // Gives the difference of the first unlike units, a minus f, where WStringCompare() gives just
    // a sign.
    EXPECT_EQ(WStringCompareToCount(u"abca", u"abcf", 4), -5);
    EXPECT_EQ(WStringCompareToCount(u"ab", u"ab", 9), 0);

    MFlexibilityBuffer shown;
    WStringRemoveSitePrefix(shown, u"#GG_미래");
    EXPECT_STREQ(shown.c_str(), "미래");
    WStringRemoveSitePrefix(shown, u"a" + std::u16string(30, u'바'));
    // One byte for the a and 60 for twenty whole syllables; the other ten are cut.
    EXPECT_EQ(std::strlen(shown.c_str()), 61u);
}

TEST(WString, TellsKoreanFromJapaneseLetters) {
    for (const char16_t letter : {u'\u1100', u'\u318E', u'\uAC00', u'\uFFEF'})
        EXPECT_TRUE(IsHangul(letter) && !IsJanpanLang(letter)) << std::hex << +letter;
    for (const char16_t letter : {u'\u3040', u'\u30FF'})
        EXPECT_TRUE(IsJanpanLang(letter) && !IsHangul(letter)) << std::hex << +letter;
}

TEST(UTF8Text, MeasuresSplitsAndTrims) {
    // A stray continuation byte counts as one, so a caller stepping by the result moves on.
    for (const auto& [text, bytes] : {std::pair{"\x80", 1}, {"é", 2}, {"ก", 3}, {"바", 3}, {"😀", 4}})
        EXPECT_EQ(GetUTF8CharByte(text), bytes) << text;
    EXPECT_TRUE(UTF8IsSpace(" a") && !UTF8IsSpace("a ") && !UTF8IsSpace(""));

    std::list<std::string> pieces{"first"};
    UTF8Split(pieces, ",a,;b,", ",;");
    EXPECT_THAT(pieces, ElementsAre("first", "a", "b"));

    MFlexibilityBuffer out;
    for (const auto& [text, trimmed] : {std::pair{"  a b  ", "a b"}, {"   ", ""}, {"", ""}, {"\t바  ", "\t바"}}) {
        UTF8TrimBoth(out, text);
        EXPECT_STREQ(out.c_str(), trimmed);
    }
}

TEST(CompareDoubleUlps, NeighboursOfOneSignAreEqual) {
    // The sum is the double right after 0.3, one step away.
    EXPECT_EQ(CompareDoubleUlps(0.1 + 0.2, 0.3, 1), 0);
    EXPECT_EQ(CompareDoubleUlps(0.1 + 0.2, 0.3, 0), 1);
    EXPECT_EQ(CompareDoubleUlps(-2, -1, 4), -1);
    EXPECT_EQ(CompareDoubleUlps(0.0, -0.0, 0), 0);
    // Just two steps apart, yet different: the tolerance does not reach across the sign.
    EXPECT_EQ(CompareDoubleUlps(-5e-324, 5e-324, 4), -1);
}

} // namespace
