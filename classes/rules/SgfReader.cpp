/*
 * Builds a record's tree from SGF text in a single pass. CSgf::InputSgf cuts the text and gives it
 * to a Tokenizer, which splits it into parentheses, node starts and properties; Reader pulls these
 * one at a time and adds elements at the record's current position. An opening parenthesis saves
 * that position and its closing one goes back to it, so variations branch from the same element.
 * Tokens are views into the text, which must outlive the reading, and a property's name and values
 * last only until the next token. The first error ends the reading.
 */
#include "LeadingNumber.h"
#include "mirel2d/base/Log.h"
#include "rules/CSgf.h"
#include "rules/SgfProperty.h"

#include <algorithm>
#include <optional>

namespace {

/// Null, or what is wrong with the text.
using Error = const char*;
constexpr Error kBadToken = "a bad token";
constexpr Error kBadArgument = "a bad argument";
constexpr Error kBadPosition = "a bad board position";

/// Some servers open a variation for every move, so real records nest hundreds deep.
constexpr std::size_t kMaxNesting = 10'000;
/// A rectangle makes hundreds of elements of seven bytes; without a limit a small text could use up all memory.
constexpr std::size_t kMaxElements = 1'000'000;
/// Labels that follow their node's variations are against the format. We take a few; each has to move them all.
constexpr int kMaxLateLabels = 100;
constexpr std::size_t kMaxIntLength = 10;
// Longer than for integers, as a time may carry a fraction.
constexpr std::size_t kMaxRealLength = 20;

// The position in this list goes into the element's text, so reordering changes what is stored:
// "AGA" becomes "goRules : 3".
constexpr std::string_view kRuleNames[] = {"Chinese", "Japanese", "Ing", "AGA", "New Zealand", "Tibetan"};

// The range from tab to carriage return takes in line feed, vertical tab and form feed.
constexpr bool isSpace(char c) {
    return c == ' ' || (c >= '\t' && c <= '\r');
}
constexpr bool isLower(char c) {
    return c >= 'a' && c <= 'z';
}

// Drops each escaping backslash and keeps the character after it, whatever it is: "a\]b" becomes
// "a]b" and "\\" a single backslash.
std::string unescaped(std::string_view value) {
    std::string text;
    text.reserve(value.size());
    for (std::size_t i = 0; i < value.size(); ++i) {
        // The increment steps over the backslash; one at the very end has nothing to keep and is
        // dropped.
        if (value[i] == '\\' && ++i == value.size())
            break;
        text += value[i];
    }
    return text;
}

bool startsWithPoint(std::string_view value) {
    return value.size() >= 2 && isLower(value[0]) && isLower(value[1]);
}

/// A value that names no point, one point, or two with a colon between them.
struct PointValue {
    std::string_view first;
    std::string_view second;

    // "dd" is one point and "aa:cc" two. An empty value and "tt" name none, which for a move means
    // a pass. Any other shape gives nullopt, which the callers report as a bad position.
    static std::optional<PointValue> parse(std::string_view value) {
        if (value.empty() || value == "tt")
            return PointValue{};
        if (startsWithPoint(value) && value.size() == 2)
            return PointValue{value, {}};
        if (startsWithPoint(value) && value.size() == 5 && value[2] == ':')
            return PointValue{value.substr(0, 2), value.substr(3)};
        return std::nullopt;
    }
};

// For a whole record enterGame comes first; FindRaw goes straight to GetToken, since it splits a
// lone property without parentheses.
class Tokenizer {
public:
    enum class Token { Bad, Open, Close, Node, Property };

    explicit Tokenizer(std::string_view text) : m_text(text) {}

    /// Steps into the first game and over the ";" of its first node. False when the text ends before anything
    /// follows.
    bool enterGame() {
        const std::size_t open = m_text.find('(');
        if (open == std::string_view::npos)
            return false;
        m_at = open + 1;
        skipSpace();
        // The reader makes no element for this ";": the record's current element already stands
        // for the first node.
        return ++m_at < m_text.size();
    }

