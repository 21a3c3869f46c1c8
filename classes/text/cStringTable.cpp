/*
 * Fills the table from one or two files and looks texts up in it. loadFiles() passes one loader
 * through the files in turn, stops at the first that fails and then leaves the table empty. The
 * set of font files is derived from the entries, so it is rebuilt after each load.
 */
#include "text/cStringTable.h"

#include "mirel2d/base/Missing.h"
#include "text/cStringTableLoader.h"

#include <algorithm>

bool cStringTable::loadFiles(std::initializer_list<Utf8View> files) {
    clear();
    cStringTableLoader loader(m_entries, m_checksKeys);
    m_loaded = std::ranges::all_of(files, [&](Utf8View file) { return loader.load(file); });
    if (!m_loaded)
        clear();
    for (const auto& [id, entry] : m_entries)
        m_fontFiles.insert(entry.fontFile);
    // Must follow the refill of `m_fontFiles`, against which the held fonts are compared; after a
    // failed load that set is empty and they all go.
    releaseNotUsingZ4Font(false);
    return m_loaded;
}

void cStringTable::Init() {
    m_loaded = m_checksKeys = false;
    clear();
}

void cStringTable::clear() {
    m_entries.clear();
    m_fontFiles.clear();
}

void cStringTable::appendString(Utf8View id, Utf8View text, const _StringTableStyle* style) {
    if (m_entries.empty() || text.empty())
        return;
    // The first by id, as the map sorts them, not the first in the file.
    _stringTableData entry = m_entries.begin()->second;
    entry.text = text;
    if (style)
        entry.style = *style;
    m_entries.try_emplace(std::string(id), std::move(entry));
}

Z4String cStringTable::getText(Utf8View id) const {
    if (!m_loaded)
        return "Not initialized!";
    const _stringTableData* entry = getTableData(id);
    if (!entry)
        mirel2d::reportMissing("text", id);
    return entry ? Z4String(entry->text) : Z4String(std::string_view(id));
}

const _stringTableData* cStringTable::getTableData(Utf8View id) const {
    const auto found = m_entries.find(std::string_view(id));
    return found == m_entries.end() ? nullptr : &found->second;
}
