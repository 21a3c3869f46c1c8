/*
 * Loads a binary string table and looks up texts and their styles by id. FieldReader cuts the data
 * into numbers and length-prefixed texts, readEntry builds one entry from them, and load collects
 * the entries. A load succeeds as a whole or leaves the table empty and marked as not loaded, in
 * which case getText gives a fixed notice.
 */
#include "state/cStringTable.h"

#include <cstdlib>
#include <cstring>
#include <string_view>
#include <utility>
#include <vector>

#include "STRINGUTIL.h"
#include "mirel2d/base/Log.h"
#include "z4/file/Z4FileUtils.h"
#include "z4/system/Z4MessageBox.h"

namespace {

constexpr std::string_view kExtendedMark = "Q9S1";
/// A file up to this size is an empty table.
constexpr std::size_t kHeaderSize = 6;

/// Once a field reaches beyond the data, the reader is broken and at its end.
struct FieldReader {
    std::string_view rest;
    bool broken = false;

    std::string_view bytes(std::size_t count) {
        // A length of 10 with 4 bytes left yields those 4, sets `broken` and leaves nothing, so
        // every later read is short but stays within the data.
        broken |= count > rest.size();
        const std::string_view taken = rest.substr(0, count);
        rest.remove_prefix(taken.size());
        return taken;
    }

    std::uint32_t number() {
        std::uint32_t value = 0;
        // The bytes are taken in the machine's own order; those missing at the end of the data
        // stay zero.
        bytes(sizeof value).copy(reinterpret_cast<char*>(&value), sizeof value);
        return value;
    }

    std::string text() { return std::string(Utf8View(bytes(number()))); }
};

/// "red,green,blue,alpha" and further numbers; a field of fewer than two characters means none.
class ColorField {
public:
    explicit ColorField(const std::string& field) {
        // A comma at the end is cut off so that it does not count as one more, empty value.
        if (field.size() >= 2)
            m_values = STRINGUTIL::Split(field.ends_with(',') ? field.substr(0, field.size() - 1) : field, ",");
    }

    mirel2d::Color4B color() const {
        // Missing channels are 255, so "255,0,0" is opaque red. Only a field without values gets
        // alpha 0 and thus is invisible.
        return {channel(0), channel(1), channel(2), m_values.empty() ? std::uint8_t{0} : channel(3)};
    }

    float number(std::size_t index, float missing) const {
        return index < m_values.size() ? std::strtof(m_values[index].c_str(), nullptr) : missing;
    }

private:
    std::uint8_t channel(std::size_t index) const {
        // Only the low eight bits count: 256 becomes 0.
        return index < m_values.size() ? std::strtol(m_values[index].c_str(), nullptr, 10) & 0xFF : 0xFF;
    }

    std::vector<std::string> m_values;
};

/// 0 and 2 for the words that start with the letters of the two ends, else 1, the centre.
std::uint8_t alignment(const std::string& word, char first, char last) {
    // c_str() ends in a zero character, so an empty word can be read here too.
    const char letter = STRINGUTIL::_tolowercase(word.c_str()[0]);
    return letter == first ? 0 : letter == last ? 2 : 1;
}

_stringTableData readEntry(FieldReader& reader) {
    constexpr int kTop = 4;
    _stringTableData entry;
    // The calls follow the order of the fields in the file, and each one consumes its field;
    // moving one shifts all that come after it.
    entry.text = reader.text();
    entry.fontFile = "font/" + reader.text();
    entry.fontSize = static_cast<std::uint16_t>(reader.number());
    entry.horizontalAlignment = alignment(reader.text(), 'l', 'r');
    // Vertical values are 4, 5 and 6 for top, centre and bottom, apart from the horizontal 0 to 2.
    entry.verticalAlignment = kTop + alignment(reader.text(), 't', 'b');
    entry.color = ColorField(reader.text()).color();
    const ColorField outline(reader.text());
    const ColorField shadow(reader.text());
    // The numbers behind the four channels start at index 4: one for the outline, two for the
    // shadow, each with its own default.
    entry.style = {outline.color(),
                   outline.number(4, 0.1f),
                   shadow.color(),
                   {shadow.number(4, 0.03f), shadow.number(5, 0.05f)}};
    return entry;
}

} // namespace

bool cStringTable::load(Utf8View file) {
    m_entries.clear();
    m_loaded = false;
    const auto refuse = [&](const char* reason) {
        m_entries.clear();
        mirel2d::log("%s: %s", std::string(file).c_str(), reason);
        return false;
    };

    const auto data = Z4FileUtils::GetFileData(file);
    if (!data)
        return refuse("the string table is missing");
    // A file of six bytes or fewer skips the loop below and counts as loaded, without entries.
    FieldReader reader{data->size() > kHeaderSize ? std::string_view(*data) : std::string_view()};
    if (reader.rest.starts_with(kExtendedMark))
        return refuse("a string table in the extended format cannot be read yet");

    while (!reader.rest.empty()) {
        std::string id = reader.text();
        _stringTableData entry = readEntry(reader);
        // One check after the whole entry is enough, since a broken reader goes on giving empty or
        // short fields. It must come before the entry is stored.
        if (reader.broken)
            return refuse("the string table ends in the middle of an entry");
        // An entry without an id is reported and skipped, and loading goes on. Of two entries with
        // the same id the first stays.
        if (id.empty())
            Z4MessageBox("StringLoad error : NULL KEY\nString ID : \"\"", "Notification");
        else
            m_entries.try_emplace(std::move(id), std::move(entry));
    }
    return m_loaded = true;
}

Z4String cStringTable::getText(Utf8View id) const {
    if (!m_loaded)
        return "Not initialized!";
    const _stringTableData* entry = getTableData(id);
    // An unknown id is shown as its own text.
    return entry ? Z4String(entry->text) : Z4String(std::string_view(id));
}

const _stringTableData* cStringTable::getTableData(Utf8View id) const {
    const auto found = m_entries.find(std::string_view(id));
    // The pointer leads into the table itself, so the next load ends it.
    return found == m_entries.end() ? nullptr : &found->second;
}
