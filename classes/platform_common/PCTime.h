#pragma once

// Calendar time. Calendar fields are read and written in the game's zone, UTC+9, whatever the device's zone is, so
// that every device agrees with the servers. That zone has no daylight saving.

#include "platform_common/records/SystemTime.h"

#include <compare>
#include <cstdint>
#include <ctime>

inline constexpr int64_t kSecondsPerDay = 24 * 3600;

/// A signed number of seconds. Every part of a negative span is zero or negative.
class PCTimeSpan {
public:
    constexpr explicit PCTimeSpan(int64_t seconds) : m_seconds(seconds) {}
    constexpr PCTimeSpan(int64_t days, int64_t hours, int64_t minutes, int64_t seconds)
        : m_seconds(((days * 24 + hours) * 60 + minutes) * 60 + seconds) {}

    constexpr int64_t GetTotalSec() const { return m_seconds; }
    constexpr int64_t GetTotalMin() const { return m_seconds / 60; }
    constexpr int64_t GetTotalHour() const { return GetTotalMin() / 60; }

    constexpr int64_t GetDays() const { return GetTotalHour() / 24; }
    constexpr int64_t GetHour() const { return GetTotalHour() % 24; }
    constexpr int64_t GetMin() const { return GetTotalMin() % 60; }
    constexpr int64_t GetSec() const { return m_seconds % 60; }

private:
    int64_t m_seconds;
};

/// Seconds since 1970. Sums and differences stop at the ends of the range, since the values come from the wire.
class PCTime {
public:
    /// How far the game's zone is ahead of UTC, in seconds.
    static constexpr int64_t kZoneOffset = 9 * 3600;

    constexpr PCTime(int64_t time = 0) : m_time(time) {}
    /// A field beyond its range carries over: month 13 is January of the next year.
    PCTime(int year, int month, int day, int hour, int minute, int second)
        : m_time(MakeTime64(year, month, day, hour, minute, second)) {}
    /// 0 for a year below 1900, which stands for "no time".
    explicit PCTime(const tagSYSTEMTIME& record);

    static int64_t MakeTime64(int year, int month, int day, int hour, int minute, int second);
    static int64_t MakeTime64(const tagSYSTEMTIME& record);

    constexpr int64_t GetTime() const { return m_time; }
    void UpdateTime(int64_t time) { m_time = time; }
    int64_t UpdateTime(int year, int month, int day, int hour, int minute, int second) {
        return m_time = MakeTime64(year, month, day, hour, minute, second);
    }

    /// False, and nothing written, for null and for a time whose year no record can hold.
    bool GetLocalTM(std::tm* fields) const;
    bool GetSystemTimePT(tagSYSTEMTIME* record) const;
    /// The same as a value, all zero on failure.
    tagSYSTEMTIME GetSystemTime() const;

    /// The record nine hours later, and nine hours earlier. `out` may be `in`.
    static void UTCToLocalTime(tagSYSTEMTIME& out, const tagSYSTEMTIME& in);
    static void LocalToUTCTime(tagSYSTEMTIME& out, const tagSYSTEMTIME& in);

    /// From 1970 on, with each field in its range; any month may have 31 days.
    static bool IsValidTime(int year, int month, int day, int hour, int minute, int second);
    static bool IsValidTime(const tagSYSTEMTIME& record);

    int64_t operator+(PCTimeSpan span) const;
    /// In seconds.
    int64_t operator-(PCTime other) const;
    PCTime& operator+=(PCTimeSpan span) { return *this = *this + span; }
    PCTime& operator-=(PCTimeSpan span) { return *this = *this - span.GetTotalSec(); }
    constexpr auto operator<=>(const PCTime&) const = default;

private:
    int64_t m_time;
};

#pragma pack(push, 1)

/// A time as items, mails and problem attempts carry it: a UTC date that was read as one of the game's zone. That
/// is nine hours behind the true second, so it is a type of its own and compares with its like only.
struct UTCTime {
    int64_t value; ///< as the records hold it; 0 for "no time"

    static UTCTime of(PCTime time) { return {time - PCTime(PCTime::kZoneOffset)}; }
    static UTCTime of(const tagSYSTEMTIME& utcDate) { return {PCTime(utcDate).GetTime()}; }

    PCTimeSpan operator-(UTCTime other) const { return PCTimeSpan(PCTime(value) - PCTime(other.value)); }
    constexpr auto operator<=>(const UTCTime&) const = default;
};

#pragma pack(pop)

namespace PCTimeUtil {

/// The true second.
PCTime UTCTimeToKorTime(UTCTime time);
/// Whether `later` falls on a later day of the game's zone than `earlier`.
bool CheckOverDayKor(UTCTime earlier, UTCTime later);

} // namespace PCTimeUtil

// A season is a month; its key is year x 100 + month.

enum eCheckMonth : int32_t { kCurrentMonth, kPreviousMonth };

/// The current month's key unless year and month are both positive.
int GetSeasonKey(int year, int month);
/// The key of the month that lies so many months back.
int GetSeasonKeyByEnum(eCheckMonth monthsBack);
