#pragma once

#include "mirel2d/base/Ref.h"
#include "mirel2d/input/Event.h"

#include <functional>
#include <string>
#include <utility>

namespace mirel2d {

class Node;
class Touch;

/// Something registered with the EventDispatcher, which holds it until it is removed.
class EventListener : public Ref {
public:
    bool isRegistered() const { return m_registration != 0; }
    /// The object behind the callbacks, kept alive during each call. It must remove the listener
    /// before it dies. A listener at scene-graph priority needs none: its node is kept alive.
    void setOwner(Ref* owner) { m_owner = owner; }

protected:
    EventListener() = default;

private:
    friend class EventDispatcher;
    friend class Node;

    Ref* m_owner = nullptr;
    Node* m_node = nullptr; ///< at scene-graph priority
    int m_priority = 0;     ///< otherwise
    /// New with each registration, so that a touch claimed under an earlier one is not delivered.
    unsigned m_registration = 0;
};

/// What becomes of a touch that a listener has claimed.
enum class SwallowMode {
    PassOn = 0,  ///< lower listeners are asked too
    Swallow = 1, ///< no one else gets it
    Share = 2,   ///< as PassOn; set on menus that were told not to swallow
};

/// Hears touches one by one. Any callback may be empty.
class TouchListener : public EventListener {
public:
    static TouchListener* create() { return makeAutoreleased<TouchListener>(); }

    /// Read after onTouchBegan has returned, so that handler may change it for the same touch.
    void setSwallowMode(SwallowMode mode) { m_swallowMode = mode; }
    SwallowMode getSwallowMode() const { return m_swallowMode; }
    void setSwallowTouches(bool swallow) { m_swallowMode = swallow ? SwallowMode::Swallow : SwallowMode::PassOn; }

    /// True claims the touch: only then do the other three follow.
    std::function<bool(Touch*, Event*)> onTouchBegan;
    std::function<void(Touch*, Event*)> onTouchMoved;
    std::function<void(Touch*, Event*)> onTouchEnded;
    std::function<void(Touch*, Event*)> onTouchCancelled;

private:
    SwallowMode m_swallowMode = SwallowMode::PassOn;
};

/// Hears keys when they are released.
class KeyListener : public EventListener {
public:
    static KeyListener* create() { return makeAutoreleased<KeyListener>(); }

    std::function<void(KeyCode, Event*)> onKeyReleased;
};

/// Hears the custom events of one name.
class CustomListener : public EventListener {
public:
    using Callback = std::function<void(CustomEvent*)>;

    static CustomListener* create(std::string name, Callback callback) {
        return makeAutoreleased<CustomListener>(std::move(name), std::move(callback));
    }
    CustomListener(std::string name, Callback callback)
        : eventName(std::move(name)), onEvent(std::move(callback)) {}

    const std::string eventName;
    const Callback onEvent;
};

} // namespace mirel2d
