/*
 * Separates marked-up text into letters, styles, underlines and links in a single pass. At each
 * '<' the parser tries the known tags; whatever is not taken as a tag becomes a letter that stores
 * the indexes of the innermost open style and underline. Closing a tag only pops an index, so the
 * entry stays in the result for the letters that refer to it. Links hold ranges of letter
 * positions, completed when they are closed or the text ends.
 */
#include "text/MarkUp.h"

#include "LeadingNumber.h"
#include "STRINGUTIL.h"
#include "text/cStringTable.h"
#include "z4/text/Z4StringConvert.h"

#include <algorithm>
#include <cstdint>
#include <optional>

using mirel2d::Color4B;

namespace {

constexpr Color4B kLinkColor{100, 100, 200, 255};

std::vector<int> numbersOf(std::string_view arguments) {
    std::vector<int> numbers;
    for (const std::string& piece : STRINGUTIL::Split(std::string(arguments), ","))
        numbers.push_back(leadingInt(piece));
    return numbers;
}

/// Only the low byte of each number counts.
Color4B colorOf(int red, int green, int blue, int alpha = 255) {
    // 256 becomes 0, 300 becomes 44 and -1 becomes 255.
    const auto byte = [](int number) { return static_cast<std::uint8_t>(number); };
    return {byte(red), byte(green), byte(blue), byte(alpha)};
}

/// Nothing unless there are exactly three numbers.
std::optional<Color4B> colorOf(std::string_view arguments) {
    const std::vector<int> numbers = numbersOf(arguments);
    if (numbers.size() != 3)
        return std::nullopt;
    return colorOf(numbers[0], numbers[1], numbers[2]);
}

/// The styles that are open, the innermost on top.
class OpenStyles {
public:
    void open(int index) { m_indexes.push_back(index); }
    void close() {
        // A closing tag with nothing open is ignored.
        if (!m_indexes.empty())
            m_indexes.pop_back();
    }
    int current() const { return m_indexes.empty() ? kNoStyle : m_indexes.back(); }

private:
    std::vector<int> m_indexes;
};

class Parser {
public:
    Parser(std::string_view text, const MarkUpOptions& options) : m_rest(text), m_options(options) {}

    MarkUp run() && {
        while (!m_rest.empty()) {
            if (m_rest.front() != '<' || !takeTag())
                takeLetter();
        }
        endLinks();
        return std::move(m_result);
    }

    /// Gives the text from its first letter on.
    std::string_view skipTags() && {
        while (takeTag()) {
        }
        return m_rest;
    }

private:
    void takeLetter() {
        size_t length = 0;
        const char32_t code = Z4StringConvert::NextCharacter(m_rest, length);
        m_rest.remove_prefix(length);
        // inBaseFont must be set for any text that has letters, since an empty std::function
        // throws when called.
        m_result.letters.push(code, m_styles.current(), m_options.inBaseFont(code), m_underlines.current());
    }

    bool take(std::string_view word) {
        const bool found = m_rest.starts_with(word);
        if (found)
            m_rest.remove_prefix(word.size());
        return found;
    }

    /// Takes an opening tag that has its end, and gives what stands between the two.
    std::optional<std::string_view> takeOpening(std::string_view start, std::string_view last) {
        // The first end mark after the start closes the tag, however far away. Without one nothing
        // is consumed, and the caller goes on to its next test.
        const size_t end = m_rest.starts_with(start) ? m_rest.find(last) : m_rest.npos;
        if (end == m_rest.npos)
            return std::nullopt;
        const std::string_view arguments = m_rest.substr(start.size(), end - start.size());
        m_rest.remove_prefix(end + last.size());
        return arguments;
    }

