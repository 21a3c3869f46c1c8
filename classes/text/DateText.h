#pragma once

#include "TextFormat.h"
#include "platform_common/PCTime.h"

/// A server's time as the lists show it, in the game's zone: "25.06.15 12:00".
inline std::string listDateText(tagSYSTEMTIME time) {
    PCTime::UTCToLocalTime(time, time);
    return formatText("%02d.%02d.%02d %02d:%02d", time.year % 100, +time.month, +time.day, +time.hour,
                      +time.minute);
}
