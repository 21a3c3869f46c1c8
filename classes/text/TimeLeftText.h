#pragma once

#include "platform_common/PCTime.h"
#include "text/TableText.h"

/// The texts of a time that is left, by its largest unit. Each but the last is given the next smaller unit too.
struct TimeLeftTextIds {
    const char *days, *hours, *minutes, *seconds;
};

/// Empty once the time has run out.
inline Z4String timeLeftText(PCTimeSpan left, const TimeLeftTextIds& ids) {
    if (left.GetDays() > 0)
        return tableText(ids.days, left.GetDays(), left.GetHour());
    if (left.GetHour() > 0)
        return tableText(ids.hours, left.GetHour(), left.GetMin());
    if (left.GetMin() > 0)
        return tableText(ids.minutes, left.GetMin(), left.GetSec());
    return left.GetSec() > 0 ? tableText(ids.seconds, left.GetSec()) : Z4String();
}
