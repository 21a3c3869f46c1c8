/*
 * Converts between seconds since 1970 and calendar fields nine hours ahead of UTC, and derives day
 * changes and month keys from them. Both directions use the C library's UTC functions and apply
 * kZoneOffset by hand: MakeTime64 subtracts it after timegm, GetLocalTM adds it before gmtime_r.
 * The two must stay mirror images, or a date would not survive the way there and back. The record
 * readers, the day comparison and the season keys all rest on this pair.
 */
#include "platform_common/PCTime.h"

#include "mirel2d/base/Clock.h"
#include "platform_common/CappedSum.h"

namespace {

constexpr int kFirstYear = 1900;
constexpr int kMonthsInYear = 12;

tagSYSTEMTIME currentDate() {
    return PCTime(mirel2d::Clock::wallSeconds()).GetSystemTime();
}

/// A time without a date lies before all others.
int64_t midnightOf(UTCTime time) {
    const tagSYSTEMTIME date = PCTimeUtil::UTCTimeToKorTime(time).GetSystemTime();
    // When the conversion fails, the date is all zero; month 0 and day 0 then carry back to 30
    // November of the year before year 0, which is earlier than anything a record holds.
    return PCTime::MakeTime64(date.year, date.month, date.day, 0, 0, 0);
}

} // namespace

PCTime::PCTime(const tagSYSTEMTIME& record) : m_time(record.year < kFirstYear ? 0 : MakeTime64(record)) {}

int64_t PCTime::MakeTime64(int year, int month, int day, int hour, int minute, int second) {
    std::tm fields{};
    fields.tm_year = year - kFirstYear;
    fields.tm_mon = month - 1;
    fields.tm_mday = day;
    fields.tm_hour = hour;
    fields.tm_min = minute;
    fields.tm_sec = second;
    // timegm ignores the device's zone and carries over fields out of range. 1970-01-01 09:00:00
    // gives 32400 - 32400 = 0.
    return timegm(&fields) - kZoneOffset;
}

// The weekday and the milliseconds of the record play no part.
int64_t PCTime::MakeTime64(const tagSYSTEMTIME& record) {
    return MakeTime64(record.year, record.month, record.day, record.hour, record.minute, record.second);
}

bool PCTime::GetLocalTM(std::tm* fields) const {
    const std::time_t inZone = *this + PCTimeSpan(kZoneOffset);
    // Filled locally first, so that a year refused below leaves the caller's fields untouched.
    std::tm found;
    if (!fields || !gmtime_r(&inZone, &found))
        return false;
    // tm_year counts from 1900, so this admits the years 0 to 65535, the range of an unsigned
    // 16-bit year.
    if (found.tm_year < -kFirstYear || found.tm_year > UINT16_MAX - kFirstYear)
        return false;
    *fields = found;
    return true;
}

bool PCTime::GetSystemTimePT(tagSYSTEMTIME* record) const {
    std::tm fields;
    if (!record || !GetLocalTM(&fields))
        return false;
    record->year = fields.tm_year + kFirstYear;
    record->month = fields.tm_mon + 1;
    record->dayOfWeek = fields.tm_wday;
    record->day = fields.tm_mday;
    record->hour = fields.tm_hour;
    record->minute = fields.tm_min;
    record->second = fields.tm_sec;
    record->milliseconds = 0;
    return true;
}

tagSYSTEMTIME PCTime::GetSystemTime() const {
    tagSYSTEMTIME record{};
    GetSystemTimePT(&record);
    return record;
}

// `in` is turned into seconds before `out` is written, which is what lets both be the same record.
// If the result fits no record, `out` keeps its content.
void PCTime::UTCToLocalTime(tagSYSTEMTIME& out, const tagSYSTEMTIME& in) {
    (PCTime(in) += PCTimeSpan(kZoneOffset)).GetSystemTimePT(&out);
}

void PCTime::LocalToUTCTime(tagSYSTEMTIME& out, const tagSYSTEMTIME& in) {
    (PCTime(in) -= PCTimeSpan(kZoneOffset)).GetSystemTimePT(&out);
}

bool PCTime::IsValidTime(int year, int month, int day, int hour, int minute, int second) {
    const auto within = [](int value, int first, int last) { return value >= first && value <= last; };
    return year >= 1970 && within(month, 1, kMonthsInYear) && within(day, 1, 31) && within(hour, 0, 23) &&
           within(minute, 0, 59) && within(second, 0, 59);
}

bool PCTime::IsValidTime(const tagSYSTEMTIME& record) {
    return IsValidTime(record.year, record.month, record.day, record.hour, record.minute, record.second);
}

int64_t PCTime::operator+(PCTimeSpan span) const {
    return cappedSum(m_time, span.GetTotalSec());
}

int64_t PCTime::operator-(PCTime other) const {
    int64_t span;
    // A difference overflows only when the signs differ, so the sign of m_time tells which end of
    // the range was passed.
    return __builtin_sub_overflow(m_time, other.m_time, &span) ? (m_time < 0 ? INT64_MIN : INT64_MAX) : span;
}

PCTime PCTimeUtil::UTCTimeToKorTime(UTCTime time) {
    // A value of 0 gets no special treatment: it becomes 32400, which is 18:00 on 1 January 1970
    // in the game's zone.
    return PCTime(time.value) + PCTimeSpan(PCTime::kZoneOffset);
}

bool PCTimeUtil::CheckOverDayKor(UTCTime earlier, UTCTime later) {
    // Dates count, not elapsed time: 23:59 and 00:01 two minutes later are different days, 00:01
    // and 23:59 of one date are not.
    return midnightOf(later) > midnightOf(earlier);
}

int GetSeasonKey(int year, int month) {
    if (year > 0 && month > 0)
        return year * 100 + month;
    const tagSYSTEMTIME today = currentDate();
    return today.year * 100 + today.month;
}

int GetSeasonKeyByEnum(eCheckMonth monthsBack) {
    const tagSYSTEMTIME today = currentDate();
    const int month = today.month - monthsBack;
    // In January the previous month comes out as 0 and wraps to 12 of the year before: January
    // 2024 gives 202312.
    return month > 0 ? GetSeasonKey(today.year, month) : GetSeasonKey(today.year - 1, month + kMonthsInYear);
}
