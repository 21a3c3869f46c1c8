#pragma once

#include <cstdint>

#pragma pack(push, 1)

/// A calendar date and time of day; the servers' are UTC.
struct tagSYSTEMTIME {
    uint16_t year;
    uint16_t month;     ///< 1 to 12
    uint16_t dayOfWeek; ///< 0 is Sunday
    uint16_t day;
    uint16_t hour;
    uint16_t minute;
    uint16_t second;
    uint16_t milliseconds;
};
static_assert(sizeof(tagSYSTEMTIME) == 16);

#pragma pack(pop)
