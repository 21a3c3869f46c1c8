/*
 * Turns a UTF-8 text into placed characters and lines. Each paragraph between line feeds is
 * consumed from the front: findBreak decides how much fits, addLine places it, and the baseline
 * drops before the rest is tried. Both helpers measure with FTFont::Advance, so their widths
 * agree. The box comes last, from the finished lines.
 */
#include "z4/font/FTLayout.h"

#include "z4/font/FTFont.h"
#include "z4/text/Z4StringConvert.h"

#include <algorithm>
#include <cmath>
#include <string>

namespace {

/// A text must fit a line of its own measured width, though that was scaled there and back.
constexpr float kRoundingSlack = 0.01f;

bool isSpace(char32_t character) {
    constexpr char32_t kIdeographicSpace = 0x3000;
    return character == U' ' || character == U'\t' || character == kIdeographicSpace;
}

} // namespace

FTLayout::Text FTLayout::place(std::string_view text, float lineLength, int alignment, float lineSpacing) const {
    const std::u32string characters = Z4StringConvert::Utf8ToUtf32(text);
    Text placed;
    placed.letters.reserve(characters.size());
    float baseline = 0;
    // The `<=` gives a line even to an empty text or after a final line feed: "a\n" has size 2,
    // and start 2 adds an empty second line.
    for (size_t start = 0; start <= characters.size();) {
        const size_t end = std::min(characters.find(U'\n', start), characters.size());
        std::u32string_view paragraph = std::u32string_view(characters).substr(start, end - start);
        do {
            const Break at = findBreak(paragraph, lineLength);
            const bool keepsSpaces = alignment == kJustified && at.next == paragraph.size();
            addLine(placed, paragraph.substr(0, at.end), lineLength, keepsSpaces ? kLeft : alignment, baseline);
            baseline -= m_font.LineHeight() * lineSpacing;
            paragraph.remove_prefix(at.next);
        } while (!paragraph.empty());
        start = end + 1;
    }
    if (characters.empty())
        return placed;

    // Starting from a real line, not from 0, keeps the box tight around centred or right-aligned
    // text.
    const float left = placed.lines.front().start.x;
    placed.box = {{left, placed.lines.back().start.y + m_font.Descender()}, {left, m_font.Ascender()}};
    for (const Line& line : placed.lines) {
        placed.box.lower.x = std::min(placed.box.lower.x, line.start.x);
        placed.box.upper.x = std::max(placed.box.upper.x, line.start.x + line.width);
    }
    return placed;
}

FTLayout::Break FTLayout::findBreak(std::u32string_view paragraph, float lineLength) const {
    // The first character that does not fit; a line always takes one.
    size_t end = 0;
    for (float pen = 0; end < paragraph.size(); ++end) {
        pen += m_font.Advance(paragraph[end]);
        if (pen > lineLength + kRoundingSlack && end > 0)
            break;
    }
    if (end == paragraph.size())
        return {end, end};

    if (m_useWordBreak && !isSpace(paragraph[end])) {
        size_t wordStart = end;
        while (wordStart > 0 && !isSpace(paragraph[wordStart - 1]))
            --wordStart;
        // With no earlier word on the line, the word is split at `end`. This also keeps `next`
        // above 0, without which place would never finish.
        if (!std::ranges::all_of(paragraph.substr(0, wordStart), isSpace))
            end = wordStart;
    }
    // With advances of 1 and a length of 4, "ab cd" overflows at d, goes back to c and yields end
    // 2, next 3: neither line gets the space.
    size_t next = end;
    while (next < paragraph.size() && isSpace(paragraph[next]))
        ++next;
    while (end > 0 && isSpace(paragraph[end - 1]))
        --end;
    return {end, next};
}

void FTLayout::addLine(Text& placed, std::u32string_view line, float lineLength, int alignment,
                       float baseline) const {
    float width = 0;
    for (const char32_t character : line)
        width += m_font.Advance(character);
    // An endless line has no spare room; otherwise centred text would start at infinity.
    const float spare = std::isfinite(lineLength) ? lineLength - width : 0;
    const auto spaces = std::ranges::count_if(line, isSpace);
    // A width of 80 in a length of 100 with 4 spaces adds 5 to each space.
    const float stretch = alignment == kJustified && spaces > 0 ? spare / static_cast<float>(spaces) : 0;
    const float left = alignment == kCentre ? spare / 2 : alignment == kRight ? spare : 0;

    float pen = left;
    for (const char32_t character : line) {
        placed.letters.push_back({character, {pen, baseline}});
        pen += m_font.Advance(character) + (isSpace(character) ? stretch : 0);
    }
    placed.lines.push_back({{left, baseline}, pen - left});
}