    // At the end of the text there is no name or no value, so the answer is Bad. A record that
    // lacks its last ")" is therefore refused.
    Token GetToken() {
        m_start = m_at;
        m_nameLength = 0;
        for (; m_at < m_text.size() && m_text[m_at] != '['; ++m_at) {
            const char c = m_text[m_at];
            // These have a meaning of their own only before a name has begun.
            if (m_nameLength == 0 && (c == '(' || c == ')' || c == ';')) {
                ++m_at;
                return c == '(' ? Token::Open : c == ')' ? Token::Close : Token::Node;
            }
            // Old records spell names out, as in "AddBlack"; only the capitals count.
            if (isLower(c) || isSpace(c))
                continue;
            // A third counted character would overrun the buffer.
            if (m_nameLength == sizeof m_name)
                return Token::Bad;
            m_name[m_nameLength++] = c;
        }
        return m_nameLength > 0 && readValues() ? Token::Property : Token::Bad;
    }

    // Of the last property.
    std::string_view name() const { return {m_name, m_nameLength}; }
    /// At least one; without their brackets, still escaped.
    const std::vector<std::string_view>& values() const { return m_values; }
    // Ends at the last closing bracket, without the spaces after it, so that an unknown property
    // can be kept as it was written.
    std::string_view whole() const { return m_text.substr(m_start, m_end - m_start); }

private:
    void skipSpace() {
        while (m_at < m_text.size() && isSpace(m_text[m_at]))
            ++m_at;
    }

    bool readValues() {
        m_values.clear();
        while (m_at < m_text.size() && m_text[m_at] == '[') {
            const std::size_t begin = ++m_at;
            // An escaped character is stepped over together with its backslash, so "\]" does not
            // end the value. A backslash at the very end carries m_at past the text, which is why
            // the test below is >= and not ==.
            while (m_at < m_text.size() && m_text[m_at] != ']')
                m_at += m_text[m_at] == '\\' ? 2 : 1;
            // An unclosed value is dropped. Those before it still count, but the next token is
            // then Bad.
            if (m_at >= m_text.size())
                break;
            m_values.push_back(m_text.substr(begin, m_at - begin));
            m_end = ++m_at;
            skipSpace();
        }
        return !m_values.empty();
    }

    std::string_view m_text;
    std::size_t m_at = 0;
    std::size_t m_start = 0;
    std::size_t m_end = 0;
    char m_name[2]{};
    std::size_t m_nameLength = 0;
    std::vector<std::string_view> m_values;
};

/// A node may be as long as the text, so the reader remembers the elements that it comes back to; searching for
/// them each time would let a small text take hours.
class Reader {
public:
    // A comment that the starting node already has is taken up, so that further text joins it.
    Reader(CSgf& record, Tokenizer& tokens)
        : m_record(record), m_tokens(tokens), m_comment(CSgf::FindTypeInNode(record.GetCurrent(), SGF_COMMENT)) {}

    /// Reads up to and including the ")" that closes the game.
    Error ReadSgf() {
        using enum Tokenizer::Token;
        // A list instead of recursion, so deep nesting does not use up the stack.
        std::vector<BranchPoint> branchPoints;
        // Checked once per token; readPoints, which can make many elements from one token, looks
        // at the limit itself.
        while (m_record.GetElementCount() <= kMaxElements) {
            switch (m_tokens.GetToken()) {
            case Bad:
                return kBadToken;
            case Open:
                if (branchPoints.size() == kMaxNesting)
                    return kBadToken;
                branchPoints.push_back({m_record.GetCurrent(), m_comment});
                break;
            case Close:
                // With no variation open, this ")" is the game's own. Whatever follows it is not
                // read.
                if (branchPoints.empty())
                    return nullptr;
                returnTo(branchPoints.back());
                branchPoints.pop_back();
                break;
            case Node:
                startNode();
                break;
            case Property:
                if (const Error error = readProperty())
                    return error;
                break;
            }
        }
        return kBadToken;
    }

private:
    struct BranchPoint {
        tagSGF_ELEM* element;
        tagSGF_ELEM* comment;
    };

    // Only the node itself is added under SGF_INSERT_LAST; the mode is set back for the properties
    // that follow. The previous node's comment must be forgotten, or this node's text would be
    // joined to it.
    void startNode() {
        m_record.SetInsertMode(SGF_INSERT_LAST);
        m_record.addNode();
        m_record.SetInsertMode(SGF_INSERT_FIRST);
        m_comment = nullptr;
    }

