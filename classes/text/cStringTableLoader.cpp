/*
 * Turns the bytes of a string-table file into entries. load() tells the two formats apart by their
 * first bytes, then calls the matching reader for one record or block at a time until the data is
 * used up or a read fails. Fields are taken strictly in file order, so a read that is added,
 * dropped or moved shifts everything behind it. Failure travels in the reader's `broken` flag, not
 * in return values. Entries stored before a failure stay in the map; cStringTable::loadFiles()
 * clears them.
 */
#include "text/cStringTableLoader.h"

#include "STRINGUTIL.h"
#include "mirel2d/base/Log.h"
#include "platform_common/ElementAt.h"
#include "z4/file/Z4FileUtils.h"
#include "z4/system/Z4MessageBox.h"

#include <cmath>
#include <cstdlib>
#include <ostream>

/// Once a field reaches beyond the data, the reader is broken and at its end.
struct cStringTableLoader::FieldReader {
    // The unread part, a view into the data that load() holds; that data must outlive the reader.
    std::string_view rest;
    bool broken = false;

    // With three bytes left, a request for four returns those three, empties `rest` and sets
    // `broken`. Callers can thus read a whole record and test the flag once.
    std::string_view bytes(std::size_t count) {
        broken |= count > rest.size();
        const std::string_view taken = rest.substr(0, count);
        rest.remove_prefix(taken.size());
        return taken;
    }

    template <class Number>
    Number read() {
        // Starts at zero, so a number that is cut short still has a defined value. The bytes are
        // copied as they stand and must be in the machine's byte order.
        Number value{};
        bytes(sizeof value).copy(reinterpret_cast<char*>(&value), sizeof value);
        return value;
    }

    template <class Length = std::uint32_t>
    std::string text() {
        return std::string(Utf8View(bytes(read<Length>())));
    }

    mirel2d::Color4B color() {
        // The braces fix the order of the four reads from left to right; as arguments in
        // parentheses they could run in any order.
        return {read<std::uint8_t>(), read<std::uint8_t>(), read<std::uint8_t>(), read<std::uint8_t>()};
    }

    /// A width or an offset.
    float length() {
        const float value = read<float>();
        // Infinity and NaN count as damage, which keeps them out of the styles.
        broken |= !std::isfinite(value);
        return value;
    }

    /// Runs `readOne` that many times, or until the reader breaks.
    void repeat(std::uint32_t count, auto readOne) {
        // The test of `broken` keeps a huge count in a damaged file from running on after the data
        // has ended.
        for (; count > 0 && !broken; --count)
            readOne();
    }
};

namespace {

constexpr std::string_view kExtendedMark = "Q9S1";
/// A file up to this size is an empty table.
constexpr std::size_t kHeaderSize = 6;
constexpr int kTopAlignment = 4;

/// "red,green,blue,alpha" and further numbers; a field of fewer than two characters means none.
class ColorField {
public:
    explicit ColorField(const std::string& field) {
        // One trailing comma is dropped before the split, so "1,2,3," is read like "1,2,3".
        if (field.size() >= 2)
            m_values = STRINGUTIL::Split(field.ends_with(',') ? field.substr(0, field.size() - 1) : field, ",");
    }

    // "10,20,30" is opaque, as a missing alpha becomes 255. An empty field gives white with alpha
    // 0, which for an outline or a shadow means that it is not in use.
    mirel2d::Color4B color() const {
        return {channel(0), channel(1), channel(2), m_values.empty() ? std::uint8_t{0} : channel(3)};
    }

    float number(std::size_t index, float missing) const {
        return index < m_values.size() ? std::strtof(m_values[index].c_str(), nullptr) : missing;
    }

private:
    // Only the low eight bits are kept: 300 becomes 44. A missing number is 255.
    std::uint8_t channel(std::size_t index) const {
        return index < m_values.size() ? std::strtol(m_values[index].c_str(), nullptr, 10) & 0xFF : 0xFF;
    }

    std::vector<std::string> m_values;
};

/// 0 and 2 for the words that start with the letters of the two ends, else 1, the centre.
std::uint8_t alignment(const std::string& word, char first, char last) {
    // An empty word gives the terminating zero here and so ends up as the centre.
    const char letter = STRINGUTIL::_tolowercase(word.c_str()[0]);
    return letter == first ? 0 : letter == last ? 2 : 1;
}

} // namespace

const char* getLoadErrorString(StringLoadError error) {
    constexpr const char* kWords[] = {"NULL KEY", "NULL_VALUE", "DUPLLICATION_KEY", "CONTAIN_SPACE_IN_KEY"};
    // The words start at kNullKey, which is 1: kDuplicateKey, 3, takes the word at index 2.
    // kStringLoadOk gives -1, which is outside the list.
    const auto* word = elementAt(kWords, error - kNullKey);
    return word ? *word : "UNKOWN";
}

void copyFromConvertStyle(_StringTableStyle& style, const _convertStringStyle& converted) {
    // The reset leaves both colours with alpha 0, which is how a style marks an outline or shadow
    // as unused.
    style = {};
    if (converted.outlineOn) {
        style.outlineColor = converted.outlineColor;
        style.outlineWidth = converted.outlineWidth;
    }
    if (converted.shadowOn) {
        style.shadowColor = converted.shadowColor;
        style.shadowOffset = converted.shadowOffset;
    }
}

