/*
 * Wraps one JSON value, or its absence, and turns it into checked C++ values. Looking up a member
 * or visiting a list gives child nodes that borrow the value and point back to their parent. The
 * typed readers convert what is there, and a failed check ends in refuse(), which climbs the
 * parent links to name the place. Each lookup also marks the member as read in the node itself, so
 * finish() has to come after the last lookup on that same node.
 */
#include "z4/anim/read/ArtNode.h"

#include "z4/anim/read/ArtError.h"

#include <rapidjson/document.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <sstream>

using rapidjson::Value;

namespace {

// An hour, 3,600,000 ms: it fits an int, so times can go through whole().
constexpr int kLongestTime = 60 * 60 * 1000;

std::string rangeText(const char* what, double least, double most) {
    std::ostringstream text;
    // With the default precision of 6, the bound 3600000 would be printed as 3.6e+06.
    text.precision(10);
    text << "must be " << what << " from " << least << " to " << most;
    return text.str();
}

} // namespace

// Goes by the stored length, so a zero character inside the text does not cut it short. The view
// borrows from the value.
std::string_view artTextOf(const Value& string) {
    return {string.GetString(), string.GetStringLength()};
}

bool ArtNode::isText() const {
    return m_value && m_value->IsString();
}

bool ArtNode::isList() const {
    return m_value && m_value->IsArray();
}

bool ArtNode::isNumber() const {
    return m_value && m_value->IsNumber();
}

ArtNode ArtNode::operator[](std::string_view member) const {
    expect(m_value && m_value->IsObject(), "an object");
    // Growing the record keeps earlier marks, so it can be done at each lookup.
    m_read.resize(m_value->MemberCount());
    size_t index = 0;
    for (const auto& [name, value] : m_value->GetObject()) {
        if (artTextOf(name) == member) {
            // Of two members with one name only the first is found; the second stays unmarked and
            // finish() refuses it.
            m_read[index] = true;
            return {value.IsNull() ? nullptr : &value, this, member, -1};
        }
        ++index;
    }
    // Even an absent member knows parent and name, so that a later complaint can say what is
    // missing.
    return {nullptr, this, member, -1};
}

void ArtNode::finish() const {
    // If nobody looked up a member, the record is still empty, and without this the search would
    // find nothing unread. The node must hold an object here.
    m_read.resize(m_value->MemberCount());
    const auto unread = std::find(m_read.begin(), m_read.end(), false);
    if (unread != m_read.end())
        refuse('"' + std::string(artTextOf(m_value->MemberBegin()[unread - m_read.begin()].name)) +
               "\" has no meaning here");
}

void ArtNode::forEach(const std::function<void(const ArtNode&)>& visit) const {
    int index = 0;
    if (m_value)
        visitItems(*m_value, index, visit);
}

// The index is shared by the whole recursion, so [a, [b, c]] is numbered 0, 1, 2 and inner lists
// leave no trace in the path. The node passed to `visit` is a temporary and must not be kept. A
// null item counts as a value here, not as absent.
void ArtNode::visitItems(const Value& list, int& index, const std::function<void(const ArtNode&)>& visit) const {
    if (!list.IsArray())
        return visit({&list, this, {}, index++});
    for (const Value& item : list.GetArray())
        visitItems(item, index, visit);
}

float ArtNode::number(float least, float most) const {
    // Written so that a NaN fails too, and compared as double before the result is narrowed to
    // float.
    if (!isNumber() || !(m_value->GetDouble() >= least && m_value->GetDouble() <= most))
        refuse(rangeText("a number", least, most));
    return static_cast<float>(m_value->GetDouble());
}

int ArtNode::whole(int least, int most, int fallback) const {
    if (!m_value)
        return fallback;
    // NAN fails every comparison below, so a wrong type gets the same message as a bad number. 3.0
    // passes, 3.5 does not.
    const double value = isNumber() ? m_value->GetDouble() : NAN;
    if (!(value >= least && value <= most && value == std::floor(value)))
        refuse(rangeText("a whole number", least, most));
    return static_cast<int>(value);
}

std::uint32_t ArtNode::time() const {
    return whole(0, kLongestTime, 0);
}

bool ArtNode::flag() const {
    expect(!m_value || m_value->IsBool(), "true or false");
    return m_value && m_value->GetBool();
}

