/*
 * Keeps one player's time as the seconds left at a certain moment and, while it runs, that moment.
 * Nothing ticks: the time left is worked out on request, and the owner has to call
 * beginNextPeriod() when it runs out.
 */
#include "server/games/GameClock.h"

#include "server/core/Time.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace server {

void GameClock::run(bool running, double least) {
    m_seconds = secondsLeft();
    m_least = least;
    m_runningSince = running ? std::optional(monotonicSeconds()) : std::nullopt;
}

void GameClock::press() {
    ++m_moves;
    if (m_isInByoyomi)
        set(m_control.periodSeconds);
}

bool GameClock::beginNextPeriod() {
    // Leaving the main time uses up no period; a later call does.
    if (std::exchange(m_isInByoyomi, true))
        ++m_periodsUsed;
    set(periodsLeft() > 0 ? m_control.periodSeconds : 0);
    return periodsLeft() > 0;
}

void GameClock::set(double seconds) {
    m_seconds = seconds;
    if (m_runningSince)
        m_runningSince = monotonicSeconds();
}

double GameClock::secondsLeft() const {
    if (!m_runningSince)
        return m_seconds;
    // With 30 seconds, a least of 10 and 60 gone, 10 are left; a clock that had 6 stays at 6.
    return std::max(m_seconds - (monotonicSeconds() - *m_runningSince), std::min(m_seconds, m_least));
}

int GameClock::wholeSecondsLeft() const {
    return std::max(static_cast<int>(std::lround(secondsLeft())), 0);
}

GamerTime GameClock::record(bool isToMove) const {
    GamerTime time{};
    time.isRunning = isToMove;
    time.isInByoyomi = m_isInByoyomi;
    time.secondsLeft = wholeSecondsLeft();
    time.moveCount = static_cast<int16_t>(m_moves);
    time.byoyomiCount = static_cast<int16_t>(periodsLeft());
    time.byoyomiSeconds = static_cast<int16_t>(m_control.periodSeconds);
    return time;
}

} // namespace server
