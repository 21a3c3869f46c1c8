#pragma once

#include <string>

/// Where the program's files are. Both folders end in '/'.
namespace mirel2d::Paths {

/// The data that ships with the game: "data" beside the program's folder, or $ZURIV_DATA.
std::string packagedFolder();

/// The player's own folder, made when first asked for, and then for its owner alone: $ZURIV_HOME, else "zuriv"
/// among the user's data.
std::string writableFolder();

/// Moves the player's folder; an empty text puts it back.
void setWritableFolder(const std::string& folder);

} // namespace mirel2d::Paths
