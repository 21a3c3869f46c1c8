#pragma once

#include "mirel2d/base/Ref.h"
#include "mirel2d/input/Event.h"
#include "mirel2d/input/EventListener.h"
#include "mirel2d/input/Touch.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace mirel2d {

/// Brings touches, keys and custom events to their listeners, in this order: negative fixed
/// priorities, the running scene from what is drawn last to what is drawn first (hidden nodes
/// too), then the other fixed priorities. Equal priorities go by the order of adding.
///
/// A callback may add and remove listeners and nodes. What it removes hears no more; what it adds
/// hears the next event.
class EventDispatcher {
public:
    /// The listener hears while `node` is in the running scene, and is removed when the node dies.
    /// Null and a listener that is registered already are ignored, here and below.
    void addEventListenerWithSceneGraphPriority(EventListener* listener, Node* node);
    void addEventListenerWithFixedPriority(EventListener* listener, int priority);
    /// Registers a new listener at fixed priority 1; null without a callback.
    CustomListener* addCustomEventListener(std::string name, CustomListener::Callback callback);
    /// The touches it had claimed are dropped without a call.
    void removeEventListener(EventListener* listener);
    void removeEventListenersForTarget(Node* node);

    /// A claimer whose node has left the running scene gets "cancelled" in place of what follows.
    void dispatchTouch(TouchPhase phase, int id, Vec2 worldPoint);
    /// Says that the touch under way has pressed a button.
    void notePress() { m_lastTouch.hasPressed = true; }
    /// Says that something else lies under the finger from now on. If the last touch has pressed a button, no other
    /// begins in its place for as long as a double tap takes: it is meant for what lay there before.
    void expectSecondTap();
    /// The same after any touch, for that long.
    void expectSecondTapFor(double seconds) { m_lastTouch.guardSeconds = seconds; }
    bool isSecondTap(Vec2 worldPoint) const;
    /// While a touch or a key is with its listeners: what happens then was asked for by the player.
    bool isHandlingInput() const { return m_inputDepth > 0; }
    Vec2 getLastTouchPlace() const { return m_lastTouch.place; }
    /// Ends every touch in progress, as when the program goes to the background.
    void cancelAllTouches();
    void dispatchKeyReleased(KeyCode key);
    void dispatchCustomEvent(std::string name, void* userData = nullptr);

    /// While blocked, no touch begins and no key arrives; touches in progress go on. It is the same while another
    /// scene is about to take this one's place.
    void setInputBlocked(bool blocked) { m_inputBlocked = blocked; }

    /// Forgets the fixed-priority listeners and the touches in progress.
    void reset();

private:
    /// A listener as it was registered when an event set out.
    template <class Listener>
    struct Recipient {
        RefPtr<Listener> listener;
        unsigned registration;
    };

    struct ActiveTouch {
        Touch touch;
        std::vector<Recipient<TouchListener>> claims;
    };

    struct LastTouch {
        Vec2 place;
        double time = 0;
        bool hasPressed = false; ///< a button
        double guardSeconds = 0; ///< How long after it no other begins in its place.
    };

    template <class Listener>
    std::vector<Recipient<Listener>> recipients() const;
    template <class Listener>
    static void collect(Node& node, std::vector<Recipient<Listener>>& found);
    template <class Listener, class Call>
    static void deliver(const Recipient<Listener>& recipient, Call call);
    static bool isOnStage(const EventListener& listener);
    bool isInputBlocked() const;

    void beginTouch(int id, Vec2 worldPoint);
    void continueTouch(TouchPhase phase, int id, Vec2 worldPoint);
    void cancelTouch(int id);

    /// By rising priority.
    std::vector<RefPtr<EventListener>> m_fixed;
    /// Shared with the dispatch under way, which a callback may overtake by ending the touch.
    std::map<int, std::shared_ptr<ActiveTouch>> m_touches;
    LastTouch m_lastTouch;
    int m_inputDepth = 0;
    unsigned m_lastRegistration = 0;
    bool m_inputBlocked = false;
};

} // namespace mirel2d
