#pragma once

#include "mirel2d/input/Event.h"
#include "mirel2d/input/EventListener.h"
#include "mirel2d/input/Touch.h"
#include "mirel2d/scene/Node.h"

namespace mirel2d {

/// A node that can take touches, one by one, and keys. It starts with the world's size and its
/// anchor in the middle, ignored for the position.
class Layer : public Node {
public:
    static Layer* create() { return makeInitialized<Layer>(&Layer::init); }
    Layer();
    ~Layer() override;

    /// Registers or removes the touch listener, at scene-graph priority. Off drops claimed touches.
    virtual void setTouchEnabled(bool enabled);
    bool isTouchEnabled() const { return m_touchEnabled; }
    /// Whether a claimed touch is kept from lower listeners; true at first.
    virtual void setSwallowsTouches(bool swallows);
    /// Null while touch is off.
    TouchListener* getTouchListener() const { return m_touchListener.get(); }

    virtual void setKeypadEnabled(bool enabled);
    bool isKeypadEnabled() const { return m_keyListener.get() != nullptr; }

    /// True claims the touch: only then do the other three follow. The base claims none.
    virtual bool onTouchBegan(Touch* touch, Event* event);
    virtual void onTouchMoved(Touch* touch, Event* event);
    virtual void onTouchEnded(Touch* touch, Event* event);
    virtual void onTouchCancelled(Touch* touch, Event* event);
    virtual void onKeyReleased(KeyCode key, Event* event);

protected:
    /// An unregistered listener that calls the four handlers and swallows as the layer does, for
    /// subclasses that register it in their own way and keep it in m_touchListener.
    RefPtr<TouchListener> makeTouchListener();

    bool m_touchEnabled = false;
    bool m_swallowsTouches = true;
    /// Removed from the dispatcher when the layer dies.
    RefPtr<TouchListener> m_touchListener;

private:
    RefPtr<KeyListener> m_keyListener;
};

} // namespace mirel2d
