#pragma once

// What the ranking popups know of a month, apart from how they show it.

#include "Z4String.h"
#include "platform_common/RecordReader.h"
#include "platform_common/data/DataRecords.h"
#include "platform_common/money/RankRewards.h"
#include "platform_common/records/GoldRankRecord.h"
#include "platform_common/records/RankingRecords.h"

#include <vector>

namespace ProtoMSG {
class RES_SV_RATING_GAME_RANK;
}

/// The month that a tab shows: the current one, or one of the two before it.
struct RankingMonth {
    int year = 0;
    int month = 0;
    int offset = 0; ///< From the current month: 0, -1 or -2.

    /// By the server's clock, in the game's zone.
    static RankingMonth current();

    /// One month back (-1) or on (+1); false at either end.
    bool step(int direction);
    bool canStep(int direction) const;
    bool isPast() const { return offset != 0; }
    int seasonKey() const;
    /// Leaves the offset as it is.
    void setSeason(int seasonKey);
    /// Counts the offset from that month.
    void countFrom(int currentYear, int currentMonth);
};

/// As many records as the count says, with zeros for what the field lacks. A count that no frame could hold gives
/// only those that are there.
template <PackedRecord Record>
std::vector<Record> readRankRecords(std::string_view field, int count) {
    constexpr int64_t kLargestFrame = 512'000;
    const int64_t size = int64_t{count} * int64_t{sizeof(Record)};
    if (size <= 0 || size > kLargestFrame)
        return readRecords<Record>(field, count);
    std::string whole(field);
    whole.resize(size);
    return readRecords<Record>(whole);
}

/// A place among so many players. Nobody is ranked while either is 0.
struct RankingPlace {
    int rank = 0;
    int total = 0;

    bool isRanked() const { return rank != 0 && total != 0; }
    /// The best so many per cent that the place is among, with 1 added when that is no whole number.
    double percent() const;
    /// "No. 3 (25%)"
    Z4String text(int wholePercent) const;
    Z4String text() const { return text(static_cast<int>(std::clamp(percent(), -1e6, 1e6))); }
};

/// A month of the rating games on nine lines.
struct RatingRanking {
    RankingMonth month = RankingMonth::current();
    std::vector<UserRatingGameInfo> entries;
    // The player's own:
    RankingPlace place;
    int rating = 0;
    int wins = 0;
    int losses = 0;
    bool hasReward = false;

    /// Equal ratings share a rank.
    void take(const ProtoMSG::RES_SV_RATING_GAME_RANK& answer);
    void request() const;
    void requestReward() const;

    /// The player's name with the month's wins and losses.
    Z4String playerLine() const;
    /// How much of that currency a reward holds; with id 0, the reward that the place earns.
    int64_t rewardAmount(ItemKind currency, int rewardId = 0) const;
    RankPayout reward(int rewardId = 0) const {
        return {rewardAmount(kItemGold, rewardId), rewardAmount(kItemDiamond, rewardId)};
    }
    /// The analytics event of a collected reward.
    void logReward(ItemKind currency) const;
};

/// Sorts by gain and then by starting money, and numbers the places; equal entries share one.
void SortGoldRankList(std::vector<GoldRankRecord>& entries);

/// The player's name as the rankings list it.
Z4String ownRankingName();
