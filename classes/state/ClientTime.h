#pragma once

#include "mirel2d/base/Ref.h"
#include "platform_common/PCTime.h"

#include <cstdint>

/// The game server's time: what it sent when the client connected, plus the time that has run since. The device's
/// wall clock has no say. Reached through GetClientTime().
class ClientTime : public mirel2d::Ref {
public:
    /// The server's time now, in UTC.
    void Initialize(const tagSYSTEMTIME& serverTime);
    bool IsValid() const { return m_baseTick > 0; }

    /// Since Initialize; 0 before.
    std::int64_t GetElapsedSecond() const;
    std::int64_t GetElapsedMinute() const { return GetElapsedSecond() / 60; }
    std::int64_t GetElapsedHour() const { return GetElapsedMinute() / 60; }

    /// The true second since 1970, whose fields read in the game's zone. 2000-01-01 10:01:00 before Initialize.
    PCTime GetLocalTime() const { return m_baseTime + PCTimeSpan(GetElapsedSecond()); }
    /// The same as the servers keep it for items, mails and problem attempts.
    UTCTime GetUTCTime() const { return UTCTime::of(GetLocalTime()); }

private:
    PCTime m_baseTime{2000, 1, 1, 10, 1, 0};
    std::int64_t m_baseTick = 0;
};
