#include "mirel2d/base/Clock.h"

#include <atomic>
#include <cmath>
#include <ctime>

namespace mirel2d {
namespace {

std::atomic<bool> s_isSet{false};
std::atomic<int64_t> s_monotonicMicros{0};
std::atomic<int64_t> s_wallMicros{0};

int64_t microsOf(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return time.tv_sec * int64_t{1'000'000} + time.tv_nsec / 1000;
}

} // namespace

// Unlike the usual clock, this one goes on while the machine sleeps, as a game's clocks do.
int64_t Clock::monotonicMicros() {
    return s_isSet ? s_monotonicMicros.load() : microsOf(CLOCK_BOOTTIME);
}

int64_t Clock::wallMicros() {
    return s_isSet ? s_wallMicros.load() : microsOf(CLOCK_REALTIME);
}

void Clock::set(int64_t wallSeconds) {
    // Stopping on a whole second makes every run round its times alike.
    if (!s_isSet)
        s_monotonicMicros = (monotonicMicros() / 1'000'000 + 1) * 1'000'000;
    s_wallMicros = wallSeconds * 1'000'000;
    s_isSet = true;
}

void Clock::advance(double seconds) {
    const int64_t micros = std::llround(seconds * 1e6);
    s_monotonicMicros += micros;
    s_wallMicros += micros;
}

void Clock::followSystem() {
    s_isSet = false;
}

} // namespace mirel2d
