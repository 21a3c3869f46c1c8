#include "cUtil.h"
#include "mirel2d/base/Log.h"
#include "mirel2d/base/Settings.h"
#include "z4/text/Base64.h"

#include <optional>
#include <string_view>

namespace {

constexpr std::string_view kMarker = ">_<";
constexpr std::size_t kLongestPlainText = 4096;
constexpr std::size_t kLongestScrambledText = 8192;

/// Its own inverse. Nothing when no key is set.
std::optional<std::string> scramble(std::string bytes) {
    const std::string key = mirel2d::Settings::get("scramble_key");
    if (key.empty()) {
        mirel2d::log("the setting \"scramble_key\" is empty");
        return std::nullopt;
    }
    for (std::size_t i = 0; i < bytes.size(); ++i)
        bytes[i] ^= key[i % key.size()];
    return bytes;
}

} // namespace

std::string cUtil::encryptWithBase64(const std::string& text) {
    if (text.empty() || text.size() > kLongestPlainText)
        return text;
    const auto bytes = scramble(text);
    return bytes ? std::string(kMarker) + base64encode(*bytes) : text;
}

std::string cUtil::decryptWithBase64(const std::string& text) {
    if (text.size() > kLongestScrambledText || !text.starts_with(kMarker))
        return text;
    const auto bytes = scramble(base64decode(text.substr(kMarker.size())));
    return bytes ? bytes->substr(0, bytes->find('\0')) : text;
}
