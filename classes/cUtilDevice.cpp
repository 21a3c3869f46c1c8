#include "cUtil.h"
#include "mirel2d/base/Clock.h"

#include <utility>

bool cUtil::myDb_SelectDb_Excute(const std::string& key, std::vector<std::uint8_t>& image, int& type) {
    constexpr std::int64_t kFreshSeconds = 3 * 24 * 60 * 60;
    const int storedAt = JgetTimetoDB(key);
    if (storedAt == 0 || mirel2d::Clock::wallSeconds() - storedAt > kFreshSeconds)
        return false;
    type = JgetImgtypetoDB(key);
    if (auto stored = JgetImagetoDB(key))
        image = std::move(*stored);
    return true;
}
