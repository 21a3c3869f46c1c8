#pragma once

#include "platform_common/records/BettingRecords.h"

namespace server {

/// The odds and the totals of the bets on one game.
///
/// A section's odds are fixed when it opens, so a bet pays what was shown when it was made: 90 % of the fair odds,
/// in tenths, and 9.9 at most. Where that leaves the favourite no more than the stake, the section is cancelled.
/// A side whose chances have outgrown its odds is closed until the next section.
class Book {
public:
    static constexpr int kSections = 4;

    /// `crowd` house players are taken to have bet, each way as the odds suggest.
    void openNextSection(double blackPercent, int crowd);
    void add(int colour, int64_t stake, bool isNewBettor);

    /// The one that was opened last, from 0.
    int section() const { return m_opened - 1; }
    /// In hundredths.
    int rate(int section, int colour) const;
    /// Whether a bet on that side would win money on average, now that its chance is `winPercent`.
    bool overpays(int colour, double winPercent) const;
    bool isCancelled(int section) const;
    int64_t jackpot() const;
    const S_BET_BASIC_INFO& record() const { return m_record; }

private:
    S_BET_BASIC_INFO m_record{.head = 1, .sections = {}};
    int m_opened = 0;
};

} // namespace server
