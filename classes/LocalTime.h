#pragma once

#include <cstdint>

struct stLOCAL_TIME {
    std::int16_t year;
    std::int16_t month;     ///< 1 to 12
    std::int16_t dayOfWeek; ///< 0 is Sunday
    std::int16_t day;       ///< 1 to 31
    std::int16_t hour;
    std::int16_t minute;
    std::int16_t second;
};

/// The time now in the device's zone. Null does nothing.
void HGetLocalTime(stLOCAL_TIME* time);
