#include "mirel2d/storage/FileUtils.h"

#include "mirel2d/base/Paths.h"

#include <filesystem>
#include <fstream>
#include <sstream>

namespace mirel2d::FileUtils {
namespace {

ExistenceLookup s_existenceLookup;
FullPathLookup s_fullPathLookup;
int s_writablePathType = 0;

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
    return is_regular_file(path, ignored) ? path : "";
}

std::optional<std::string> readFile(const std::string& name) {
    std::ifstream file(fullPathForFilename(name), std::ios::binary);
    if (!file)
        return std::nullopt;
    std::ostringstream content;
    content << file.rdbuf();
    return std::move(content).str();
}

void setWritablePathType(int type) {
    s_writablePathType = type;
}

int getWritablePathType() {
    return s_writablePathType;
}

void reset() {
    s_existenceLookup = nullptr;
    s_fullPathLookup = nullptr;
    s_writablePathType = 0;
}

} // namespace mirel2d::FileUtils
