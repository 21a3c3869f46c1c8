// Breaking letters into lines and placing them.

#include "text/ArabicText.h"
#include "text/CCZ4FontEx.h"
#include "text/cStyleFont.h"

#include <algorithm>
#include <limits>

using mirel2d::CCZ4Font;

namespace {

constexpr float kNoLimit = std::numeric_limits<float>::infinity();
constexpr int kDots = 3;

// These labels fit their width by a smaller font, so findLineEnd() gives them no wrap width.
bool shrinksInsteadOfWrapping(const CCZ4FontEx& label) {
    return label.getAutoSizeType() == kAutoSizeWidth || label.getAutoSizeType() == kAutoSizeBoth;
}

} // namespace

float cStyleFont::GetAbbreviationWidth() const {
    stLetterInfo dot{.code = U'.'};
    updateLetterInfoData(dot);
    return kDots * dot.advance;
}

void cStyleFont::adjustLayout() {
    // The lines add themselves to these values one after another, so each layout has to start from
    // zero.
    m_text.verticalOffset = 0;
    m_text.bounding = {};
    m_text.hasInk = false;
    if (!isReady())
        return;
    // The parsed letters are measured before they are copied, because findLineEnd() reads their
    // advances while the copy is hidden, reordered and cut.
    for (stLetterInfo& letter : m_text.parsed)
        updateLetterInfoData(letter);
    m_text.letters = m_text.parsed;

    if (m_owner->isLayoutEnabled()) {
        breakIntoLines();
        m_text.verticalOffset = verticalOffsetForAlignment();
    } else {
        // Without a layout box the text is one line from x = 0 on its baseline, and a line feed
        // does not break it.
        adjustLine(kLineOnly, 0, m_text.letters.size() - 1);
    }
    setDirtyZ4FontRenderState();
}

/// A line that reaches beyond `mostWidth` ends at the last letter in whose place three dots fit.
cStyleFont::LineEnd cStyleFont::findLineEnd(int first, float mostWidth) const {
    const CCZ4FontEx& label = *m_owner;
    const float wrapWidth =
        label.m_wordWrap && !shrinksInsteadOfWrapping(label) ? label.getLayoutWidth() : kNoLimit;
    // With a limit of 100 and dots 12 wide, the dots replace the text from the last letter that
    // starts at 88 or before. If the dots alone are too wide, dotsStart stays at the first letter.
    const float lastPlaceForDots = mostWidth - GetAbbreviationWidth();
    float pen = 0;
    int wordStart = first;
    int dotsStart = first;
    for (int index = first; const stLetterInfo* letter = m_text.parsed.get(index); ++index) {
        // Tested before any width, so a line feed ends its line even past the limit. It belongs to
        // the line it ends.
        if (letter->code == U'\n')
            return {kLineFeed, index + 1};
        const bool takesRoom = letter->advance > 0;
        // The last letter counts with its ink and not its advance, so the gap behind it cannot
        // force a break. A letter without advance adds nothing and never causes a wrap.
        const float extent = takesRoom ? pen + letter->width : pen;
        if (pen <= lastPlaceForDots)
            dotsStart = index;
        if (extent > mostWidth) {
            if (letter->notDrawn)
                continue; // at the end of the text nobody misses it
            return {kLineAbbreviated, dotsStart};
        }
        // With letters 10 wide and a wrap width of 35, "ab cd" overflows at 'c' (30 + 10) and
        // breaks at index 3, after the space. "abcd" has no space to go back to and breaks before
        // 'd', also at index 3.
        if (letter->code == U' ')
            wordStart = index + 1;
        // A line always takes its first letter.
        if (takesRoom && extent > wrapWidth && index > first)
            return wordStart > first ? LineEnd{kLineAtSpace, wordStart} : LineEnd{kLineInWord, index};
        // A negative advance must not move the pen back.
        pen += std::max(letter->advance, 0.0f);
    }
    return {kLineLast, m_text.parsed.size()};
}

