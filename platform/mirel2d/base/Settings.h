#pragma once

#include <string>
#include <string_view>

/// What whoever runs the game may set without building it: addresses, domains and keys.
namespace mirel2d::Settings {

/// The first of: the environment variable ZURIV_ + the name in capitals, the entry of "settings.ini" in the
/// player's folder, the entry of the packaged "settings.ini", an empty text. The files are read on each call.
std::string get(std::string_view name);

} // namespace mirel2d::Settings
