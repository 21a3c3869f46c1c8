/*
 * Checks how tagged text is turned into letters, styles and underlines. Most tests give a label a
 * text and compare a short description of its runs, which names colour and underline only where a
 * run has them. They also cover text from others that must be shown as written, a lighter parser
 * that fills lists without a label's layout, and damaged input. The letter list serves as the
 * common ground: it tells the text without its tags, and for each letter the index of its style
 * and of its underline.
 */
#include "tests/styled/StyledTest.h"
#include "tests/support/Fuzz.h"
#include "text/AsWritten.h"

using namespace mirel2d;

namespace {

class MarkUpTest : public StyledTest {
protected:
    /// The letters in runs, each with its colour in [] and its underline's colour and size in {}.
    static std::string described(CCZ4FontEx* label) {
        const auto rgb = [](Color4B c) {
            return std::to_string(c.r) + "," + std::to_string(c.g) + "," + std::to_string(c.b);
        };
        const cLetterList& letters = lettersOf(label);
        // A run ends where either index changes, so two neighbouring styles of equal colour would
        // still be described as two runs.
        const auto look = [](const stLetterInfo& letter) { return std::pair(letter.style, letter.underline); };
        std::string text;
        for (const auto [first, last] : letters.runs(0, letters.size() - 1, look)) {
            text += (text.empty() ? "" : "|") + letters.text(first, last);
            // A letter without a style or an underline has an index for which the lists give null,
            // and then nothing is written for it.
            if (const auto* style = label->getStyleFont().getStyles().get(letters.get(first)->style))
                text += "[" + rgb(style->textColor) + "]";
            if (const auto* bar = label->getStyleFont().getUnderLineStyles().get(letters.get(first)->underline))
                text += "{" + rgb(bar->color) + "," + std::to_string(bar->color.a) + " " +
                        std::to_string(bar->size) + "}";
        }
        return text;
    }
};

TEST_F(MarkUpTest, TagsBecomeStyles) {
    CCZ4FontEx* label = add("");
    label->AddMultipleStyleID("9,8,7");
    // Closing a tag returns to the look around it. Colours wrap to a byte, so 300 becomes 300 -
    // 256 = 44 and -1 becomes 255. A style with too few numbers or a comma too many is dropped
    // without opening a level, which is why one closing tag ends the outer style in the second
    // case. Unknown or upper-case tags and a style without its > stay as text, and a styleIndex
    // outside the list gives no style.
    const std::pair<const char*, const char*> cases[] = {
        {"a<style=1,2,3>b<style=300,0,-1>c</style>d</style></style>e", "a|b[1,2,3]|c[44,0,255]|d[1,2,3]|e"},
        {"<style=1,2,3>a<style=4,5>b</style>c", "ab[1,2,3]|c"},
        {"<style=1,2,3,>a", "a"},
        {"a<style=1,2,3", "a<style=1,2,3"},
        {"<b>1 < 2</b><STYLE=1,2,3>", "<b>1 < 2</b><STYLE=1,2,3>"},
        {"<tooltip=x>a</tooltip>b", "a[100,100,200]{100,100,200,255 1}|b"},
        {"<tooltip=x,0,255,0>a", "a[0,255,0]{0,255,0,255 1}"},
        {"<tooltip=x,1>a", "a{100,100,200,255 1}"},
        {"</underline><underline>a<underline=9,0,0,128,3>b</underline>c</underline>d=",
         "a{255,255,255,255 1}|b{9,0,0,128 3}|c{255,255,255,255 1}|d="},
        {"a<underline b", "a| b{255,255,255,255 1}"},
        {"<styleIndex=0>a</styleIndex><styleIndex=1>b</styleIndex><styleIndex=-1>c", "a[9,8,7]|bc"},
        {"a\r\nb", "a\nb"},
        {"🥋한<style=1,2,3>🥋</style>글", "🥋한|🥋[1,2,3]|글"},
    };
    for (const auto& [text, expected] : cases) {
        label->setText(text);
        EXPECT_EQ(described(label), expected) << text;
    }
}

TEST_F(MarkUpTest, WhatOthersWriteIsTextAlsoWhenItsLettersAreUsedAgain) {
    // Holds tags that would take effect if parsed, three kinds of line break, and a lone < at the
    // end that could join with the closing tag put behind it.
    const std::string written = "<style=1,2,3>a</style>\n<styleIndex=0><tooltip=x>\u2028<underline>b\r<";
    CCZ4FontEx* label = add("");
    label->AddMultipleStyleID("9,8,7");
    std::string text = "<style=4,5,6>" + asWritten(written) + "</style>";
    // The second round feeds the letters read back from the label into a new text. What protected
    // the tags must therefore survive among the letters, and not be used up by the first parse.
    for (int round = 0; round < 2; ++round) {
        label->setText(text);
        std::string shown = described(label);
        // The zero width space takes three bytes in UTF-8, hence the erase of 3. It is removed
        // only for the comparison.
        for (size_t at; (at = shown.find("\u200B")) != shown.npos;)
            shown.erase(at, 3);
        EXPECT_EQ(shown, "<style=1,2,3>a</style> <styleIndex=0><tooltip=x> <underline>b <[4,5,6]");
        text = "<style=4,5,6>" + lettersOf(label).text(0, INT_MAX - 1) + "</style>";
    }
    // The protection must not widen the text.
    EXPECT_EQ(add(asWritten("1 < 2"))->getTextBounding().size.width, add("1 < 2")->getTextBounding().size.width);
}

TEST_F(MarkUpTest, LongTextIsNotCut) {
    std::string korean;
    // Three bytes for each syllable make 4500 bytes before the tag, which must still be found
    // behind them.
    for (int i = 0; i < 1500; ++i)
        korean += "돌";
    EXPECT_EQ(described(add(korean + "<style=1,2,3>끝</style>")), korean + "|끝[1,2,3]");
}

TEST_F(MarkUpTest, LightParserKnowsOnlyStyles) {
    cStyleList styles;
    cLetterList letters;
    // This parser takes UTF-16 and writes into the caller's lists. The underline tag stays as
    // text, and so does the stray > after the closed style.
    cStyleFont::ParseTextLogic(styles, letters, u"<style=106,6,0>Ann</style>><underline>🥋", add(""));
    // Both ends are counted in, and an end past the last letter is cut to the list.
    EXPECT_EQ(letters.text(0, 99), "Ann><underline>🥋");
    EXPECT_EQ(letters.get(2)->style, 0);
    EXPECT_EQ(letters.get(3)->style, kNoStyle);
    // The last letter is the emoji, which the base font does not have.
    EXPECT_FALSE(letters.get(letters.size() - 1)->inBaseFont);
    EXPECT_EQ(styles.get(0)->scale, 1);

    // Takes out the > at index 3 and turns the first three letters round, so "Ann><un" becomes
    // "nnA<un".
    letters.pop(3);
    letters.reverse(0, 2);
    EXPECT_EQ(letters.text(0, 5), "nnA<un");
    letters.clear();
    styles.clear();
    // An index outside an empty list gives null and must not be read through.
    EXPECT_FALSE(letters.get(0) || styles.get(0));
}

TEST_F(MarkUpTest, DamagedTextsDoNoHarm) {
    CCZ4FontEx* label = add("", {90, 40});
    label->AddMultipleStyleID("1,2,3");
    unsigned round = 0;
    // One label is used for all rounds, so that what one damaged text leaves behind meets the
    // next. The round number mixes the settings: the auto size runs through 0 to 3, every fifth
    // round abbreviates, and every third is limited to two lines. A letter needs at least one
    // byte, so the count can pass the size of the text only by what is added, such as dots.
    fuzz({"<style=1,2,3>a b</style> <tooltip=http://a,1,2,3>한 글\n\n🥋</tooltip><styleIndex=0>x</styleIndex>",
          "<underline=1,2,3,4,2147483647>السلام (12:30) <tooltip=x>لا Go</tooltip> عَلَيْكُمْ</underline>"},
         1.5, [&](std::string_view text) {
             ++round;
             label->setAutoSizeType(static_cast<eFontAutoSizeType>(round % 4));
             label->m_abbreviate = round % 5 == 0;
             label->m_abbreviationWidth = 60;
             label->enableOutline(round % 31 == 0);
             label->setTextCanonical(text, round % 3 ? 99 : 2);
             stage.step();
             ASSERT_LE(lettersOf(label).size(), static_cast<int>(text.size()) + 6);
             ASSERT_TRUE(std::isfinite(label->getTextBounding().size.height));
         });
}

} // namespace
