#pragma once

// What a section bet may stake and what it pays: the popups promise it, and the practice server keeps to it.

#include "platform_common/money/ZurivPremium.h"
#include "platform_common/records/BettingRecords.h"

#include <cstdint>

/// The most that a player with these benefits may stake in one section of that kind of match.
int64_t sectionBetLimitOf(const PremiumInfo& benefits, int matchKind);

/// In hundredths, and never less than the stake.
int64_t betMultiplier(const S_BET_BASIC_INFO_SUB& section, int colour);
/// The stake times the multiplier, and the face value of the plus items on top. It wraps around when it does not
/// fit, since the amounts may come from the wire.
int64_t wonBetPayout(int64_t stake, int64_t multiplier, int itemFlags);
/// What the protect items give back: the stake, up to their face value.
int64_t lostBetPayout(int64_t stake, int itemFlags);
