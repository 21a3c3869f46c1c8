#pragma once

#include <algorithm>
#include <cstdint>

/// The grade of an amount of game money, 0 to 12, as profiles show it.
constexpr int16_t moneyGradeOf(int64_t money) {
    constexpr int64_t kNextGradeFrom[] = {50'000,        100'000,       500'000,        3'000'000,
                                          10'000'000,    30'000'000,    100'000'000,    500'000'000,
                                          1'000'000'000, 5'000'000'000, 10'000'000'000, 100'000'000'000};
    return static_cast<int16_t>(std::ranges::upper_bound(kNextGradeFrom, money) - kNextGradeFrom);
}
