/*
 * Keeps a list of observers for each name and calls them in turn when that name is posted.
 * Registrations are appended with rising serial numbers, so every list stays sorted by serial,
 * which the binary search in `postNotification` needs. Removing empties lists but leaves the names
 * in the map.
 */
#include "mirel2d/base/NotificationCenter.h"

#include "mirel2d/base/KeepAlive.h"

#include <algorithm>

namespace mirel2d {

NotificationCenter* NotificationCenter::getInstance() {
    // Never destroyed: observers remove themselves in destructors, which may run at exit.
    static auto* const instance = new NotificationCenter;
    return instance;
}

void NotificationCenter::add(Ref* target, Handler handler, std::string_view name) {
    if (!target || !handler)
        return;
    auto& observers = m_observers[std::string(name)];
    // Only the target is compared: a second handler of the same target for this name is ignored
    // too.
    if (std::ranges::find(observers, target, &Observer::target) == observers.end())
        observers.push_back({m_nextSerial++, target, handler});
}

void NotificationCenter::removeObserver(const Ref* target, std::string_view name) {
    if (const auto found = m_observers.find(name); found != m_observers.end())
        std::erase_if(found->second, [&](const Observer& observer) { return observer.target == target; });
}

void NotificationCenter::removeAllObservers(const Ref* target) {
    for (const auto& [name, observers] : m_observers)
        removeObserver(target, name);
}

void NotificationCenter::postNotification(std::string_view name, Ref* object) {
    const auto found = m_observers.find(name);
    if (found == m_observers.end())
        return;
    const auto heldObject = keepAlive(object);
    const std::vector<Observer>& observers = found->second;

    // Each call may change the list, so the place in it is kept as a serial number.
    const std::uint64_t end = m_nextSerial;
    // With serials 3, 5 and 8 and `end` 9, the search after the first call starts at 4. It finds
    // 5, or 8 if 5 has been removed meanwhile; an observer added by a handler gets 9 or more and
    // ends the loop.
    for (std::uint64_t serial = 0;;) {
        const auto next = std::ranges::lower_bound(observers, serial, {}, &Observer::serial);
        if (next == observers.end() || next->serial >= end)
            return;
        serial = next->serial + 1;
        // Copied out, because the call may change the list and leave `next` dangling.
        const Handler handler = next->handler;
        if (const auto target = keepAlive(next->target))
            (target.get()->*handler)(object);
    }
}

std::size_t NotificationCenter::getObserverCount() const {
    std::size_t count = 0;
    for (const auto& [name, observers] : m_observers)
        count += observers.size();
    return count;
}

void NotificationCenter::reset() {
    // Only the lists are cleared, so a post that is still running finds its list empty and ends.
    for (auto& [name, observers] : m_observers)
        observers.clear();
}

} // namespace mirel2d
