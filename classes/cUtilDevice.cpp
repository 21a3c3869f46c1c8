#include "cUtil.h"
#include "mirel2d/base/Clock.h"
#include "platform_common/PCTime.h"

#include <utility>

bool cUtil::myDb_SelectDb_Excute(const std::string& key, std::vector<std::uint8_t>& image, int& type) {
    constexpr std::int64_t kFreshSeconds = 3 * kSecondsPerDay;
    const int storedAt = JgetTimetoDB(key);
    if (storedAt == 0 || mirel2d::Clock::wallSeconds() - storedAt > kFreshSeconds)
        return false;
    type = JgetImgtypetoDB(key);
    if (auto stored = JgetImagetoDB(key))
        image = std::move(*stored);
    return true;
}
