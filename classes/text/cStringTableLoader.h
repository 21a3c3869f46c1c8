#pragma once

#include "text/cStringTable.h"

#include <string>
#include <string_view>
#include <vector>

/// Why a record of the older format was passed over.
enum StringLoadError { kStringLoadOk, kNullKey, kNullValue, kDuplicateKey, kSpaceInKey };
const char* getLoadErrorString(StringLoadError error);

/// A style as tools keep it, where outline and shadow are switched on and off.
struct _convertStringStyle {
    bool outlineOn = false;
    mirel2d::Color4B outlineColor;
    float outlineWidth = 0;
    bool shadowOn = false;
    mirel2d::Color4B shadowColor;
    mirel2d::Vec2 shadowOffset;
};
/// What is switched off becomes zero.
void copyFromConvertStyle(_StringTableStyle& style, const _convertStringStyle& converted);

/// Reads string-table files into a table's entries; of two entries with one id the first stays.
///
/// The older format is a run of records of length-prefixed fields. The extended format starts with "Q9S1" and is a
/// run of blocks, whose entries name their text, font and style by an index. Those count through all blocks and
/// files that one loader has read.
class cStringTableLoader {
public:
    /// With `checksKeys`, ids of the older format that are repeated or hold a space are reported and passed over.
    cStringTableLoader(cStringTable::Entries& entries, bool checksKeys)
        : m_entries(entries), m_checksKeys(checksKeys) {}

    /// False, with one line in the log, for a file that is missing or broken.
    bool load(Utf8View file);
    /// What the key check says of an id, also while it is off.
    StringLoadError checkVerifyOption(const std::string& key) const;
    /// Whether the file is there. No table changes.
    static bool merge(Utf8View file, const cStringTable& table);

private:
    struct FieldReader;

    void _loadFromADDALL(FieldReader& reader);
    void _loadFromADDALLEX(FieldReader& reader);
    void readSharedLists(FieldReader& reader);
    StringLoadError checkVerify(const std::string& key) const;

    cStringTable::Entries& m_entries;
    bool m_checksKeys;
    std::vector<std::string> m_texts;
    std::vector<std::string> m_fonts;
    std::vector<_StringTableStyle> m_styles;
};