    bool takeTag() {
        // The tests consume what they match, so their order counts: an underline with its end mark
        // has to be tried before the bare start, or the '>' would be left behind as text.
        if (const auto arguments = takeOpening(STYLE_BEGIN_START, STYLE_BEGIN_LAST))
            openStyle(colorOf(*arguments));
        else if (take(STYLE_END))
            m_styles.close();
        else if (m_options.stylesOnly)
            return false;
        else if (const auto link = takeOpening(TOOLTIP_BEGIN_START, TOOLTIP_BEGIN_LAST))
            openTooltip(*link);
        else if (take(TOOLTIP_END))
            closeTooltip();
        else if (const auto bar = takeOpening(UNDERLINE_BEGIN_START, UNDERLINE_BEGIN_LAST))
            openUnderline(*bar);
        else if (take(UNDERLINE_BEGIN_START))
            openUnderline({});
        else if (take(UNDERLINE_END))
            m_underlines.close();
        else
            return false;
        return true;
    }

    void openStyle(std::optional<Color4B> color) {
        if (!color)
            return;
        _stringTableData entry;
        entry.color = *color;
        // Clamped first because converting a float outside the target's range is undefined; 70000
        // becomes 65535.
        entry.fontSize = static_cast<std::uint16_t>(std::clamp<float>(m_options.fontSize, 0, UINT16_MAX));
        m_styles.open(m_result.styles.push(entry, m_options.glyphSize));
    }

    /// The arguments are none, or "=" and five numbers.
    void openUnderline(std::string_view arguments) {
        stUnderLineStyle style;
        // The first four numbers are the colour with its alpha, the fifth is the size. Any other
        // count leaves the default style, which is still opened, so the closing tag has its own
        // entry to pop.
        if (arguments.starts_with('=')) {
            if (const std::vector<int> numbers = numbersOf(arguments.substr(1)); numbers.size() == 5)
                style = {colorOf(numbers[0], numbers[1], numbers[2], numbers[3]), numbers[4]};
        }
        m_underlines.open(m_result.underlines.push(style.size, style.color));
    }

    void openTooltip(std::string_view arguments) {
        if (m_options.ignoreTooltips)
            return;
        const std::string_view address = arguments.substr(0, arguments.find(','));
        // The link starts at the next letter to be pushed; -1 stands until endLinks fills in the
        // last one.
        m_result.links.push_back({{m_result.letters.size(), -1}, std::string(address)});

        // Steps over the comma. Without one the address is the whole argument, and the minimum
        // keeps substr from throwing on a start past the end: for "abc" it gives 3, not 4.
        const std::string_view colorText = arguments.substr(std::min(address.size() + 1, arguments.size()));
        const std::optional<Color4B> color = colorText.empty() ? kLinkColor : colorOf(colorText);
        openStyle(color);
        if (m_options.underlineTooltips)
            m_underlines.open(m_result.underlines.push(1, color.value_or(kLinkColor)));
    }

    void closeTooltip() {
        if (m_options.ignoreTooltips)
            return;
        endLinks();
        m_styles.close();
        if (m_options.underlineTooltips)
            m_underlines.close();
    }

    /// Links do not nest: the first closing tag ends all that are open.
    void endLinks() {
        // m_endedLinks keeps finished links from being stretched later. A link opened at position
        // 5 and closed when there are 8 letters covers 5 to 7; an empty one ends just before its
        // start.
        for (; m_endedLinks < m_result.links.size(); ++m_endedLinks)
            m_result.links[m_endedLinks].letters.last = m_result.letters.size() - 1;
    }

    std::string_view m_rest;
    const MarkUpOptions& m_options;
    MarkUp m_result;
    OpenStyles m_styles;
    OpenStyles m_underlines;
    size_t m_endedLinks = 0;
};

} // namespace

MarkUp MarkUp::parse(std::string_view utf8, const MarkUpOptions& options) {
    return Parser(utf8, options).run();
}

size_t MarkUp::leadingTagsLength(std::string_view utf8) {
    // The parser only refers to the temporary options, which live until this expression ends, so
    // it must not be kept in a variable. A text of 17 bytes with 2 left after its tags gives 15.
    return utf8.size() - Parser(utf8, {}).skipTags().size();
}
