#pragma once

#include "server/core/Attempt.h"

#include <functional>
#include <vector>

namespace server {

/// Something that one service does and others want to know of. A listener that throws ends it: inside a transaction
/// all of it is undone. Services live as long as the server, so a subscription is never taken back.
template <class... Arguments>
class Event {
public:
    void subscribe(std::function<void(Arguments...)> listener) { m_listeners.push_back(std::move(listener)); }

    /// Tells the listeners, in the order in which they subscribed.
    void operator()(Arguments... arguments) const {
        for (const auto& listener : m_listeners)
            listener(arguments...);
    }

protected:
    std::vector<std::function<void(Arguments...)>> m_listeners;
};

/// An event that nothing undoes any more. When a listener throws, the others are told all the same, and whoever
/// tells them goes on.
template <class... Arguments>
class News : public Event<Arguments...> {
public:
    void operator()(Arguments... arguments) const {
        for (const auto& listener : this->m_listeners)
            attempt([&] { listener(arguments...); });
    }
};

} // namespace server
