/*
 * Orders actions by due time but holds them weakly: the `Timer` that `set` returns owns the entry.
 * A dropped timer leaves an expired entry behind, which `runNext` discards when its time comes.
 */
#include "server/core/Timers.h"

#include "server/core/Time.h"

#include <algorithm>

namespace server {

Timer Timers::after(double seconds, Action action) {
    return set(seconds, {std::move(action), std::nullopt});
}

Timer Timers::every(double seconds, Action action) {
    return set(seconds, {std::move(action), seconds});
}

Timer Timers::set(double seconds, Entry entry) {
    auto timer = std::make_shared<Entry>(std::move(entry));
    m_entries.emplace(monotonicSeconds() + seconds, timer);
    return timer;
}

bool Timers::runNext(double now) {
    if (m_entries.empty() || m_entries.begin()->first > now)
        return false;
    // Held here, the entry outlives an action that drops its own timer.
    if (const auto entry = m_entries.extract(m_entries.begin()).mapped().lock()) {
        // Entered again before the call, so a repeating timer goes on even if its action throws.
        if (entry->period)
            m_entries.emplace(monotonicSeconds() + *entry->period, entry);
        entry->action();
    }
    // Also true for an expired entry, so the caller's loop goes on to the next.
    return true;
}

std::optional<double> Timers::secondsToNext() const {
    if (m_entries.empty())
        return std::nullopt;
    return std::max(m_entries.begin()->first - monotonicSeconds(), 0.0);
}

size_t Timers::count() const {
    return std::ranges::count_if(m_entries, [](const auto& entry) { return !entry.second.expired(); });
}

} // namespace server
