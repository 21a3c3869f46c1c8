/*
 * Turns the account into key and value lines and back. A save writes all six entries, so changing
 * one field means loading, modifying and saving the whole account. An absent entry loads as empty,
 * false or 0.
 */
#include "login/LocalAccount.h"

#include "mirel2d/base/KeyValueFile.h"
#include "mirel2d/base/Paths.h"

#include <algorithm>
#include <cstdlib>
#include <locale>

namespace {

std::string accountFile() {
    return mirel2d::Paths::writableFolder() + "account.ini";
}

} // namespace

LocalAccount LocalAccount::load() {
    auto entries = mirel2d::KeyValueFile::read(accountFile());
    // Checked on the way in because names later go into JSON unescaped. A token of 33 characters
    // loads as empty, and the account then counts as not signed in yet.
    const auto name = [&](const char* key) { return isAccountName(entries[key]) ? entries[key] : ""; };
    const auto flag = [&](const char* key) { return entries[key] == "true"; };
    return {name("player_id"),  name("channel"),
            flag("push"),       flag("advertising_push"),
            flag("night_push"), std::strtoll(entries["deletion_time"].c_str(), nullptr, 10)};
}

bool LocalAccount::save() const {
    const auto flag = [](bool value) { return value ? "true" : "false"; };
    return mirel2d::KeyValueFile::write(accountFile(), {{"player_id", token},
                                                        {"channel", channel},
                                                        {"push", flag(allowsPush)},
                                                        {"advertising_push", flag(allowsAdvertisingPush)},
                                                        {"night_push", flag(allowsPushAtNight)},
                                                        {"deletion_time", std::to_string(deletionTime)}});
}

bool isAccountName(const std::string& text) {
    constexpr std::size_t kLongestName = 32;
    // The classic locale admits ASCII only, so the bytes of a UTF-8 "é" fail whatever the global
    // locale is.
    return !text.empty() && text.size() <= kLongestName &&
           std::ranges::all_of(text, [](char c) { return std::isalnum(c, std::locale::classic()); });
}
