#pragma once

#include <rapidjson/document.h>

#include <deque>
#include <map>
#include <set>
#include <string>
#include <string_view>

/// An animation file as it is written, with the values and parts of the files it uses.
class ArtSource {
public:
    /// Throws `ArtError` when the file, or one that it uses, is missing or no JSON object of the known sections.
    /// `patched` false leaves the patched files out.
    ArtSource(const std::string& path, bool patched);

    /// One of the file's own sections; null when it has none of that name.
    const rapidjson::Value* section(const char* name) const;
    /// Each is null for an unknown name.
    const rapidjson::Value* findValue(std::string_view name) const { return find(m_values, name); }
    const rapidjson::Value* findPart(std::string_view name) const { return find(m_parts, name); }

private:
    using Definitions = std::map<std::string_view, const rapidjson::Value*>;

    static const rapidjson::Value* find(const Definitions& definitions, std::string_view name);
    void load(const std::string& path, const std::string& item);

    const bool m_patched;
    std::deque<rapidjson::Document> m_documents; ///< The file itself first.
    std::set<std::string> m_paths;
    Definitions m_values;
    Definitions m_parts;
};
