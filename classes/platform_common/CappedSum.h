#pragma once

#include <cstdint>

/// The sum of two amounts that came from outside; the limit of the type where it would lie beyond.
constexpr std::int64_t cappedSum(std::int64_t a, std::int64_t b) {
    std::int64_t sum = 0;
    return __builtin_add_overflow(a, b, &sum) ? (a < 0 ? INT64_MIN : INT64_MAX) : sum;
}
