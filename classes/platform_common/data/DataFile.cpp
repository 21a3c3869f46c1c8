/*
 * A size check is the only test: with records of 8 bytes, 16 bytes pass, while 0 or 12 count as
 * cut short.
 */
#include "platform_common/data/DataFile.h"

#include "mirel2d/base/Log.h"
#include "z4/file/Z4FileUtils.h"

std::optional<std::string> readDataFile(Utf8View path, std::size_t recordSize) {
    auto data = Z4FileUtils::GetFileData(path);
    if (data && !data->empty() && data->size() % recordSize == 0)
        return data;
    mirel2d::log("%s: the data file %s", std::string(path).c_str(), data ? "is cut short" : "is missing");
    return std::nullopt;
}
