/*
 * Parses an animation file and, depth first, the files named in its "use" lists, checks their
 * sections and gathers their values and parts in two maps. The maps hold views and pointers into
 * the parsed documents, which therefore live in a deque, where adding one does not move the
 * others. Own sections are answered from the first document alone, while values and parts may come
 * from any of them. Errors leave the constructor as ArtError, so an existing object is completely
 * loaded.
 */
#include "z4/anim/read/ArtSource.h"

#include "z4/anim/read/ArtError.h"
#include "z4/anim/read/ArtNode.h"
#include "z4/file/Z4FileUtils.h"

#include <rapidjson/error/en.h>

#include <algorithm>

using rapidjson::Value;

namespace {

constexpr size_t kMostFiles = 16;
// The iterative parser keeps its state on the heap, so deeply nested input cannot exhaust the call
// stack.
constexpr unsigned kSyntax = rapidjson::kParseCommentsFlag | rapidjson::kParseTrailingCommasFlag |
                             rapidjson::kParseIterativeFlag | rapidjson::kParseValidateEncodingFlag;

void parse(rapidjson::Document& document, const std::string& path, bool patched, const std::string& item) {
    // GetFileData has no switch for patched files, so the path is settled first and the full path
    // handed on.
    const auto text = Z4FileUtils::GetFileData(Z4FileUtils::FindFileBySearchPath(path, patched));
    if (!text)
        throw ArtError{item, "the file is missing"};
    // By length: given a terminated text, the parser reads past the end of a character that is cut off.
    if (document.Parse<kSyntax>(text->data(), text->size()).HasParseError()) {
        const auto line =
            std::ranges::count(std::string_view(*text).substr(0, document.GetErrorOffset()), '\n') + 1;
        throw ArtError{item + (item.empty() ? "line " : ", line ") + std::to_string(line),
                       rapidjson::GetParseError_En(document.GetParseError())};
    }
    if (!document.IsObject())
        throw ArtError{item, "the file must be a JSON object"};
}

void checkSection(std::string_view name, const Value& section) {
    const bool isList = name == "use" || name == "join" || name == "sheets";
    if (!isList && name != "values" && name != "parts" && name != "scenes" && name != "multiScenes")
        throw ArtError{std::string(name), "there is no such section"};
    if (isList ? !section.IsArray() : !section.IsObject())
        throw ArtError{std::string(name), isList ? "must be a list" : "must be an object"};
    if (isList)
        return;
    std::set<std::string_view> names;
    for (const auto& member : section.GetObject()) {
        if (!names.insert(artTextOf(member.name)).second)
            throw ArtError{std::string(name) + '.' + member.name.GetString(), "is there twice"};
    }
}

} // namespace

ArtSource::ArtSource(const std::string& path, bool patched) : m_patched(patched) {
    load(path, "");
}

void ArtSource::load(const std::string& path, const std::string& item) {
    // Noted before the file is read, so files that use each other end here instead of recursing
    // for ever.
    if (!m_paths.insert(path).second)
        return;
    // The first file counts too: the seventeenth path throws.
    if (m_paths.size() > kMostFiles)
        throw ArtError{item, "too many files are used"};
    rapidjson::Document& document = m_documents.emplace_back();
    parse(document, path, m_patched, item);
    for (const auto& [name, section] : document.GetObject()) {
        checkSection(artTextOf(name), section);
        // A look-up by name gives the first member of that name, so a repeated one is found at a
        // different address.
        if (&document[name] != &section)
            throw ArtError{name.GetString(), "is there twice"};
    }

    // The first definition of a name stays, so a file's own come before those of the files it uses.
    for (const auto& [name, definitions] : {std::pair{"values", &m_values}, std::pair{"parts", &m_parts}}) {
        if (!document.HasMember(name))
            continue;
        for (const auto& member : document[name].GetObject())
            definitions->emplace(artTextOf(member.name), &member.value);
    }
    if (!document.HasMember("use"))
        return;
    for (const Value& used : document["use"].GetArray()) {
        const std::string usedPath = ArtNode(used, "use").filePath();
        // Whatever this file uses is loaded before the next entry of the list, and so wins over it
        // where names clash.
        load(usedPath, "use " + usedPath);
    }
}

const Value* ArtSource::section(const char* name) const {
    const rapidjson::Document& file = m_documents.front();
    return file.HasMember(name) ? &file[name] : nullptr;
}

const Value* ArtSource::find(const Definitions& definitions, std::string_view name) {
    const auto found = definitions.find(name);
    return found == definitions.end() ? nullptr : found->second;
}
