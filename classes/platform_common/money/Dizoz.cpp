/*
 * Maps rating points to levels, and levels to point ranges and stake limits, through constant
 * tables. The number of levels follows from the points table, one less than its entries, so the
 * money limits need one entry for each level too.
 */
#include "platform_common/money/Dizoz.h"

#include "platform_common/ElementAt.h"

#include <algorithm>
#include <cstdlib>

namespace Dizoz {
namespace {

constexpr int32_t kRatingPoints[] = {0, 10000, 16000, 24000, 34000, 46000, 60000, 75000, 90000, 97001, 100000};
constexpr int64_t kMoneyLimits[] = {200'000,    400'000,    1'000'000,   10'000'000,  20'000'000,
                                    40'000'000, 80'000'000, 100'000'000, 300'000'000, 500'000'000};

struct Variation {
    int differenceBelow;
    int forHigherRated;
    int forOther;
};
constexpr Variation kVariations[] = {{1500, 300, 300}, {3000, 350, 400}, {4500, 300, 500}, {8000, 250, 600}};

} // namespace

std::span<const int32_t> GetRatingPointVec() {
    return kRatingPoints;
}

int GetLevelByRatingPoint(int points) {
    // 9,999 points give level 1 and 10,000 give level 2. The clamp catches negative points and the
    // top value, which would otherwise give 0 and 11.
    return std::clamp<int>(std::ranges::upper_bound(kRatingPoints, points) - kRatingPoints, 1, GetMaxRankCount());
}

int GetMaxRankCount() {
    return std::size(kRatingPoints) - 1;
}

int GetMaxRatingPointByLevel(int level) {
    return valueAt(kRatingPoints, level);
}

int GetMaxRatingValue() {
    return GetRatingPointVec().back();
}

void GetLevelMinMaxRatingValue(int& minimum, int& maximum, int level) {
    maximum = GetMaxRatingPointByLevel(level);
    // A maximum of 0 marks a level outside the table, and level 0 as well, so the index below it
    // is never read.
    minimum = maximum > 0 ? kRatingPoints[level - 1] : 0;
}

void GetDizozRatingVariation(int& gain, int& loss, int winnerPoints, int loserPoints) {
    const int64_t lead = int64_t{winnerPoints} - loserPoints;
    // A difference equal to a bound falls into the next row. A winner 2,000 ahead gains 350, one
    // 2,000 behind gains 400, and from 8,000 on nothing changes.
    const Variation* row = std::ranges::upper_bound(kVariations, std::abs(lead), {}, &Variation::differenceBelow);
    gain = row == std::end(kVariations) ? 0 : lead > 0 ? row->forHigherRated : row->forOther;
    loss = -gain;
}

int64_t GetLimitMoneyByDizozLevel(int level) {
    return valueAt(kMoneyLimits, int64_t{level} - 1);
}

} // namespace Dizoz
