/*
 * Finds the listeners for each touch, released key and custom event and calls them in turn. An
 * event first takes a snapshot through recipients, and deliver then passes over whoever has been
 * removed or registered anew since. A touch that begins asks the snapshot in order; those who
 * claim it are kept in m_touches under the finger's id, and its later phases go to them alone.
 * Each registration takes a fresh number from m_lastRegistration, and 0 means not registered,
 * which is how a stale snapshot or claim is told from a live one.
 */
#include "mirel2d/input/EventDispatcher.h"

#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/KeepAlive.h"
#include "mirel2d/scene/Scene.h"

#include <algorithm>
#include <functional>
#include <utility>

namespace mirel2d {
namespace {

constexpr int kCustomListenerPriority = 1;
constexpr double kDoubleTapSeconds = 0.4;
/// How far apart its two taps may be, in the world.
constexpr float kDoubleTapReach = 40;

} // namespace

// Registration

void EventDispatcher::addEventListenerWithSceneGraphPriority(EventListener* listener, Node* node) {
    if (!listener || !node || listener->isRegistered())
        return;
    listener->m_registration = ++m_lastRegistration;
    listener->m_node = node;
    node->m_listeners.emplace_back(listener);
}

void EventDispatcher::addEventListenerWithFixedPriority(EventListener* listener, int priority) {
    if (!listener || listener->isRegistered())
        return;
    listener->m_registration = ++m_lastRegistration;
    listener->m_priority = priority;
    // The upper bound puts a newcomer behind its equals: a second 1 added to -1, 1, 5 gives -1, 1,
    // 1, 5.
    m_fixed.emplace(std::ranges::upper_bound(m_fixed, priority, {}, &EventListener::m_priority), listener);
}

CustomListener* EventDispatcher::addCustomEventListener(std::string name, CustomListener::Callback callback) {
    if (!callback)
        return nullptr;
    const auto listener = makeRef<CustomListener>(std::move(name), std::move(callback));
    addEventListenerWithFixedPriority(listener, kCustomListenerPriority);
    return listener;
}

void EventDispatcher::removeEventListener(EventListener* listener) {
    if (!listener || !listener->isRegistered())
        return;
    // What its callbacks captured may remove listeners when it dies, so it must not die inside the erase.
    const RefPtr<EventListener> held(listener);
    // From here on deliver refuses this listener, even where a snapshot or a claimed touch still
    // holds it.
    listener->m_registration = 0;
    Node* node = std::exchange(listener->m_node, nullptr);
    // A node means that the listener is in that node's list, none that it is in m_fixed.
    std::erase(node ? node->m_listeners : m_fixed, listener);
}

void EventDispatcher::removeEventListenersForTarget(Node* node) {
    // Reads the end of the list afresh each time, because one removal may bring about others.
    while (node && !node->m_listeners.empty())
        removeEventListener(node->m_listeners.back());
}

void EventDispatcher::reset() {
    // Claimers get no onTouchCancelled here. Listeners on nodes stay registered, and
    // m_lastRegistration runs on, so numbers from before are not dealt out again.
    m_touches.clear();
    while (!m_fixed.empty())
        removeEventListener(m_fixed.back());
    m_inputBlocked = false;
    m_lastTouch = {};
}

// Order and delivery. The order is read off the tree when an event sets out, so changing the tree costs nothing
// here, and a moving finger only reaches those who claimed it.

template <class Listener>
void EventDispatcher::collect(Node& node, std::vector<Recipient<Listener>>& found) {
    // The walk goes from front to back and stops its first loop at the first negative z order, so
    // the children must be sorted. Children at -1, 0 and 2 give 2, 0, the node itself, -1. With
    // isOverChild the first loop is skipped and the node comes before them all.
    node.sortAllChildren();
    auto child = node.getChildren().rbegin();
    const auto end = node.getChildren().rend();
    for (; !node.isOverChild() && child != end && (*child)->getLocalZOrder() >= 0; ++child)
        collect(**child, found);
    for (EventListener* listener : node.m_listeners) {
        if (auto* wanted = dynamic_cast<Listener*>(listener))
            found.push_back({wanted, listener->m_registration});
    }
    for (; child != end; ++child)
        collect(**child, found);
}

template <class Listener>
std::vector<EventDispatcher::Recipient<Listener>> EventDispatcher::recipients() const {
    std::vector<Recipient<Listener>> found;
    if (Scene* scene = Director::getInstance()->getRunningScene())
        collect(*scene, found);
    // Highest global z order first. The sort must be stable, or listeners with equal values would
    // lose the order of the tree walk.
    std::ranges::stable_sort(found, std::greater(),
                             [](const auto& each) { return each.listener->m_node->getGlobalZOrder(); });

    std::ptrdiff_t beforeScene = 0;
    // m_fixed is already sorted, so -2, -1, 1 around scene listeners A and B becomes -2, -1, A, B,
    // 1.
    for (EventListener* listener : m_fixed) {
        if (auto* wanted = dynamic_cast<Listener*>(listener))
            found.insert(listener->m_priority < 0 ? found.begin() + beforeScene++ : found.end(),
                         {wanted, listener->m_registration});
    }
    return found;
}

template <class Listener, class Call>
void EventDispatcher::deliver(const Recipient<Listener>& recipient, Call call) {
    Listener& listener = *recipient.listener;
    // Must come before the owner is touched: an owner removes its listener before it dies, so
    // m_owner is only good while the registration holds.
    if (listener.m_registration != recipient.registration)
        return;
    const auto node = keepAlive(listener.m_node);
    const auto owner = keepAlive(listener.m_owner);
    call(listener);
}

bool EventDispatcher::isOnStage(const EventListener& listener) {
    return !listener.m_node || listener.m_node->isRunning();
}

bool EventDispatcher::isInputBlocked() const {
    return m_inputBlocked || Director::getInstance()->hasNextScene();
}

// Touches

void EventDispatcher::dispatchTouch(TouchPhase phase, int id, Vec2 worldPoint) {
    // A count and not a flag, so that a dispatch started inside a callback does not end the outer
    // one's state.
    ++m_inputDepth;
    if (phase == TouchPhase::Began)
        beginTouch(id, worldPoint);
    else
        continueTouch(phase, id, worldPoint);
    --m_inputDepth;
}

void EventDispatcher::beginTouch(int id, Vec2 worldPoint) {
    // The end of this finger's last touch may have been lost, outside the window for one.
    cancelTouch(id);
    // A refused touch gets no entry in m_touches, so its moves and its end find nothing and are
    // dropped.
    if (isInputBlocked() || isSecondTap(worldPoint))
        return;

    // Only place and time are given; hasPressed and guardSeconds return to false and 0.
    m_lastTouch = {worldPoint, Clock::monotonicSeconds()};
    const auto active = m_touches[id] = std::make_shared<ActiveTouch>(ActiveTouch{Touch(id, worldPoint), {}});
    Event event;
    for (const auto& recipient : recipients<TouchListener>()) {
        deliver(recipient, [&](TouchListener& listener) {
            // Whoever returns false is not asked about this touch again. A handler may also stop
            // the event without claiming it.
            if (!isOnStage(listener) || !listener.onTouchBegan || !listener.onTouchBegan(&active->touch, &event))
                return;
            active->claims.push_back(recipient);
            if (listener.getSwallowMode() == SwallowMode::Swallow)
                event.stopPropagation();
        });
        if (event.isStopped())
            break;
    }
}

void EventDispatcher::continueTouch(TouchPhase phase, int id, Vec2 worldPoint) {
    const auto found = m_touches.find(id);
    if (found == m_touches.end())
        return;
    const std::shared_ptr<ActiveTouch> active = found->second;
    // Erased before the callbacks run, so that one of them cancelling the same finger finds
    // nothing and no end is told twice. The local pointer keeps the touch alive until then.
    if (phase != TouchPhase::Moved)
        m_touches.erase(found);
    active->touch.moveTo(worldPoint);
    // The guard time thus counts from the last move or end, not from the beginning.
    m_lastTouch.place = worldPoint;
    m_lastTouch.time = Clock::monotonicSeconds();

    // Every claimer hears, whatever the others do with the event: none may be left waiting for an end.
    Event event;
    for (auto& claim : active->claims) {
        if (!claim.listener)
            continue;
        const bool moves = phase == TouchPhase::Moved && isOnStage(*claim.listener);
        const bool ends = phase == TouchPhase::Ended && isOnStage(*claim.listener);
        // A move leaves the claim in place. An end or a cancel empties it before the call, so a
        // claimer cancelled during a move is skipped from then on.
        const auto recipient = moves ? claim : std::exchange(claim, {});
        deliver(recipient, [&](TouchListener& listener) {
            const auto& callback = moves  ? listener.onTouchMoved
                                   : ends ? listener.onTouchEnded
                                          : listener.onTouchCancelled;
            if (callback)
                callback(&active->touch, &event);
        });
    }
}

void EventDispatcher::expectSecondTap() {
    // A longer guard set by expectSecondTapFor is kept: 1 second stays 1, while 0 becomes 0.4.
    if (m_lastTouch.hasPressed)
        m_lastTouch.guardSeconds = std::max(m_lastTouch.guardSeconds, kDoubleTapSeconds);
}

// With a guard of 0.4 and a last touch at (100, 100), a tap 0.3 seconds later at (120, 100) is a
// second tap; one after 0.5 seconds, or at (150, 100), is not.
bool EventDispatcher::isSecondTap(Vec2 worldPoint) const {
    return Clock::monotonicSeconds() - m_lastTouch.time < m_lastTouch.guardSeconds &&
           (worldPoint - m_lastTouch.place).length() < kDoubleTapReach;
}

void EventDispatcher::cancelTouch(int id) {
    if (const auto found = m_touches.find(id); found != m_touches.end())
        continueTouch(TouchPhase::Cancelled, id, found->second->touch.getLocation());
}

void EventDispatcher::cancelAllTouches() {
    // Takes the first entry afresh each time, since a callback may end other touches meanwhile.
    while (!m_touches.empty())
        cancelTouch(m_touches.begin()->first);
}

// Keys and custom events

void EventDispatcher::dispatchKeyReleased(KeyCode key) {
    if (isInputBlocked())
        return;
    const auto listeners = recipients<KeyListener>();

    // A popup that closes on the key lives until the scene below has heard it too, and can see that it was open.
    std::vector<RefPtr<Node>> nodes;
    nodes.reserve(listeners.size());
    for (const auto& recipient : listeners)
        nodes.emplace_back(recipient.listener->m_node);

    ++m_inputDepth;
    Event event;
    for (const auto& recipient : listeners) {
        deliver(recipient, [&](KeyListener& listener) {
            if (!event.isStopped() && isOnStage(listener) && listener.onKeyReleased)
                listener.onKeyReleased(key, &event);
        });
    }
    --m_inputDepth;
}

// Unlike touches and keys, custom events ignore isInputBlocked and do not count as handling input.
void EventDispatcher::dispatchCustomEvent(std::string name, void* userData) {
    CustomEvent event(std::move(name), userData);
    for (const auto& recipient : recipients<CustomListener>()) {
        // The parameter has been moved from, so the name is read from the event.
        if (recipient.listener->eventName != event.getEventName())
            continue;
        deliver(recipient, [&](CustomListener& listener) {
            if (!event.isStopped() && isOnStage(listener) && listener.onEvent)
                listener.onEvent(&event);
        });
    }
}

} // namespace mirel2d
