#pragma once

#include <cstdint>

namespace mirel2d {

/// The program's only source of time. It follows the system's clocks until a test sets it. Any thread may read it.
class Clock {
public:
    /// Time that never goes back, from an arbitrary start; always above 0.
    static int64_t monotonicMicros();
    static int64_t monotonicMillis() { return monotonicMicros() / 1000; }
    static double monotonicSeconds() { return static_cast<double>(monotonicMicros()) / 1e6; }

    /// Time since 1970, UTC.
    static int64_t wallMicros();
    static int64_t wallMillis() { return wallMicros() / 1000; }
    static int64_t wallSeconds() { return wallMicros() / 1'000'000; }

    /// Stops both clocks and sets the wall clock. From now on only `advance` moves them.
    static void set(int64_t wallSeconds);
    /// Moves a set clock on; does nothing to a running one.
    static void advance(double seconds);
    /// Follows the system's clocks again.
    static void followSystem();
};

} // namespace mirel2d
