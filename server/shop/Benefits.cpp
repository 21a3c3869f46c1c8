#include "server/shop/Benefits.h"

#include "platform_common/RecordReader.h"

namespace server {
namespace {

using ZurivPremium::kGoldMonth, ZurivPremium::kSilverMonth, ZurivPremium::winnersFeePercent;

struct Level {
    int64_t winBonus; ///< for a graded game
    int64_t refill;
    int64_t sectionBetLimit;
    uint8_t betsPerSection;
    int64_t stakeLimit;
    uint8_t feePercent;
    bool freeProblems;
};

/// The client proposes the highest stake that both players can put up, so the limit keeps a newcomer's purse safe.
constexpr Level kNoPremium{20'000, 1'000'000, 5'000'000, 2, 1'000'000, winnersFeePercent(0), false};
constexpr Level kSilver{50'000, 2'000'000, 20'000'000, 3, 100'000'000, winnersFeePercent(kSilverMonth), true};
constexpr Level kGold{100'000, 5'000'000, 100'000'000, 4, 100'000'000, winnersFeePercent(kGoldMonth), true};

/// Whoever knows the record knows the winner.
constexpr int64_t kReplayBetLimit = 100'000;
constexpr int64_t kPlayCost = 10'000;
constexpr int64_t kRefillBelow = 500'000;
constexpr int32_t kNotesPerDay = 100;

PremiumInfo recordOf(const Level& level) {
    PremiumInfo record{};
    record.matchBonus[0] = level.winBonus;
    record.freeRefillMoney = kRefillBelow;
    record.refilledMoney = level.refill;
    record.sectionBetLimit = level.sectionBetLimit;
    record.sectionBetLimitKind1 = level.sectionBetLimit;
    record.sectionBetLimitKind2 = kReplayBetLimit;
    record.sectionBetLimitKind6 = level.sectionBetLimit;
    record.betsPerSection = level.betsPerSection;
    record.stakeLimit = level.stakeLimit;
    record.playCost = kPlayCost;
    record.feePercent = level.feePercent;
    record.noteAllowance = kNotesPerDay;
    record.freeProblems = level.freeProblems;
    return record;
}

/// The premiums of other sites are not sold here, and give nothing.
const std::vector<PremiumInfo>& benefitTable() {
    static const std::vector<PremiumInfo> table = [] {
        std::vector<PremiumInfo> records(CPremiumData::kRecordCount, recordOf(kNoPremium));
        records[CPremiumData::kMobileSilver] = recordOf(kSilver);
        records[CPremiumData::kMobileGold] = recordOf(kGold);
        return records;
    }();
    return table;
}

} // namespace

const PremiumInfo& benefitsOf(int premiumCode) {
    return benefitTable()[CPremiumData::IndexOf(premiumCode, 0)];
}

std::string benefitRecords() {
    return recordBytes(benefitTable());
}

} // namespace server
