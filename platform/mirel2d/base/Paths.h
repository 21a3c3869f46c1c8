#pragma once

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

} // namespace mirel2d::Paths
