#pragma once

#include <functional>
#include <string>

/// How the engine finds its pictures, fonts and sounds. By itself it looks in the packaged data; the program may
/// put its own two look-ups in place of that.
namespace mirel2d::FileUtils {

using ExistenceLookup = std::function<bool(const std::string& name)>;
using FullPathLookup = std::function<std::string(const std::string& name)>;

void setExistenceLookup(ExistenceLookup lookup);
void setFullPathLookup(FullPathLookup lookup);

bool isFileExist(const std::string& name);
/// Empty when there is no such file.
std::string fullPathForFilename(const std::string& name);

/// Which of a phone's storages is written to. A desktop has one, the player's folder, whatever the type.
inline void setWritablePathType(int /*type*/) {}

/// Back to the engine's own look-ups.
void reset();

} // namespace mirel2d::FileUtils
