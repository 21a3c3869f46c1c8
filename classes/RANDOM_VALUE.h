#pragma once

#include <cstdint>

/// Random whole numbers, on any thread. The same seed gives the same number; a negative one asks the system.
class RANDOM_VALUE {
public:
    /// Both bounds are included; `low` when it is not below `high`.
    static std::int64_t generate(std::int64_t low, std::int64_t high, std::int64_t seed);
    static std::int64_t generate(std::int64_t seed) { return generate(0, INT64_MAX, seed); }
};
