/*
 * Turns a file name into a path through an installed look-up or, without one, through the packaged
 * folder; `isFileExist` uses that same search when it has no look-up of its own.
 */
#include "mirel2d/storage/FileUtils.h"

#include "mirel2d/base/Paths.h"

#include <filesystem>

namespace mirel2d::FileUtils {
namespace {

ExistenceLookup s_existenceLookup;
FullPathLookup s_fullPathLookup;

} // namespace

void setExistenceLookup(ExistenceLookup lookup) {
    s_existenceLookup = std::move(lookup);
}

void setFullPathLookup(FullPathLookup lookup) {
    s_fullPathLookup = std::move(lookup);
}

bool isFileExist(const std::string& name) {
    return s_existenceLookup ? s_existenceLookup(name) : !fullPathForFilename(name).empty();
}

std::string fullPathForFilename(const std::string& name) {
    if (s_fullPathLookup)
        return s_fullPathLookup(name);
    const std::filesystem::path path = std::filesystem::path(Paths::packagedFolder()) / name;
    std::error_code ignored;
    // The error code keeps a failed check from throwing; it counts as no file, as a directory
    // does.
    return is_regular_file(path, ignored) ? path : "";
}

void reset() {
    s_existenceLookup = nullptr;
    s_fullPathLookup = nullptr;
}

} // namespace mirel2d::FileUtils
