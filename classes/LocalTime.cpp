/*
 * Turns the wall clock's seconds into the device's local date and time.
 */
#include "LocalTime.h"

#include "mirel2d/base/Clock.h"

#include <ctime>

void HGetLocalTime(stLOCAL_TIME* time) {
    const std::time_t now = mirel2d::Clock::wallSeconds();
    std::tm local;
    // On failure the caller's structure is left untouched.
    if (!time || !localtime_r(&now, &local))
        return;
    // The C library counts years from 1900 and months from 0, so 125 and 0 become 2025 and 1.
    time->year = local.tm_year + 1900;
    time->month = local.tm_mon + 1;
    time->dayOfWeek = local.tm_wday;
    time->day = local.tm_mday;
    time->hour = local.tm_hour;
    time->minute = local.tm_min;
    time->second = local.tm_sec;
}
