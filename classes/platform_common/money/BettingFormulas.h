#pragma once

// The arithmetic of bets on other players' games, as the servers do it. Amounts come from the wire, so a result
// that does not fit into 64 bits wraps around and is never undefined.

#include "platform_common/records/BettingRecords.h"

#include <cstdint>

/// The section after the last one, in which no more bets are taken.
inline constexpr int kBettingClosedSection = 5;

/// A section counts when both sides were bet on and both pay more than the stake; any other is cancelled.
bool IsValidBetStepInfo(const S_BET_BASIC_INFO_SUB* section);

/// Two percent of the pool, in whole hundreds.
int64_t CalcStepBettingJackpotMoney(int64_t pool);
/// That of the valid sections before `section`, which counts from 1; by default of all. 0 for null.
int64_t CalcStepBettingJackpotMoney(const S_BET_BASIC_INFO* bets, int section = kBettingClosedSection);

/// For bet types 1 and 2 and steps 0 to 12; 0 for any other.
int64_t GetStockBetMoneyWithAdjustTax(int betType, int step, int64_t amount);
int64_t GetStockBonusMoney(int64_t amount);
int64_t GetStockCommission(int64_t amount);

constexpr bool IsBroadCastBettingInfoRoom(int matchKind) {
    return matchKind > 0;
}

/// 1 to 5; 0 for a negative count.
int GetSectionByTotalMove(int moves);
/// 1 or 5.
int GetSectionByTotalMoveNineLine(int moves);
