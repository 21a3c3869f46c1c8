#pragma once

#include "platform_common/records/BettingRecords.h"

namespace server {

/// The odds and the totals of the bets on one game.
///
/// A section's odds are fixed when it opens, so a bet pays what was shown when it was made: 95 % of the fair odds,
/// in tenths, and 9.9 at most. Where that leaves the favourite no more than the stake, the section is cancelled.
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
    bool isCancelled(int section) const;
    int64_t jackpot() const;
    const S_BET_BASIC_INFO& record() const { return m_record; }

private:
    S_BET_BASIC_INFO m_record{.head = 1, .sections = {}};
    int m_opened = 0;
};

} // namespace server
