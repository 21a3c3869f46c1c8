/*
 * Computes the jackpot, stock and section numbers of betting from plain arguments, without stored
 * state. The jackpot of a game adds up the money of its valid sections and passes the sum to the
 * overload that takes a pool. Products and sums are formed unsigned, because signed overflow would
 * be undefined, and are then cast back.
 */
#include "platform_common/money/BettingFormulas.h"

#include <algorithm>

namespace {

int64_t wrappingProduct(int64_t amount, int factor) {
    return static_cast<int64_t>(static_cast<uint64_t>(amount) * factor);
}

} // namespace

bool IsValidBetStepInfo(const S_BET_BASIC_INFO_SUB* section) {
    constexpr uint32_t kStakeBack = 100;
    return section && section->blackMoney > 0 && section->whiteMoney > 0 && section->blackMultiplier > kStakeBack &&
           section->whiteMultiplier > kStakeBack;
}

int64_t CalcStepBettingJackpotMoney(int64_t pool) {
    // Dividing first drops what does not fill 5000: a pool of 12,000 gives 200, and one of 4,999
    // gives 0.
    return pool / 5000 * 100;
}

int64_t CalcStepBettingJackpotMoney(const S_BET_BASIC_INFO* bets, int section) {
    uint64_t pool = 0;
    // Index i holds section i + 1, so section 3 adds up indexes 0 and 1. Null ends the loop before
    // its first round.
    for (int i = 0; bets && i + 1 < section && i < std::ssize(bets->sections); ++i) {
        const S_BET_BASIC_INFO_SUB& staked = bets->sections[i];
        if (IsValidBetStepInfo(&staked))
            pool += static_cast<uint64_t>(staked.blackMoney) + staked.whiteMoney;
    }
    return CalcStepBettingJackpotMoney(static_cast<int64_t>(pool));
}

int64_t GetStockBetMoneyWithAdjustTax(int betType, int step, int64_t amount) {
    // Those of type 1; type 2 reads them from the other end.
    constexpr int kPrices[] = {800, 750, 700, 650, 600, 550, 500, 450, 400, 350, 300, 250, 200};
    constexpr int kPercents[] = {110, 120, 130, 140, 150, 160, 180, 200, 230, 260, 300, 360, 460};
    constexpr int kLastStep = std::size(kPrices) - 1;
    if (step < 0 || step > kLastStep || (betType != 1 && betType != 2))
        return 0;
    const int column = betType == 1 ? step : kLastStep - step;
    // Step 0 of type 1 gives 800 * 110 / 100, or 880 times the amount; step 0 of type 2 uses the
    // last column and gives 920 times.
    return wrappingProduct(amount, kPrices[column] * kPercents[column]) / 100;
}

int64_t GetStockBonusMoney(int64_t amount) {
    return wrappingProduct(amount, 20);
}

int64_t GetStockCommission(int64_t amount) {
    return wrappingProduct(amount, 40);
}

int GetSectionByTotalMove(int moves) {
    constexpr int kFirstMoves[] = {0, 51, 91, 121, 151};
    // Counts the first moves already reached: 50 moves give section 1, 51 give section 2.
    return static_cast<int>(std::ranges::upper_bound(kFirstMoves, moves) - kFirstMoves);
}

int GetSectionByTotalMoveNineLine(int moves) {
    return moves >= 0 && moves <= 20 ? 1 : kBettingClosedSection;
}
