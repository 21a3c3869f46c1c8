#pragma once

#include "platform_common/records/GameRecords.h"
#include "server/games/Terms.h"

#include <algorithm>
#include <limits>
#include <optional>

namespace server {

/// One player's main time and byo-yomi.
class GameClock {
public:
    static constexpr double kNoLeast = -std::numeric_limits<double>::infinity();

    explicit GameClock(TimeControl control) : m_control(control), m_seconds(control.mainSeconds) {}

    /// A clock that runs already, or stands already, stays as it is. It stops by itself at `least` seconds, or at
    /// once when it has no more than that.
    void run(bool running, double least = kNoLeast);
    /// Goes on from `least` seconds, if it has no more than that.
    void raise(double least) { set(std::max(secondsLeft(), least)); }
    /// A move was made: in byo-yomi the period is whole again.
    void press();
    /// Goes on to the first or the next period. False when there is none: the time is up.
    bool beginNextPeriod();

    /// Of the main time or the period; below 0 once that is overdrawn.
    double secondsLeft() const;
    /// As the players are shown them.
    int wholeSecondsLeft() const;
    int periodsLeft() const { return m_control.periods - m_periodsUsed; }
    bool isInByoyomi() const { return m_isInByoyomi; }
    int moveCount() const { return m_moves; }

    GamerTime record(bool isToMove) const;

private:
    void set(double seconds);

    TimeControl m_control;
    double m_seconds; ///< Left when it last started or stopped.
    std::optional<double> m_runningSince;
    double m_least = kNoLeast;
    bool m_isInByoyomi = false;
    int m_periodsUsed = 0;
    int m_moves = 0;
};

} // namespace server
