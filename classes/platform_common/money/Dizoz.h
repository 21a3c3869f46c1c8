#pragma once

#include <cstdint>
#include <span>

/// The rating server's points and their levels, 1 to 10. Any other level has 0 for each of its values.
namespace Dizoz {

/// Level L covers the points from entry L - 1 up to entry L.
std::span<const int32_t> GetRatingPointVec();
int GetLevelByRatingPoint(int points);
/// The number of levels.
int GetMaxRankCount();
int GetMaxRatingPointByLevel(int level);
int GetMaxRatingValue();
void GetLevelMinMaxRatingValue(int& minimum, int& maximum, int level);
/// What the winner gains, and the negative of it that the loser gets.
void GetDizozRatingVariation(int& gain, int& loss, int winnerPoints, int loserPoints);
/// The largest stake.
int64_t GetLimitMoneyByDizozLevel(int level);

} // namespace Dizoz
