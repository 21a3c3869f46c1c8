#pragma once

// The server's time. It comes from mirel2d::Clock, so a test that sets that clock sets the server's too.

#include "platform_common/PCTime.h"

#include <cstdint>

namespace server {

/// The game's zone is UTC+9 for everybody: days and months begin there.
inline constexpr int64_t kGameZoneSeconds = PCTime::kZoneOffset;

double monotonicSeconds();
/// Since 1970.
int64_t epochSeconds();

/// The calendar record of a time in UTC, as records travel. Add `kGameZoneSeconds` first for the game's zone.
tagSYSTEMTIME calendarTime(int64_t epochSeconds);
/// The number of the day in the game's zone.
int64_t gameDay(int64_t epochSeconds);

} // namespace server