// Line ends are found in the parsed letters but applied to the copy. The indices agree because the
// copy changes only within finished lines until abbreviateFrom() cuts it, and that cut ends the
// loop.
void cStyleFont::breakIntoLines() {
    const CCZ4FontEx& label = *m_owner;
    // The limit holds for each line, and the first one to exceed it ends the whole text; the lines
    // after it are dropped.
    const float mostWidth = label.m_abbreviate ? label.m_abbreviationWidth : kNoLimit;
    for (int first = 0;;) {
        const auto [kind, next] = findLineEnd(first, mostWidth);
        if (kind == kLineAbbreviated)
            abbreviateFrom(next);
        // The size is read after the cut, so the dots are part of the line. A text ending in a
        // line feed arrives here with an empty last line, which still adds its height once there
        // was ink.
        if (kind == kLineAbbreviated || kind == kLineLast)
            return adjustLine(kLineLast, first, m_text.letters.size() - 1);
        // The space or line feed that ended the line is to take no room, but a line broken inside
        // a word ends in a real letter. This must be set before adjustLine() measures the line.
        m_text.letters.get(next - 1)->hidden = kind != kLineInWord;
        adjustLine(kind, first, next - 1);
        first = next;
    }
}

// Drops the letters from `index` on, so with index 5 the dots stand at 5, 6 and 7. They were not
// in the parsed list and have to be measured here.
void cStyleFont::abbreviateFrom(int index) {
    m_text.letters.popAfterAll(index);
    for (int dot = 0; dot < kDots; ++dot) {
        m_text.letters.push(U'.', kNoStyle, true, kNoStyle);
        updateLetterInfoData(*m_text.letters.get(index + dot));
    }
}

// Reads only the parsed letters, so the current layout stays as it is, but a layout must have
// measured them before.
std::optional<std::string> cStyleFont::cutToLines(int lines) const {
    if (!isReady())
        return std::nullopt;
    int first = 0;
    for (int line = 1; line < lines && first < m_text.parsed.size(); ++line)
        first = findLineEnd(first, kNoLimit).next;
    // The lines before this one wrapped freely. Here the layout width is the hard limit, tested
    // ahead of wrapping, so a line that is too long comes back as abbreviated.
    const auto [kind, next] = findLineEnd(first, m_owner->getLayoutWidth());
    if (kind == kLineLast)
        return std::nullopt;
    // After a line feed, `next` is two past the last letter to keep, and no dots are added.
    return kind == kLineFeed ? m_text.parsed.text(0, next - 2) : m_text.parsed.text(0, next - 1).append(kDots, '.');
}

// Reordering can change letters and their measures, so it goes first. The bounds follow, as they
// move the baseline on which updateLetterInfo() then places the line.
void cStyleFont::adjustLine(eLine kind, int first, int last) {
    if (m_text.rightToLeft)
        orderRightToLeft(kind, first, last);
    addBoundingInfoWithNextLine(first, last);
    updateLetterInfo(first, last);
}

void cStyleFont::orderRightToLeft(eLine kind, int first, int last) {
    // A line feed at the end would count as a left-to-right letter, and draw the punctuation before it into its
    // run.
    const std::span<stLetterInfo> line = m_text.letters.range(first, kind == kLineFeed ? last - 1 : last);
    // The next letter has moved to another line, so this one takes its end form. It has to happen
    // while the line is still in reading order and back() is the last letter read.
    if (kind == kLineInWord)
        line.back().code = ArabicText::arabicEndGraphicLetter(line.back().code);
    ArabicText::relocationArabic(line);
    // Their codes may have changed, and with them font, box and advance.
    for (stLetterInfo& letter : line)
        updateLetterInfoData(letter);
}

