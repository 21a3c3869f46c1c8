#include "ui/script/CLuaEncodeFunc.h"

#include "mirel2d/base/Settings.h"
#include "z4/text/Base64.h"
#include "z4/text/TextView.h"

#include <cstring>

namespace {

constexpr std::size_t kKeyLength = 3;
constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";

/// Its own inverse.
std::string combineWithKey(std::string bytes) {
    std::string key = mirel2d::Settings::get("script_key");
    key.resize(kKeyLength);
    for (std::size_t i = 0; i < bytes.size(); ++i)
        bytes[i] ^= key[i % kKeyLength];
    return bytes;
}

} // namespace

bool CLuaEncodeFunc::checkHeaderInfo(std::string_view file) {
    HeaderInfo header;
    if (file.size() < sizeof header)
        return false;
    std::memcpy(&header, file.data(), sizeof header);
    const HeaderInfo wanted = createHeaderInfo();
    return header.headerSize == wanted.headerSize && header.version == wanted.version &&
           header.reserved == wanted.reserved &&
           Utf8View(header.tag.data(), header.tag.size()) == wanted.tag.data();
}

std::string CLuaEncodeFunc::decode(std::string_view file) {
    if (file.size() < sizeof(HeaderInfo))
        return {};
    return std::string(withoutByteOrderMark(decryptWithBase64(file.substr(sizeof(HeaderInfo)))));
}

std::string CLuaEncodeFunc::encryptWithBase64(std::string_view text) {
    return base64encode(combineWithKey(std::string(text)));
}

std::string CLuaEncodeFunc::decryptWithBase64(std::string_view text) {
    return combineWithKey(base64decode(text));
}

std::string_view CLuaEncodeFunc::withoutByteOrderMark(std::string_view text) {
    const bool marked = text.size() > kByteOrderMark.size() && text.starts_with(kByteOrderMark);
    return marked ? text.substr(kByteOrderMark.size()) : text;
}
