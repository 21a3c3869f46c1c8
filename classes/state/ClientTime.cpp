/*
 * Pairs the server's time with a monotonic tick, from which the elapsed seconds are counted.
 */
#include "state/ClientTime.h"

#include "mirel2d/base/Clock.h"

#include <algorithm>

void ClientTime::Initialize(const tagSYSTEMTIME& serverTime) {
    m_baseTime = PCTimeUtil::UTCTimeToKorTime(UTCTime::of(serverTime));
    // At least 1, since IsValid takes a tick of 0 as not initialised.
    m_baseTick = std::max<std::int64_t>(mirel2d::Clock::monotonicMillis(), 1);
}

std::int64_t ClientTime::GetElapsedSecond() const {
    return IsValid() ? (mirel2d::Clock::monotonicMillis() - m_baseTick) / 1000 : 0;
}
