/*
 * Carries wheel turns through the event dispatcher as a custom event, whose user data is the Wheel
 * itself.
 */
#include "mirel2d/input/Wheel.h"

#include "mirel2d/base/Director.h"
#include "mirel2d/input/EventDispatcher.h"

namespace mirel2d {
namespace {

constexpr char kEventWheel[] = "event_mouse_wheel";

} // namespace

void Wheel::listen(Node* node, std::function<bool(const Wheel&)> take) {
    const auto listener = makeRef<CustomListener>(kEventWheel, [take = std::move(take)](CustomEvent* event) {
        // The cast relies on each sender of this event name passing a Wheel, as dispatch does.
        if (take(*static_cast<const Wheel*>(event->getUserData())))
            event->stopPropagation();
    });
    Director::getInstance()->getEventDispatcher()->addEventListenerWithSceneGraphPriority(listener, node);
}

void Wheel::dispatch() {
    Director::getInstance()->getEventDispatcher()->dispatchCustomEvent(kEventWheel, this);
}

} // namespace mirel2d
