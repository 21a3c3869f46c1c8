/*
 * Turns dispatcher events into virtual calls on a node. Switching touch or keys on creates a
 * listener and registers it with the layer as its node; switching off removes and drops it. The
 * listeners call back through a plain pointer to the layer, so they must leave the dispatcher no
 * later than the layer dies.
 */
#include "mirel2d/scene/Layer.h"

#include "mirel2d/base/Director.h"
#include "mirel2d/input/EventDispatcher.h"

namespace mirel2d {
namespace {

EventDispatcher& dispatcher() {
    return *Director::getInstance()->getEventDispatcher();
}

} // namespace

Layer::Layer() {
    setIgnoreAnchorPointForPosition(true);
    Node::setAnchorPoint({0.5f, 0.5f});
    Node::setContentSize(Director::getInstance()->getWinSize());
}

Layer::~Layer() {
    // Removed by pointer, because a subclass may have registered it other than for this node; the
    // key listener is registered for this node, and Node's destructor removes those.
    dispatcher().removeEventListener(m_touchListener);
}

void Layer::setTouchEnabled(bool enabled) {
    m_touchEnabled = enabled;
    if (!enabled) {
        dispatcher().removeEventListener(m_touchListener);
        m_touchListener.reset();
    } else if (!m_touchListener) {
        // Reached only when no listener is held, so repeated enabling registers just one.
        m_touchListener = makeTouchListener();
        dispatcher().addEventListenerWithSceneGraphPriority(m_touchListener, this);
    }
}

RefPtr<TouchListener> Layer::makeTouchListener() {
    auto listener = makeRef<TouchListener>();
    listener->setOwner(this);
    listener->setSwallowTouches(m_swallowsTouches);
    // Each handler calls a virtual method, so an override in a subclass is reached without a
    // listener of its own.
    listener->onTouchBegan = [this](Touch* touch, Event* event) { return onTouchBegan(touch, event); };
    listener->onTouchMoved = [this](Touch* touch, Event* event) { onTouchMoved(touch, event); };
    listener->onTouchEnded = [this](Touch* touch, Event* event) { onTouchEnded(touch, event); };
    listener->onTouchCancelled = [this](Touch* touch, Event* event) { onTouchCancelled(touch, event); };
    return listener;
}

void Layer::setSwallowsTouches(bool swallows) {
    if (m_swallowsTouches == swallows)
        return;
    m_swallowsTouches = swallows;
    // A listener that was told to share already does not swallow, and stays as it is.
    if (m_touchListener && (swallows || m_touchListener->getSwallowMode() == SwallowMode::Swallow))
        m_touchListener->setSwallowTouches(swallows);
}

void Layer::setKeypadEnabled(bool enabled) {
    if (!enabled) {
        dispatcher().removeEventListener(m_keyListener);
        m_keyListener.reset();
    } else if (!m_keyListener) {
        m_keyListener = makeRef<KeyListener>();
        m_keyListener->onKeyReleased = [this](KeyCode key, Event* event) { onKeyReleased(key, event); };
        dispatcher().addEventListenerWithSceneGraphPriority(m_keyListener, this);
    }
}

bool Layer::onTouchBegan(Touch*, Event*) {
    return false;
}

void Layer::onTouchMoved(Touch*, Event*) {}
void Layer::onTouchEnded(Touch*, Event*) {}
void Layer::onTouchCancelled(Touch*, Event*) {}
void Layer::onKeyReleased(KeyCode, Event*) {}

} // namespace mirel2d
