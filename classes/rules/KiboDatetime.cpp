/*
 * Turns the date texts of game records into seconds since 1970 and back, using local time in both
 * directions. The separator picks the form to read: a slash means a 24-hour time in brackets, a
 * dash means a half-day word before the hour. FormatKiboDatetime extends the text of
 * FormatKiboDate and writes the dash form, which the parser can read again.
 */
#include "rules/KiboDatetime.h"

#include "TextFormat.h"
#include "z4/text/Z4StringConvert.h"

#include <cstdio>
#include <ctime>

namespace {

constexpr int kNoon = 12;
constexpr int kFirstYear = 1900; ///< Of `std::tm`.

std::tm localTimeOf(std::time_t time) {
    std::tm local{};
    localtime_r(&time, &local);
    return local;
}

} // namespace

std::int64_t ParseKiboDatetime(Utf16View text) {
    const std::string date = Z4StringConvert::Utf16ToUtf8(text);
    int year = 0;
    int month = 0;
    std::tm local{};
    if (date.find('/') != date.npos) {
        std::sscanf(date.c_str(), "%4d/%2d/%2d(%2d:%2d)", &year, &month, &local.tm_mday, &local.tm_hour,
                    &local.tm_min);
    } else if (date.find('-') != date.npos) {
        char word[16]{};
        std::sscanf(date.c_str(), "%4d-%2d-%2d %15s %2d:%2d", &year, &month, &local.tm_mday, word, &local.tm_hour,
                    &local.tm_min);
        // "PM 01:30" becomes hour 13, and "PM 00:30", which is how FormatKiboDatetime writes half
        // past noon, becomes hour 12.
        if (const std::string_view half = word; half == "PM" || half == "오후")
            local.tm_hour = local.tm_hour == kNoon ? 0 : local.tm_hour + kNoon;
    } else {
        return kNoKiboDatetime;
    }
    local.tm_year = year - kFirstYear;
    local.tm_mon = month - 1;
    return std::mktime(&local);
}

std::string FormatKiboDatetime(std::int64_t time) {
    const std::tm local = localTimeOf(time);
    return formatText("%s %s %02d:%02d", FormatKiboDate(time), local.tm_hour < kNoon ? "AM" : "PM",
                      local.tm_hour % kNoon, local.tm_min);
}

std::string FormatKiboDate(std::int64_t time) {
    const std::tm local = localTimeOf(time);
    return formatText("%4d-%02d-%02d", std::int64_t{local.tm_year} + kFirstYear, local.tm_mon + 1, local.tm_mday);
}
