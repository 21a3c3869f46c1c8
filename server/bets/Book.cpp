/*
 * Fixes a section's odds from Black's chance when it opens, seeds its totals with house stakes,
 * and then lets bets move the totals but not the odds. A section must be opened before add or
 * overpays is called, since both work on the one opened last and its index is -1 until then.
 * Cancellation and the jackpot are worked out from the same record.
 */
#include "server/bets/Book.h"

#include "platform_common/money/BettingFormulas.h"
#include "rules/Stone.h"

#include <algorithm>
#include <cmath>

namespace server {
namespace {

constexpr double kPaidOutPercent = 90;
/// Estimates waver, so a side is not closed for every point that it gains.
constexpr double kToleratedPercent = 105;
constexpr int64_t kHouseStake = 500'000;

uint32_t rateFor(double winPercent) {
    // A chance of 60 % gives 900 / 60 = 15 tenths, returned as 150; at 95 % the 9 tenths are
    // raised to 10, which pays back just the stake.
    const int tenths = static_cast<int>(10 * kPaidOutPercent / std::max(winPercent, 1.0));
    return 10 * std::clamp(tenths, 10, 99);
}

} // namespace

void Book::openNextSection(double blackPercent, int crowd) {
    // Needs a crowd of at least 2, or the bounds of the clamp would cross; each side then has at
    // least one bettor.
    const int onBlack = std::clamp(static_cast<int>(std::lround(crowd * blackPercent / 100)), 1, crowd - 1);
    S_BET_BASIC_INFO_SUB& section = m_record.sections[m_opened++];
    section.blackMultiplier = rateFor(blackPercent);
    section.whiteMultiplier = rateFor(100 - blackPercent);
    section.blackCount = static_cast<uint16_t>(onBlack);
    section.whiteCount = static_cast<uint16_t>(crowd - onBlack);
    section.blackMoney = section.blackCount * kHouseStake;
    section.whiteMoney = section.whiteCount * kHouseStake;
}

void Book::add(int colour, int64_t stake, bool isNewBettor) {
    S_BET_BASIC_INFO_SUB& totals = m_record.sections[section()];
    if (colour == STONE_BLACK) {
        totals.blackMoney += stake;
        totals.blackCount += isNewBettor;
    } else {
        totals.whiteMoney += stake;
        totals.whiteCount += isNewBettor;
    }
}

int Book::rate(int section, int colour) const {
    const S_BET_BASIC_INFO_SUB& odds = m_record.sections[section];
    return static_cast<int>(colour == STONE_BLACK ? odds.blackMultiplier : odds.whiteMultiplier);
}

bool Book::overpays(int colour, double winPercent) const {
    // At a rate of 150, a chance of 70 % gives 10,500 and is still accepted, while 71 % gives
    // 10,650 and is not.
    return rate(section(), colour) * winPercent > 100 * kToleratedPercent;
}

bool Book::isCancelled(int section) const {
    return !IsValidBetStepInfo(&m_record.sections[section]);
}

int64_t Book::jackpot() const {
    return CalcStepBettingJackpotMoney(&m_record);
}

} // namespace server
