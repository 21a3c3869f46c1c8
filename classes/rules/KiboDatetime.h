#pragma once

#include "z4/text/TextView.h"

#include <cstdint>
#include <string>

// The dates of game records, in local time. Times are seconds since 1970.

inline constexpr std::int64_t kNoKiboDatetime = -1;

/// Reads "2021/03/05(13:30)" and "2021-03-05 PM 01:30"; numbers that are missing are 0. `kNoKiboDatetime` for a
/// text of neither form.
std::int64_t ParseKiboDatetime(Utf16View text);
/// "2021-03-05 PM 01:30". Half past noon is "PM 00:30".
std::string FormatKiboDatetime(std::int64_t time);
/// "2021-03-05".
std::string FormatKiboDate(std::int64_t time);
