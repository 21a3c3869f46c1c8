/*
 * Feeds BadFilter with word files built in memory and compares its two answers, the masked text
 * and the verdict. The builder writes a banner, the number of words and then the words, as a
 * length followed by the UTF-16 units. The loader saves these bytes and has the same filter read
 * file after file, so a new file has to replace the words of the former.
 */
#include "community/BadFilter.h"

#include "platform_common/RecordReader.h"
#include "tests/support/TempDir.h"

#include <gtest/gtest.h>

namespace {

class BadFilterTest : public testing::Test {
protected:
    static std::string fileOf(const std::vector<std::u16string>& words) {
        std::string bytes = std::string(BadFilter::kBanner) + recordBytes(static_cast<int32_t>(words.size()));
        for (const std::u16string& word : words)
            bytes +=
                recordBytes(static_cast<int32_t>(word.size())) + recordBytes(std::vector(word.begin(), word.end()));
        return bytes;
    }
    void load(const std::string& bytes) { filter->InitFilter(folder.write("words", bytes)); }
    std::string masked(const std::string& text) const {
        std::string result;
        const bool changed = filter->IsBadToReplaceUTF8(result, text, "#");
        EXPECT_EQ(changed, result != text);
        return result;
    }

    TempDir folder;
    mirel2d::RefPtr<BadFilter> filter = mirel2d::makeRef<BadFilter>();
};

TEST_F(BadFilterTest, MasksWordsInAnyCaseAndAcrossWhatIsMasked) {
    load(fileOf({u"AB", u"", u"ABC", u"XY", u"low", u"바보", u"P Q"}));
    const std::tuple<const char*, const char*, bool> texts[] = {
        {"", "", false},       {"harmless", "harmless", false}, {"xabcx", "x##cx", true}, {"AXYB", "####", true},
        {"LOW", "###", false}, {"이 바보야", "이 ##야", true},  {"p  q", "p  q", false}};
    // Mask and verdict can differ: "LOW" is masked but not called bad. The empty word must match
    // nowhere, and "AXYB" becomes "####" because A and B still meet across the masked XY.
    for (const auto& [text, shown, bad] : texts) {
        EXPECT_EQ(masked(text), shown);
        EXPECT_EQ(filter->IsBad(text), bad) << text;
    }
    filter->SetFilterLevel(BadFilter::kAcrossSpaces);
    EXPECT_EQ(masked("p  q"), "## #");
    EXPECT_TRUE(filter->IsBad("p  q"));
}

TEST_F(BadFilterTest, ACutFileKeepsTheWordsBeforeTheCutAndAForeignOneHasNone) {
    const std::string whole = fileOf({u"AB", u"XYZ"});
    for (size_t size = 0; size <= whole.size(); ++size) {
        load(whole.substr(0, size));
        // AB ends at byte 50. The length of XYZ takes 4 more and its letters 6, so a cut anywhere
        // from 50 to 59 leaves AB alone.
        EXPECT_EQ(masked("ab xyz"), size == whole.size() ? "## ###" : size >= 50 ? "## xyz" : "ab xyz") << size;
    }
    // Overwrites the length of XYZ with 0x7FFFFFFF, far more than the file holds.
    load(std::string(whole).replace(50, 4, "\xFF\xFF\xFF\x7F"));
    EXPECT_EQ(masked("ab xyz"), "## xyz");
    load("Z" + whole.substr(1));
    EXPECT_FALSE(filter->IsBad("ab"));
}

} // namespace