void _StringTableStyle::writeTo(std::ostream& file) const {
    // Two colours of four bytes and three floats. readSharedLists() reads the same 20 bytes field
    // by field, so a change to the order of the members must be made there too.
    static_assert(sizeof(_StringTableStyle) == 20, "a style is written as it stands in memory");
    file.write(reinterpret_cast<const char*>(this), sizeof(_StringTableStyle));
}

bool cStringTableLoader::load(Utf8View file) {
    const auto data = Z4FileUtils::GetFileData(file);
    // A file of at most six bytes leaves the reader empty, and load() still succeeds.
    FieldReader reader{data && data->size() > kHeaderSize ? std::string_view(*data) : std::string_view()};
    const bool extended = reader.rest.starts_with(kExtendedMark);
    if (extended)
        reader.bytes(kHeaderSize);
    // Each pass takes at least one byte or breaks the reader, so the loop ends.
    while (!reader.rest.empty() && !reader.broken) {
        if (extended)
            _loadFromADDALLEX(reader);
        else
            _loadFromADDALL(reader);
    }

    if (!data || reader.broken)
        mirel2d::log("%s: the string table is %s", std::string(file).c_str(), data ? "damaged" : "missing");
    return data && !reader.broken;
}

void cStringTableLoader::_loadFromADDALL(FieldReader& reader) {
    std::string key = reader.text();
    _stringTableData entry;
    entry.text = reader.text();
    entry.fontFile = "font/" + reader.text();
    // Stored in 32 bits, of which the lower 16 are kept.
    entry.fontSize = static_cast<std::uint16_t>(reader.read<std::uint32_t>());
    entry.horizontalAlignment = alignment(reader.text(), 'l', 'r');
    entry.verticalAlignment = kTopAlignment + alignment(reader.text(), 't', 'b');
    entry.color = ColorField(reader.text()).color();
    const ColorField outline(reader.text());
    const ColorField shadow(reader.text());
    // The numbers behind the four colour channels start at index 4: "0,0,0,255,0.2" is a black
    // outline of width 0.2. Without them the defaults given here apply.
    entry.style = {outline.color(),
                   outline.number(4, 0.1f),
                   shadow.color(),
                   {shadow.number(4, 0.03f), shadow.number(5, 0.05f)}};
    if (reader.broken)
        return;

    // A rejected id costs only its own record: the reader is not broken and load() can still
    // return true. While the key check is off, a repeated id is dropped silently by try_emplace().
    if (const StringLoadError error = checkVerify(key))
        Z4MessageBox(
            formatText("StringLoad error : %s\nString ID : \"%s\"", getLoadErrorString(error), key).c_str(),
            "Notification");
    else
        m_entries.try_emplace(std::move(key), std::move(entry));
}

StringLoadError cStringTableLoader::checkVerify(const std::string& key) const {
    if (key.empty())
        return kNullKey;
    return m_checksKeys ? checkVerifyOption(key) : kStringLoadOk;
}

// An id that is both repeated and holds a space is reported as repeated. Entries from files read
// earlier count as well.
StringLoadError cStringTableLoader::checkVerifyOption(const std::string& key) const {
    if (m_entries.contains(key))
        return kDuplicateKey;
    return key.find(' ') != key.npos ? kSpaceInKey : kStringLoadOk;
}

bool cStringTableLoader::merge(Utf8View file, const cStringTable& /*table*/) {
    return Z4FileUtils::IsFileExist(file);
}

// Appends to the lists and never empties them, as the indices of later blocks count on from the
// earlier ones.
void cStringTableLoader::readSharedLists(FieldReader& reader) {
    reader.repeat(reader.read<std::uint16_t>(), [&] { m_fonts.push_back(reader.text<std::uint8_t>()); });
    const auto allTexts = reader.read<std::uint32_t>();
    const auto longTexts = reader.read<std::uint16_t>();
    // The long texts are part of the total: of 10 with 3 long, 7 have one-byte lengths and come
    // first. More long ones than the total would make the unsigned subtraction wrap, but a broken
    // reader repeats nothing.
    reader.broken |= longTexts > allTexts;
    reader.repeat(allTexts - longTexts, [&] { m_texts.push_back(reader.text<std::uint8_t>()); });
    reader.repeat(longTexts, [&] { m_texts.push_back(reader.text<std::uint16_t>()); });
    reader.repeat(reader.read<std::uint16_t>(), [&] {
        m_styles.push_back({reader.color(), reader.length(), reader.color(), {reader.length(), reader.length()}});
    });
}

// The key check is not applied to this format.
void cStringTableLoader::_loadFromADDALLEX(FieldReader& reader) {
    readSharedLists(reader);
    reader.repeat(reader.read<std::uint32_t>(), [&] {
        std::string key = reader.text<std::uint8_t>();
        const std::string* text = elementAt(m_texts, reader.read<std::int32_t>());
        const mirel2d::Color4B color = reader.color();
        const _StringTableStyle* style = elementAt(m_styles, reader.read<std::uint16_t>());
        const auto fontSize = reader.read<std::uint16_t>();
        const std::string* font = elementAt(m_fonts, reader.read<std::uint8_t>());
        const auto horizontal = reader.read<std::uint8_t>();
        const auto vertical = reader.read<std::uint8_t>();
        // One index outside its list ends the reading of the whole file, unlike a rejected id in
        // the older format.
        reader.broken |= !text || !style || !font;
        if (!reader.broken)
            m_entries.try_emplace(std::move(key),
                                  _stringTableData{*text, *font, fontSize, horizontal, vertical, color, *style});
    });
}