    void returnTo(BranchPoint branchPoint) {
        // Game information in the variation may have lengthened the first node; the next one branches below it.
        tagSGF_ELEM* element = branchPoint.element;
        // Goes down while the only child is game information. Where the line ends or branches
        // onlyChild() is null, which the list never holds, so the loop stops there.
        while (std::ranges::count(m_gameInfo, element->onlyChild()) > 0)
            element = element->onlyChild();
        // Makes the first variation the one that InputSgf follows at the end, whichever was read
        // last.
        element->activeChild = element->firstChild;
        m_record.SetCurrent(element);
        m_comment = branchPoint.comment;
    }

    // One element serves each type and colour, wherever in the text the property stands, so a
    // later PB replaces the text of an earlier one. The record is asked only the first time.
    tagSGF_ELEM& gameInfo(const SgfProperty& property) {
        for (tagSGF_ELEM* element : m_gameInfo)
            if (element->type == property.type && element->value == property.colour)
                return *element;
        return *m_gameInfo.emplace_back(&m_record.gameInfo(property.type, property.colour));
    }

    Error readProperty() {
        const std::string_view name = m_tokens.name();
        // Lists fetch all their values from the tokenizer; the other forms use just this first
        // one.
        if (const SgfProperty* property = SgfProperty::named(name))
            return read(*property, m_tokens.values().front());
        // WriteString writes these two itself, so keeping them would put them in the output twice.
        // Other unknown properties are stored whole and written back unchanged.
        if (name != "GM" && name != "FF")
            m_record.addCSElem(SGF_RAW, 0, m_tokens.whole());
        return nullptr;
    }

    Error read(const SgfProperty& property, std::string_view value) {
        using enum SgfForm;
        switch (property.form) {
        case Move:
            return readMove(property.colour, value);
        case Points:
        case Letters:
            return readPoints(property);
        case Labels:
            return readLabels();
        case Size:
        case Handicap:
        case Count:
            return readInteger(property, value);
        case Seconds:
            return readSeconds(property, value);
        case Colour:
            return readTurn(unescaped(value));
        case Rules:
            readRules(unescaped(value));
            break;
        case Komi:
            gameInfo(property).secondValue = toHalfPoints(leadingFloat(unescaped(value)));
            break;
        case GameText:
            gameInfo(property).text = unescaped(value);
            break;
        case Flag:
            m_record.ElemCreate(property.type);
            break;
        case Title:
        case Text:
            if (property.form == Text || !value.empty())
                readText(property.type, unescaped(value));
            break;
        }
        return nullptr;
    }

    // A second C in the same node is joined to the first, which m_comment remembers. Other texts
    // get an element each.
    void readText(SgfType type, std::string_view text) {
        if (type != SGF_COMMENT)
            m_record.addCSElem(type, 0, text);
        else if (m_comment)
            CSgf::joinComment(*m_comment, text);
        else
            m_comment = m_record.addCLSElem(type, 0, {}, text);
    }

    Error readMove(int colour, std::string_view value) {
        const auto point = PointValue::parse(value);
        if (!point)
            return kBadPosition;
        if (point->first.empty())
            m_record.addCElem(SGF_PASS, colour);
        else if (point->second.empty())
            m_record.move(colour, point->first);
        else
            m_record.move(colour, std::string(point->first).append(point->second).c_str());
        return nullptr;
    }

    // Each value gives a point or a filled rectangle: "aa:cc" makes 3 by 3, so nine elements,
    // column by column.
    Error readPoints(const SgfProperty& property) {
        constexpr int alphabet = 26;
        // Runs on over the whole list, not per value, so "L[aa][bb]" gives A and B; the 27th point
        // is A again.
        int made = 0;
        for (const std::string_view value : m_tokens.values()) {
            const auto corners = PointValue::parse(value);
            if (!corners)
                return kBadPosition;
            if (corners->first.empty())
                continue;
            const tagPOINTTTYPE from = SgfLetters(corners->first).point();
            const tagPOINTTTYPE to = corners->second.empty() ? from : SgfLetters(corners->second).point();
            // Corners in the wrong order end the list without an error, and the points made so far
            // stay. Past the element limit the list ends as well, and ReadSgf then refuses the
            // record.
            if (to.x < from.x || to.y < from.y || m_record.GetElementCount() > kMaxElements)
                break;
            // PointValue::parse checks the letters of the first corner only. In the second, the
            // character after "z" would give 26, one beyond the last column.
            if (to.x >= alphabet || to.y >= alphabet)
                return kBadPosition;
            for (int x = from.x; x <= to.x; ++x)
                for (int y = from.y; y <= to.y; ++y) {
                    tagSGF_ELEM* element = m_record.addCLElem(property.type, property.colour, {x, y});
                    if (property.form == SgfForm::Letters)
                        element->text = static_cast<char>('A' + made++ % alphabet);
                }
        }
        return nullptr;
    }