std::string ArtNode::text() const {
    expect(isText(), "a text");
    return std::string(artTextOf(*m_value));
}

int ArtNode::choice(std::initializer_list<std::string_view> words) const {
    // An absent value takes the first word and so gives 0; the list must not be empty.
    const auto found = std::ranges::find(words, text(*words.begin()));
    if (found != words.end())
        return static_cast<int>(found - words.begin());
    std::string reason = "must be one of";
    for (const std::string_view word : words)
        reason.append(" \"").append(word).append("\"");
    refuse(reason);
}

std::string ArtNode::filePath() const {
    std::string path = text();
    // Refuses ".." anywhere, even within a name such as "a..b".
    expect(!path.starts_with('/') && path.find("..") == path.npos, "a path inside the game's files");
    return path;
}

Z4ColorB ArtNode::color() const {
    constexpr const char* kWhat = "a colour: #rgb, #rgba, #rrggbb or #rrggbbaa";
    expect(isText() && artTextOf(*m_value).starts_with('#'), kWhat);
    const std::string_view digits = artTextOf(*m_value).substr(1);
    // Up to four digits means one per channel. Five digits give width 2 and then fail the length
    // check.
    const size_t width = digits.size() <= 4 ? 1 : 2;
    expect(digits.size() == 3 * width || digits.size() == 4 * width, kWhat);
    // Alpha stays 255 when only three channels are written.
    std::uint8_t parts[] = {255, 255, 255, 255};
    for (size_t i = 0; i * width < digits.size(); ++i) {
        const char* first = &digits[i * width];
        // Parsing must use up all the digits of the channel; "1g" stops after one and is refused.
        expect(std::from_chars(first, first + width, parts[i], 16).ptr == first + width, kWhat);
        // Doubles a single digit: 8 becomes 8 * 17 = 136, the same as 88 in hexadecimal.
        parts[i] *= width == 1 ? 0x11 : 1;
    }
    return {parts[0], parts[1], parts[2], parts[3]};
}

std::vector<float> ArtNode::numbers(unsigned count, float farthest, const char* what) const {
    // The exact count is checked before any item is indexed. An absent list fails here too, so
    // size() and rect() have no fallback.
    expect(isList() && m_value->Size() == count, what);
    std::vector<float> result;
    for (unsigned i = 0; i < count; ++i)
        result.push_back(ArtNode(&(*m_value)[i], this, {}, static_cast<int>(i)).number(-farthest, farthest));
    return result;
}

mirel2d::Vec2 ArtNode::point(mirel2d::Vec2 fallback, float farthest) const {
    if (!m_value)
        return fallback;
    const auto parts = numbers(2, farthest, "[x, y]");
    return {parts[0], parts[1]};
}

mirel2d::Size ArtNode::size() const {
    const auto parts = numbers(2, kFarthest, "[width, height]");
    expect(parts[0] >= 0 && parts[1] >= 0, "a size that is not negative");
    return {parts[0], parts[1]};
}

mirel2d::Rect ArtNode::rect() const {
    const auto parts = numbers(4, kFarthest, "[left, bottom, width, height]");
    expect(parts[2] >= 0 && parts[3] >= 0, "a rectangle whose size is not negative");
    return {parts[0], parts[1], parts[2], parts[3]};
}

std::string ArtNode::json() const {
    if (!m_value)
        return {};
    rapidjson::StringBuffer text;
    rapidjson::Writer writer(text);
    m_value->Accept(writer);
    return {text.GetString(), text.GetSize()};
}

std::string ArtNode::where() const {
    // Builds the path from the root down, as in scenes.door.art[2](knob), where the root's name is
    // "scenes.door" and the item has the name "knob".
    std::string way = m_parent ? m_parent->where() : "";
    if (m_index < 0)
        return way.append(m_parent ? "." : "").append(m_key);
    way += '[' + std::to_string(m_index) + ']';
    if (m_value->IsObject() && m_value->HasMember("name") && (*m_value)["name"].IsString())
        way.append("(").append(artTextOf((*m_value)["name"])).append(")");
    return way;
}

void ArtNode::expect(bool holds, const char* what) const {
    if (!holds)
        refuse(std::string(m_value ? "must be " : "is missing; it must be ") + what);
}

void ArtNode::refuse(const std::string& reason) const {
    throw ArtError{where(), reason};
}
