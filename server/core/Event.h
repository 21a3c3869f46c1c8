#pragma once

#include <functional>
#include <vector>

namespace server {

/// Something that one service does and others want to know of. Services live as long as the server, so a
/// subscription is never taken back.
template <class... Arguments>
class Event {
public:
    void subscribe(std::function<void(Arguments...)> listener) { m_listeners.push_back(std::move(listener)); }

    /// Tells the listeners, in the order in which they subscribed.
    void operator()(Arguments... arguments) const {
        for (const auto& listener : m_listeners)
            listener(arguments...);
    }

private:
    std::vector<std::function<void(Arguments...)>> m_listeners;
};

} // namespace server