    Error readLabels() {
        for (const std::string_view value : m_tokens.values()) {
            // The text may be empty, as in "aa:", and may hold further colons, since only the
            // third character is tested.
            if (!startsWithPoint(value) || value.size() < 3 || value[2] != ':')
                return kBadPosition;
            // Counted over the whole record, not per node.
            if (m_record.GetCurrent()->firstChild && ++m_lateLabels > kMaxLateLabels)
                return kBadToken;
            m_record.addLabel(value.substr(0, 2), unescaped(value.substr(3)));
        }
        return nullptr;
    }

    // Size and handicap go to the first node, while other counts stay where they stand. A size
    // outside the limits fails the whole record.
    Error readInteger(const SgfProperty& property, std::string_view value) {
        if (value.size() > kMaxIntLength)
            return kBadArgument;
        const int number = leadingInt(value);
        if (property.form == SgfForm::Count)
            m_record.addCIElem(property.type, property.colour, number);
        else if (property.form == SgfForm::Handicap)
            gameInfo(property).secondValue = recordedHandicap(number);
        else if (number >= kMinBoardLines && number <= kMaxBoardLines)
            gameInfo(property).secondValue = number;
        else
            return kBadArgument;
        return nullptr;
    }

    // The element holds an int, so a fraction of a second is not kept.
    Error readSeconds(const SgfProperty& property, std::string_view value) {
        if (value.size() > kMaxRealLength)
            return kBadArgument;
        m_record.addCIElem(property.type, property.colour, leadingInt(value));
        return nullptr;
    }

    Error readTurn(std::string_view text) {
        if (text == "B" || text == "b" || text == "1")
            m_record.addCElem(SGF_TURN, STONE_BLACK);
        else if (text == "W" || text == "w" || text == "2")
            m_record.addCElem(SGF_TURN, STONE_WHITE);
        else
            return kBadArgument;
        return nullptr;
    }

    // "Chinese" is first in the list and gives "goRules : 0"; a name that is not there exactly,
    // capitals included, gets the Japanese default. Unlike komi, the element stays in the node
    // being read.
    void readRules(std::string_view name) {
        const auto known = std::ranges::find(kRuleNames, name);
        const std::string text =
            known == std::end(kRuleNames) ? "goRules_japanese" : "goRules : " + std::to_string(known - kRuleNames);
        m_record.addCSElem(SGF_RULES, 0, text)->ruleName = name;
    }

    CSgf& m_record;
    Tokenizer& m_tokens;
    tagSGF_ELEM* m_comment; ///< Of the node being read.
    // Elements that the record made for game information, one per type and colour; returnTo has to
    // step over them.
    std::vector<tagSGF_ELEM*> m_gameInfo;
    int m_lateLabels = 0;
};

} // namespace

// Climbs from the current element, so the nearest one above wins. The root is SGF_RAW too, but
// having no parent it ends the loop unread.
std::string CSgf::FindRaw(std::string_view name) const {
    for (const tagSGF_ELEM* element = m_current; element->parent; element = element->parent) {
        if (element->type != SGF_RAW)
            continue;
        // The element holds the property as it was written, so it is split again to get at the
        // name and the value.
        Tokenizer property(element->text);
        if (property.GetToken() == Tokenizer::Token::Property && property.name() == name)
            return unescaped(property.values().front());
    }
    return {};
}

bool CSgf::InputSgf(std::string_view text) {
    // find gives npos, the largest value, for a byte that is absent, so min picks the earlier of
    // the two or else the whole text. The byte 0xFF never occurs in UTF-8.
    text = text.substr(0, std::min(text.find('\0'), text.find('\xFF')));
    Tokenizer tokens(text);
    if (!tokens.enterGame())
        return false;
    // Elements go straight into this record, so after a failure those read so far are still in it.
    if (const Error error = Reader(*this, tokens).ReadSgf()) {
        mirel2d::log("Read SGF ERROR : %s\r\n", error);
        return false;
    }
    m_insertMode = SGF_INSERT_FIRST;
    m_current = &m_root;
    // Leaves the current position at the end of the active line, not where the last variation
    // ended.
    while (m_current->activeChild)
        m_current = m_current->activeChild;
    return true;
}
