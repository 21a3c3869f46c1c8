#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>

namespace server {

/// Keeps a timer set. Once its last copy is dropped or replaced the action is never called, so an action may safely
/// refer to whoever holds the only copy, where `timer = {}` cancels.
using Timer = std::shared_ptr<void>;

/// Actions that wait for their time.
class Timers {
public:
    using Action = std::function<void()>;

    [[nodiscard]] Timer after(double seconds, Action action);
    /// The first time after `seconds`. Turns that were slept through are not made up for.
    [[nodiscard]] Timer every(double seconds, Action action);

    /// Calls the earliest action that was due at that time; false when none was.
    bool runNext(double now);
    /// Nothing while no timer is set.
    std::optional<double> secondsToNext() const;
    /// Those that are set.
    size_t count() const;

private:
    struct Entry {
        Action action;
        std::optional<double> period;
    };

    Timer set(double seconds, Entry entry);

    std::multimap<double, std::weak_ptr<Entry>> m_entries; ///< By the time at which they are due.
};

} // namespace server
