#pragma once

#include "rules/Rank.h"

namespace server {

/// 18 kyu and 9 dan: promotion and demotion end there.
inline constexpr int kLowestRank = rankOfKyu(18);
inline constexpr int kHighestRank = kNineDanRank;

/// The bits of `Standing::recentGames`.
inline constexpr int kAllRecentGames = (1 << 20) - 1;

} // namespace server
