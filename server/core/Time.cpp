/*
 * Reads the clock and converts its times to calendar records and game days.
 */
#include "server/core/Time.h"

#include "mirel2d/base/Clock.h"

namespace server {

double monotonicSeconds() {
    return mirel2d::Clock::monotonicSeconds();
}

int64_t epochSeconds() {
    return mirel2d::Clock::wallSeconds();
}

tagSYSTEMTIME calendarTime(int64_t epochSeconds) {
    return PCTime(epochSeconds - kGameZoneSeconds).GetSystemTime();
}

// 15:00 UTC on the first day is 54000; adding 32400 gives 86400, so day 1 begins.
int64_t gameDay(int64_t epochSeconds) {
    return (epochSeconds + kGameZoneSeconds) / kSecondsPerDay;
}

} // namespace server
