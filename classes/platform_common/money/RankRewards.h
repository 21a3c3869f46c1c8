#pragma once

// What a month's place pays. The client shows these amounts and the server pays them.

#include "platform_common/data/DataFile.h"
#include "platform_common/data/DataRecords.h"

#include <cstdint>
#include <vector>

/// Restores a broken streak of won bets.
inline constexpr int32_t kStreakProtectionItemCode = 1003101;

struct RankPayout {
    int64_t gold = 0;
    int64_t diamonds = 0;

    bool paysAnything() const { return gold > 0 || diamonds > 0; }
    bool operator==(const RankPayout&) const = default;
};

/// A share of the month's gain, in whole ten thousands.
inline RankPayout goldRankPayout(const std::vector<GoldRankRewardData>& ladder, int rank, int rankedPlayers,
                                 int64_t gain) {
    constexpr int64_t kUnit = 10'000;
    const GoldRankRewardData* step = findRewardStep(ladder, rank, rankedPlayers);
    if (!step)
        return {};
    return {gain > 0 && step->divisor != 0 ? gain / step->divisor / kUnit * kUnit : 0, step->diamonds};
}

inline RankPayout bettingWinnerPayout(const std::vector<BettingWinnerRewardData>& ladder, int rank,
                                      int rankedPlayers, int wins) {
    const BettingWinnerRewardData* step = findRewardStep(ladder, rank, rankedPlayers);
    if (!step)
        return {};
    return {wins > 0 ? int64_t{wins} * step->factor : 0, step->diamonds};
}

/// How often in a month a streak may be restored; null when there is no limit.
inline const int32_t* protectionLimit(const std::vector<OptionData>& options) {
    return options.size() > OptionData::kProtectionLimitIndex ? &options[OptionData::kProtectionLimitIndex].value
                                                              : nullptr;
}
