#pragma once

#include <string>
#include <utility>

namespace mirel2d {

enum class KeyCode { None = 0, Back = 6 };

/// What the listeners of one touch, key or custom event share.
class Event {
public:
    /// No further listener hears this event.
    void stopPropagation() { m_stopped = true; }
    bool isStopped() const { return m_stopped; }

    /// A note for later listeners: the touch fell on a disabled item.
    void setMarked(bool marked) { m_marked = marked; }
    bool isMarked() const { return m_marked; }

private:
    bool m_stopped = false;
    bool m_marked = false;
};

/// An event known by its name, with whatever its sender and listeners agreed on.
class CustomEvent : public Event {
public:
    explicit CustomEvent(std::string name, void* userData = nullptr)
        : m_name(std::move(name)), m_userData(userData) {}

    const std::string& getEventName() const { return m_name; }
    void* getUserData() const { return m_userData; }

private:
    std::string m_name;
    void* m_userData;
};

} // namespace mirel2d
