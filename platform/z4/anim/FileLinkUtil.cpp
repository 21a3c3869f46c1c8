#include "z4/anim/FileLinkUtil.h"

#include <algorithm>
#include <filesystem>
#include <string_view>

namespace FileLinkUtil {
namespace {

/// Takes `prefix` off the front of the text, when it is there.
bool consume(std::string_view& text, std::string_view prefix) {
    if (!text.starts_with(prefix))
        return false;
    text.remove_prefix(prefix.size());
    return true;
}

} // namespace

bool CMetaParser::parse(const char* text) {
    std::string_view rest = text ? text : "";
    if (!consume(rest, "link") || !(rest.empty() || consume(rest, ":")))
        return false;
    folder = rest;
    return true;
}

bool CUrlParser::parse(const char* text) {
    const std::string_view whole = text ? text : "";
    const size_t mark = whole.find('?');
    if (mark == 0 || mark == whole.npos)
        return false;
    std::string_view rest = whole.substr(mark + 1);
    const bool multi = consume(rest, "multi=");
    if (!(multi || consume(rest, "scene=")) || rest.empty())
        return false;
    path = whole.substr(0, mark);
    name = rest;
    isMultiScene = multi;
    return true;
}

bool CPathParser::init(const char* path) {
    std::string whole = path ? path : "";
    std::ranges::replace(whole, '\\', '/');
    const size_t last = whole.rfind('/');
    folder = last == whole.npos ? "" : whole.substr(0, last);
    fileName = whole.substr(last + 1);
    return !fileName.empty();
}

bool CPathParser::combine(const CPathParser& base, const CPathParser& linked, std::string& out, char separator) {
    namespace fs = std::filesystem;
    const fs::path path =
        (base.folder / fs::path(linked.folder).relative_path() / linked.fileName).lexically_normal();
    if (path.empty() || *path.begin() == "..")
        return false;
    out = path.generic_string();
    std::ranges::replace(out, '/', separator);
    return true;
}

} // namespace FileLinkUtil
