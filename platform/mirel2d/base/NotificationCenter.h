#pragma once

#include "mirel2d/base/Ref.h"

#include <concepts>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace mirel2d {

/// Named notifications, delivered before the post returns, in the order of registration.
///
/// An observer is held only while it is being called, so it must remove itself before it dies.
/// During a post observers may be removed (they hear no more), added (they hear the next post)
/// and may post themselves.
class NotificationCenter {
public:
    static NotificationCenter* getInstance();

    /// `member` receives the posted object, which may be null. A target observes a name once:
    /// adding it again does nothing.
    template <std::derived_from<Ref> T>
    void addObserver(Ref* target, void (T::*member)(Ref*), std::string_view name) {
        add(target, static_cast<Handler>(member), name);
    }

    void removeObserver(const Ref* target, std::string_view name);
    void removeAllObservers(const Ref* target);
    void postNotification(std::string_view name, Ref* object = nullptr);

    /// Of all names together.
    std::size_t getObserverCount() const;
    /// Forgets every observer.
    void reset();

private:
    using Handler = void (Ref::*)(Ref*);

    struct Observer {
        std::uint64_t serial; ///< rises with each registration
        Ref* target;
        Handler handler;
    };

    void add(Ref* target, Handler handler, std::string_view name);

    /// Names are never erased, so a running post can keep its list.
    std::map<std::string, std::vector<Observer>, std::less<>> m_observers;
    std::uint64_t m_nextSerial = 0;
};

} // namespace mirel2d
