/*
 * Works out the stake limit of a section bet and its payout when won or lost. A win multiplies the
 * stake in hundredths and adds the plus items; a loss returns only what the protect items cover.
 * Both payouts unpack the same item flags and sum the face values of just the kind they need.
 */
#include "platform_common/money/BetPayouts.h"

#include "platform_common/MatchKind.h"
#include "platform_common/money/SectionBetItem.h"
#include "platform_common/money/ZurivPremium.h"
#include "rules/Stone.h"

#include <algorithm>

namespace {

int64_t faceValueOf(int itemFlags, bool (*isOfKind)(int itemCode)) {
    int64_t sum = 0;
    for (const int item : SBItem()->GetItemCodeListFromFlags(itemFlags))
        sum += isOfKind(item) ? SBItem()->GetFaceValue(item) : 0;
    return sum;
}

} // namespace

int64_t sectionBetLimitOf(const PremiumInfo& benefits, int matchKind) {
    switch (matchKind) {
    case kNormalMatch:
        return benefits.sectionBetLimitKind1;
    case kBigMatch:
        return benefits.sectionBetLimitKind2;
    case kNineRankMatch:
        return benefits.sectionBetLimitKind6;
    case kUnnamedMatch:
        // This limit comes from a fixed premium entry, so the player's own benefits do not change
        // it.
        return CPremiumData::GetInstance()->GetPremiumData(CPremiumData::kMatchKind7)->sectionBetLimit;
    default:
        return matchKind >= kLeaguerMatch && matchKind < kNineRankMatch ? benefits.sectionBetLimit : 0;
    }
}

int64_t betMultiplier(const S_BET_BASIC_INFO_SUB& section, int colour) {
    constexpr int64_t kStakeAlone = 100;
    return std::max(kStakeAlone,
                    int64_t{colour == STONE_BLACK ? section.blackMultiplier : section.whiteMultiplier});
}

int64_t wonBetPayout(int64_t stake, int64_t multiplier, int itemFlags) {
    if (stake < 1)
        return 0;
    // Multiplying before dividing keeps the hundredths: 150 at 133 pays 199.
    return static_cast<int64_t>(static_cast<uint64_t>(stake) * static_cast<uint64_t>(multiplier) / 100 +
                                faceValueOf(itemFlags, SectionBetItem::IsPlusItem));
}

int64_t lostBetPayout(int64_t stake, int itemFlags) {
    // The face value is the upper bound of the clamp, so it must not be negative.
    return std::clamp(stake, int64_t{0}, faceValueOf(itemFlags, SectionBetItem::IsProtectItem));
}
