/*
 * Checks how a text becomes lines and letters: where lines break, where the ink stands in its box,
 * how a text shrinks or ends in dots when room is short, and how Arabic gets its joined forms and
 * runs from right to left. Most tests change a label and read it back through linesOf and
 * lettersOf, which must already show the change without a step of the stage. Some widths are
 * derived from measured digits; others are plain numbers and depend on the font in use.
 */
#include "tests/styled/StyledTest.h"
#include "text/ArabicText.h"

using namespace mirel2d;
using testing::ElementsAre;

namespace {

using Layout = StyledTest;

TEST_F(Layout, LinesBreakAtFeedsAtSpacesAndInsideLongWords) {
    const float digit = lettersOf(add("0")).get(0)->advance;
    // The box is 4.2 digits wide, so four digits fit with a little to spare for rounding. "0 0 0
    // 0" gets three digits and two spaces on its first line. In "0 000000" the long word starts on
    // a line of its own before it is cut after four digits, and an empty line between two feeds is
    // kept.
    const std::pair<const char*, std::vector<std::string>> cases[] = {
        {"00 000", {"00", "000"}},         {"0 0 0 0", {"0 0 0", "0"}}, {"0000000000", {"0000", "0000", "00"}},
        {"0 000000", {"0", "0000", "00"}}, {"0\n\n0", {"0", "", "0"}},  {"__\n0", {"__", "0"}},
    };
    for (const auto& [text, lines] : cases)
        EXPECT_EQ(linesOf(add(text, {4.2f * digit, 100})), lines) << text;
    // Even a box narrower than a letter takes one letter a line, so breaking always gets ahead.
    EXPECT_THAT(linesOf(add("00", {1, 100})), ElementsAre("0", "0"));
    // The feed is itself letter 0, which makes the digit letter 1.
    EXPECT_EQ(lettersOf(add("\n0", {100, 100})).get(1)->y, 0);
    // A feed at the end opens another line, and that line counts in the height.
    EXPECT_GT(add("0\n", {100, 100})->getTextBounding().size.height, 30);
}

TEST_F(Layout, InkStandsWhereTheAlignmentSays) {
    const Rect box(100, 400, 200, 100);
    CCZ4FontEx* label = add("HHHH\nHH");
    // The box repeats the place where the fixture puts a label by default, so ink in the picture
    // can be compared with it directly.
    const auto inkWith = [&](CCZ4Font::TextAlignment horizontal, CCZ4Font::VertAlignment vertical) {
        label->setLayoutContent(box.size, horizontal, vertical, 1.5f);
        return stage.picture().boundsOfAllBut(kSlate, 40);
    };
    const Rect topLeft = inkWith(CCZ4Font::kAlignLeft, CCZ4Font::kVertTop);
    EXPECT_NEAR(topLeft.minX(), box.minX(), 2.5);
    EXPECT_NEAR(topLeft.maxY(), box.maxY(), 1);
    EXPECT_NEAR(topLeft.size.width, label->getTextBounding().size.width, 1.5);
    EXPECT_NEAR(topLeft.size.height, label->getTextBounding().size.height, 1.5);
    const Rect bottomRight = inkWith(CCZ4Font::kAlignRight, CCZ4Font::kVertBottom);
    EXPECT_NEAR(bottomRight.maxX(), box.maxX(), 2.5);
    EXPECT_NEAR(bottomRight.minY(), box.minY(), 1);
    EXPECT_LT((inkWith(CCZ4Font::kAlignCenter, CCZ4Font::kVertCenter).center() - box.center()).length(), 2.5);

    // Low letters and descenders must not move the bounding box: it follows the lines, not the ink
    // of the letters that happen to be in them.
    const float baseline = label->getTextBounding().origin.y;
    label->setText("ace\ngypsy");
    EXPECT_EQ(label->getTextBounding().origin.y, baseline);
}

TEST_F(Layout, OnlyAChangeIsParsedAgain) {
    CCZ4FontEx* label = add("one two\nthree", {300, 100});
    stage.step();
    // None of these three asks for a new parse: \r\n is taken as \n and so gives the text already
    // held, the size is the one in use, and opacity does not touch the layout.
    label->setText("one two\r\nthree");
    label->setFontSize(20);
    label->setOpacity(100);
    EXPECT_FALSE(label->IsNeedStyleFontParse());
    label->setLayoutWidth(60);
    EXPECT_THAT(linesOf(label), ElementsAre("one", "two", "three"));
    label->setText("four");
    // This call comes between the new text and the first look at its lines, and it must not
    // swallow the parse that is still due.
    label->adjustOffsetByVAlign();
    EXPECT_THAT(linesOf(label), ElementsAre("four"));
}

TEST_F(Layout, AutoSizeShrinksToFitAndGrowsBack) {
    CCZ4FontEx* label = add("Grand <style=1,2,3>master</style> of the board", {150, 30}, {}, 24);
    label->setAutoSizeType(kAutoSizeWidth);
    EXPECT_EQ(linesOf(label).size(), 1u);
    EXPECT_NEAR(label->getTextBounding().size.width, 145, 5);
    // Letter 7 is the first "a" of "master" and lies in the styled run, letter 0 before it. Both
    // must shrink by the same factor.
    EXPECT_FLOAT_EQ(lettersOf(label).get(7)->scale, lettersOf(label).get(0)->scale);

    // The copy is taken while the label is shrunk by width. It must keep its own layout through
    // the changes that follow, which the last look at it checks.
    const auto copy = makeRef<CCZ4FontEx>(*label);
    label->setAutoSizeType(kAutoSizeHeight);
    EXPECT_LE(label->getTextBounding().size.height, 30);
    label->setText("<style=1,2,3>9 dan</style>");
    // The short text fits again, so the scale returns to that of the full size, 24 / 32 = 0.75.
    EXPECT_EQ(lettersOf(label).get(0)->scale, 24 / 32.f);
    EXPECT_EQ(label->getFontSize(), 24);
    EXPECT_NEAR(copy->getTextBounding().size.width, 145, 5);

    label->setText(std::string(900, 'W'));
    // Called for its effect: it runs the layout that shrinks the font, so the size can be read
    // afterwards. For a hopelessly long text the shrinking ends between 8 and 9.
    label->getTextBounding();
    EXPECT_NEAR(label->getFontSize(), 8.5, 0.5);
}

TEST_F(Layout, TooLongTextEndsInDots) {
    const std::string text = "<style=1,2,3>0000 0000</style> 0000 0000 0000 0000 0000";
    CCZ4FontEx* label = add("", {110, 50});
    label->setTextCanonical(text, 2);
    // Tags take no room: the limit of two lines is applied to what is seen, while getFullText
    // still gives the text with its tags.
    EXPECT_THAT(linesOf(label), ElementsAre("0000 0000", "0000 000..."));
    EXPECT_EQ(label->getFullText(), text);
    // Lines dropped at a feed leave no dots, unlike a line that is cut in its middle.
    label->setTextCanonical("0\n1\n2\n3", 2);
    EXPECT_EQ(label->getText(), "0\n1");
    label->setTextCanonical("0\n1", 1);
    EXPECT_EQ(label->getText(), "0\n1") << "it fits the box";

    // This overload is given a width and the ending instead of a number of lines.
    label->setTextCanonical("<style=1,2,3>00</style><tooltip=https://example.org>000000</tooltip>", 72, "...");
    EXPECT_THAT(linesOf(label), ElementsAre("0000...")) << "no tag is cut in two";

    // These fields are set directly, without a setter, and take hold with the setText that
    // follows.
    label->m_abbreviate = true;
    label->m_abbreviationWidth = 60;
    label->setText(text);
    EXPECT_THAT(linesOf(label), ElementsAre("000..."));
}

TEST_F(Layout, DotsStandOnlyForWhatDoesNotFit) {
    // Measures up to the right edge of the last letter and not to its advance, so the result is
    // the least width in which the text still fits. The text must not be empty.
    const auto widthOf = [&](const char* text) {
        const cLetterList& letters = lettersOf(add(text));
        const stLetterInfo* last = letters.get(letters.size() - 1);
        return last->x + last->width;
    };
    // Exactly five digits wide. One unit less and two digits give way to the dots, "000...". A
    // space at the end or a change of style on the way must not count as overflow, and where even
    // one digit and the dots have no room, the dots stand alone.
    const float room = widthOf("00000");
    const struct {
        const char* text;
        float width;
        std::vector<std::string> lines;
    } cases[] = {
        {"00000", room, {"00000"}},
        {"00000", room - 1, {"000..."}},
        {"000000", room, {"000..."}},
        {"00000 ", room, {"00000 "}},
        {"<style=1,2,3>000</style>00", room, {"00000"}},
        {"<style=1,2,3>000</style>000", room, {"000..."}},
        {"00000\n000000\n0", room, {"00000", "000..."}},
        {"0", widthOf("0"), {"0"}},
        {"00", widthOf("0"), {"..."}},
        {"，，，，", 45, {"，..."}}, // little ink, much room
        {"W<style=1,2,3>W</style>，0", 65, {"WW..."}},
    };
    for (const auto& [text, width, lines] : cases) {
        CCZ4FontEx* label = add(text, {width, 100});
        // Without word wrap, a line that is too wide has to be abbreviated instead of going on
        // below.
        label->m_wordWrap = false;
        label->m_abbreviate = true;
        label->m_abbreviationWidth = width;
        EXPECT_EQ(linesOf(label), lines) << text << " in " << width;
    }
    const struct {
        const char* text;
        float width;
        int most;
        std::vector<std::string> lines;
    } cuts[] = {
        {"00000 00000 ", room, 2, {"00000", "00000"}}, // the last line fits, though not into the height
        {"00000 00000 0", room, 2, {"00000", "000..."}},
        {"0000000 00 0000", 105, 1, {"0000000..."}},
        {"한글한 글，，，글", 60, 2, {"한글한", "글，..."}},
    };
    for (const auto& [text, width, most, lines] : cuts) {
        // A height of 10 is less than one line, so the text cannot pass as fitting its box and the
        // number of lines decides.
        CCZ4FontEx* label = add("", {width, 10});
        label->setTextCanonical(text, most);
        EXPECT_EQ(linesOf(label), lines) << text << " in " << width;
    }
}

TEST_F(Layout, FixedDigitsTakeTheSameRoom) {
    CCZ4FontEx* label = add("18");
    EXPECT_NE(lettersOf(label).get(0)->width, lettersOf(label).get(1)->width);
    // Gives the digits the width of '8'. It changes the style font in place, and the label must
    // show it without a new text.
    label->getStyleFont().setFixedNumberFontSize('8', true);
    EXPECT_EQ(lettersOf(label).get(0)->width, lettersOf(label).get(1)->width);

    cStyleFont copy = label->getStyleFont();
    // After Clear the copy knows no letters and gives 0 as the advance of a digit, rather than
    // reaching for a font.
    copy.Clear();
    EXPECT_EQ(std::pair(copy.getLetters().size(), copy.letterAdvance('8', true)), std::pair(0, 0.f));
}

TEST(Arabic, LettersTakeTheFormsOfTheirPlaces) {
    // A letter's form follows from its neighbours. Three times U+0628 gives the first, middle and
    // last form, but after alef, which does not join onwards, it stands alone. Lam and alef merge
    // into one sign, with another form when a letter joins from before, and the vowel mark U+064E
    // does not interrupt the joining.
    const std::pair<const char32_t*, const char*> cases[] = {
        {U" \u0628 ", " \uFE8F "},
        {U"\u0628\u0628\u0628", "\uFE91\uFE92\uFE90"},
        {U"\u0627\u0628", "\uFE8D\uFE8F"},
        {U"\u0644\u0627", "\uFEFB"},
        {U"\u0633\u0644\u0627\u0645", "\uFEB3\uFEFC\uFEE1"},
        {U"\u0641\u064A\u0649", "\uFED3\uFEF4\uFEF0"},
        {U"\u0628\u064E\u0628\u064E", "\uFE91\u064E\uFE90\u064E"},
    };
    for (const auto& [text, shaped] : cases)
        EXPECT_EQ(ArabicText::replaceArabicGraphic(text), shaped);
}

TEST_F(Layout, ArabicLinesRunFromRightToLeft) {
    // The right column is what is seen from left to right. Numbers, times and bracketed Latin
    // words keep their inner order while their places are swapped. The last text has marks of
    // direction but no Arabic letter, and stays as it is.
    const std::pair<const char*, const char*> cases[] = {
        {"\u0627\u0628 123", "123 \uFE8F\uFE8D"},
        {"\u0627 12:30: 6.5", "6.5 :12:30 \uFE8D"},
        {"\u0627 (Go, 9 dan) \u0628!", "!\uFE8F (Go, 9 dan) \uFE8D"},
        {"3rd move \u0627", "\uFE8D 3rd move"},
        {"\uFEFF\u061C\u202E3rd move (b)", "\uFEFF\u061C\u202E3rd move (b)"},
    };
    for (const auto& [text, seen] : cases) {
        EXPECT_THAT(linesOf(add(text)), ElementsAre(seen));
        // Shrinking must not turn the line round a second time, so the narrow label has to show
        // the same order.
        CCZ4FontEx* shrunk = add(text, {40, 40});
        shrunk->setAutoSizeType(kAutoSizeWidth);
        EXPECT_THAT(linesOf(shrunk), ElementsAre(seen));
    }
    EXPECT_THAT(linesOf(add("\u0627 (Go)\n1", {200, 100})), ElementsAre("(Go) \uFE8D", "1"));
    // Broken into single letters, a form looks back over the break but not ahead: the first letter
    // stands alone and the two others take the last form.
    EXPECT_THAT(linesOf(add("\u0628\u0628\u0628", {1, 100})), ElementsAre("\uFE8F", "\uFE90", "\uFE90"));
}

} // namespace