void cStyleFont::addBoundingInfoWithNextLine(int first, int last) {
    const CCZ4FontEx& label = *m_owner;
    const float mainHeight = fontLineHeight(true);
    const float subHeight = fontLineHeight(false);
    const stLetterInfo* leftmost = nullptr;
    const stLetterInfo* rightmost = nullptr;
    float width = 0, top = 0, bottom = 0, height = 0;
    for (const stLetterInfo& letter : m_text.letters.range(first, last)) {
        if (letter.hidden)
            continue;
        const float low = letter.box.lower.y * letter.scale;
        // Starts from the first visible letter and not from 0, so a line whose ink hangs above the
        // baseline gets a positive bottom.
        bottom = leftmost ? std::min(bottom, low) : low;
        top = std::max(top, letter.box.upper.y * letter.scale);
        height = std::max(height, letter.scale * (letter.inBaseFont ? mainHeight : subHeight));
        // The sum of advances is trimmed to the ink below. Two letters of advance 10, the first
        // with ink from 1 and the last with ink up to 8, give 20 + 8 - 10 - 1 = 17.
        width += letter.advance;
        leftmost = leftmost ? leftmost : &letter;
        rightmost = &letter;
    }
    // In a box, the width is that of the ink.
    if (label.isLayoutEnabled() && leftmost)
        width += rightmost->box.upper.x * rightmost->scale - rightmost->advance -
                 leftmost->box.lower.x * leftmost->scale;

    stBoundingInfo& bounding = m_text.bounding;
    bounding.width = std::max(bounding.width, width);
    // Overwritten by each line, so the last one's value remains.
    bounding.bottom = bottom;
    // Blank lines before the first ink take no height, and the first line with ink sets the top.
    // After that, each line adds its tallest font line times the spacing, and a line with nothing
    // visible counts with the label's own font.
    if (m_text.hasInk) {
        bounding.lineHeights +=
            (height > 0 ? height : label.getFontScale() * mainHeight) * label.getLayoutLineSpacing();
    } else {
        bounding.top = top;
        m_text.hasInk = top > 0 || bottom < 0;
    }
}

float cStyleFont::drawWidth(int first, int last) const {
    float pen = 0, width = 0;
    for (const stLetterInfo& letter : m_text.letters.range(first, last)) {
        if (letter.hidden)
            continue;
        // A space in last place adds no room: "a b " with advances of 10 is 30 wide, not 40.
        width = letter.notDrawn ? pen : pen + letter.advance;
        pen += letter.advance;
    }
    return width;
}

void cStyleFont::updateLetterInfo(int first, int last) {
    const CCZ4FontEx& label = *m_owner;
    float x = 0;
    if (label.isLayoutEnabled()) {
        // A layout width of 100 and a line of 60 leave 40, so the line starts at 40 when aligned
        // right and at 20 when centred.
        const float spare = label.getLayoutWidth() - drawWidth(first, last);
        const CCZ4Font::TextAlignment alignment = label.getLayoutAlignment();
        x = alignment == CCZ4Font::kAlignRight ? spare : alignment == CCZ4Font::kAlignCenter ? spare / 2 : 0;
    }
    for (stLetterInfo& letter : m_text.letters.range(first, last)) {
        letter.x = x;
        // By now lineHeights includes this line, so it is the distance down from the first
        // baseline.
        letter.y = -m_text.bounding.lineHeights;
        x += letter.hidden ? 0 : letter.advance;
    }
}

float cStyleFont::verticalOffsetForAlignment() const {
    const CCZ4FontEx& label = *m_owner;
    const stBoundingInfo& bounding = m_text.bounding;
    switch (label.getVertAlignment()) {
    case CCZ4Font::kVertTop:
        // Puts the top of the first line's ink on the upper edge: height 100 and top 15 give a
        // baseline at 85.
        return label.getLayoutHeight() - bounding.top;
    case CCZ4Font::kVertBottom:
        // Puts the bottom of the last line's ink at 0: with 40 between the baselines and a bottom
        // of -5, the first baseline is at 45 and the last at 5.
        return bounding.lineHeights - bounding.bottom;
    case CCZ4Font::kVertCenter: {
        // By the font's line and not by the ink, so that "Play" and "Rank" on neighbouring buttons share a baseline
        // and a text does not hop while it is typed.
        const float middle = (face(true).Ascender() + face(true).Descender()) / 2 * label.getFontScale();
        // Centres the baselines as a group: height 100, 40 between the baselines and a middle of 5
        // give 65, so they lie at 65 and 25, and their mean plus 5 is 50.
        return (label.getLayoutHeight() + bounding.lineHeights) / 2 - middle;
    }
    default:
        return 0;
    }
}

mirel2d::Rect cStyleFont::getBounding() const {
    const stBoundingInfo& bounding = m_text.bounding;
    // The y is the first baseline, not an edge of the ink. The height runs from the first line's
    // top to the last line's bottom: 15 + 40 + 5 = 60.
    return {0, m_text.verticalOffset, bounding.width, bounding.top + bounding.lineHeights - bounding.bottom};
}
