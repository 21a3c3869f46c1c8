#pragma once

#include <cstdint>
#include <optional>
#include <string>

/// Where the program's files are. Both folders end in '/'.
namespace mirel2d::Paths {

/// The data that ships with the game: "data" beside the program's folder, or $ZURIV_DATA.
std::string packagedFolder();

/// What all players of this user have in common: "zuriv" among the user's data. Made when first asked for, and for
/// its owner alone.
std::string commonFolder();

/// The player's own folder: $ZURIV_HOME, made likewise, else the common one.
std::string writableFolder();

/// Moves the player's folder; an empty text puts it back.
void setWritableFolder(const std::string& folder);

/// How many bytes of storage are free there, or where the folder would be made.
std::int64_t freeBytes(const std::string& folder);
/// Has that said of every folder, until it is taken back.
void setFreeBytes(std::optional<std::int64_t> bytes);

} // namespace mirel2d::Paths
