#pragma once

// A grade is a kyu or a dan. It spans two of the numbers of rules/Rank.h: the plain rank and the one with a star.

#include "rules/Rank.h"

#include <algorithm>

namespace server {

/// 18 kyu and 9 dan: promotion and demotion end there.
inline constexpr int kLowestRank = 6;
inline constexpr int kHighestRank = kNineDanRank;
inline constexpr int kRanksInGrade = 2;

/// Neighbouring grades differ by 1, which is worth a handicap stone. Professionals count as 9 dan.
constexpr int gradeOf(int rank) {
    return std::min(rank, kHighestRank) / kRanksInGrade;
}

/// The bits of `Standing::recentGames`.
inline constexpr int kAllRecentGames = (1 << 20) - 1;

} // namespace server
