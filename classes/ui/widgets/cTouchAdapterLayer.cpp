/*
 * Turns the touches inside a rectangle into drags, taps and flings for a delegate. A touch
 * accepted in onTouchBegan stays with the children until startsDrag finds that it has moved
 * enough; then the menus, lists and adapters below lose it and the delegate gets the scroll steps.
 * m_dragging and m_lastPoint carry the state from one event to the next and are set afresh for
 * each accepted touch.
 */
#include "ui/widgets/cTouchAdapterLayer.h"

#include "z4render/drawing/CCZ4Clipping.h"
#include "z4render/layer/CCZ4UILayer.h"
#include "z4render/menu/CCZ4Menu.h"
#include "z4render/node/CCZ4NodeTree.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

#include <cmath>
#include <utility>

using namespace mirel2d;

namespace {

constexpr float kFlingParameter = 900;

/// A new listener has no claim on the touch that is down.
void dropTouch(Layer& layer) {
    layer.setTouchEnabled(false);
    layer.setTouchEnabled(true);
}

} // namespace

bool cTouchAdapterLayer::initTouchAdapterLayer(Node* owner, SwallowMode swallowMode) {
    if (!owner)
        return false;
    m_swallowMode = swallowMode;
    setTouchEnabled(true);
    // The owner itself has to implement the delegate interface, otherwise the init fails.
    m_delegate = dynamic_cast<cTouchAdapterLayerDelegate*>(owner);
    return m_delegate != nullptr;
}

Node* cTouchAdapterLayer::getTouchScrollChild(const Touch* touch) const {
    for (Node* child : getChildren()) {
        const auto* layer = dynamic_cast<CCZ4UILayer*>(child);
        // A UI layer is measured by its UI node if it has one, but the point is still taken in the
        // child's own space. The first visible hit in child order wins.
        const Node* frame = layer && layer->getUINode() ? layer->getUINode() : child;
        if (child->isVisible() && Rect({}, frame->getContentSize()).contains(child->convertTouchToNodeSpace(touch)))
            return child;
    }
    return nullptr;
}

bool cTouchAdapterLayer::onTouchBegan(Touch* touch, Event* event) {
    if (!m_touchActive)
        return false;
    const Vec2 point = convertTouchToNodeSpace(touch);
    const bool inside = m_touchRect.contains(point);
    if (inside && !ccz4TouchOfClippingArea(this, touch))
        return false;
    // Has to run before touches outside are turned away, since it is for them that the menus in
    // the touched child are told to ignore the touch. A touch inside makes them listen again.
    ccz4RecursiveSetCCZ4MenuTouchIgnore(getTouchScrollChild(touch), !inside);
    if (!inside || (m_delegate && !m_delegate->onAdapterTouchBegan(touch, event)))
        return false;
    m_lastPoint = point;
    m_history.restart(point);
    m_dragging = false;
    // dropTouch leaves the layer with a new listener, so the stored mode is applied again with
    // each accepted touch.
    if (TouchListener* listener = getTouchListener())
        listener->setSwallowMode(m_swallowMode);
    return true;
}

void cTouchAdapterLayer::onTouchMoved(Touch* touch, Event* event) {
    if (m_delegate)
        m_delegate->onAdapterTouchMoved(touch, event);
    const Vec2 point = convertTouchToNodeSpace(touch);
    m_history.add(point);
    // True only for the move that starts the drag, so the children are cancelled once per drag.
    if (_moveTouchProcess(point))
        cancelAndStoleTouch(touch, event);
}

bool cTouchAdapterLayer::_moveTouchProcess(Vec2 point) {
    const bool starts = !m_dragging && startsDrag(point - m_lastPoint);
    if (starts) {
        m_dragging = true;
        m_lastPoint = point; // so that the drag starts without a jump
        if (m_delegate)
            m_delegate->onAdapterScrollBegan({});
    }
    if (m_dragging) {
        // Old point minus new point, so the delta runs against the finger: from x 100 to 90 it is
        // 10. On the move that starts the drag it is zero.
        const Vec2 delta = std::exchange(m_lastPoint, point) - point;
        if (m_delegate)
            m_delegate->onAdapterScrollMoved(delta);
    }
    return starts;
}

void cTouchAdapterLayer::onTouchEnded(Touch* touch, Event* event) {
    if (m_delegate)
        m_delegate->onAdapterTouchEnded(touch, event);
    // RestoreTouch ends up here with a null touch. There is no point from which to tell a tap or a
    // fling, so just the drag is closed.
    if (!touch) {
        m_dragging = false;
        return;
    }
    const Vec2 point = convertTouchToNodeSpace(touch);
    m_history.add(point);
    _endedTouchProcess(point);
}

void cTouchAdapterLayer::onTouchCancelled(Touch* touch, Event* event) {
    // A cancelled touch is handled as an ended one unless the delegate answers false. The drag
    // flag then stays as it is until the next accepted touch.
    if (!m_delegate || m_delegate->onAdapterTouchCancelled(touch, event))
        onTouchEnded(touch, event);
}

void cTouchAdapterLayer::RestoreTouch() {
    if (!m_touchActive)
        return;
    onTouchCancelled(nullptr, nullptr);
    dropTouch(*this);
}

void cTouchAdapterLayer::cancelAndStoleTouch(Touch* touch, Event* event) {
    // Goes through a copy of the list, because handlers called on the way may add or remove
    // children.
    for (const Children children = getChildren(); Node * child : children) {
        if (child->isVisible())
            recursiveCancelled(touch, event, child);
    }
}

void cTouchAdapterLayer::recursiveCancelled(Touch* touch, Event* event, Node* node) {
    if (auto* menu = dynamic_cast<CCZ4Menu*>(node); menu && menu->isTrackingTouch()) {
        menu->onTouchCancelled(touch, event);
    } else if (auto* list = dynamic_cast<CCZ4ScrollLayer*>(node); list && list->isTouchEnabled()) {
        list->onTouchCancelled(touch, event);
        dropTouch(*list);
    } else if (auto* adapter = dynamic_cast<cTouchAdapterLayer*>(node)) {
        adapter->RestoreTouch();
    }
    // The descent goes on whatever the node was, so a menu inside a list is reached as well.
    for (const Children children = node->getChildren(); Node * child : children)
        recursiveCancelled(touch, event, child);
}

bool cTouchScrollAdapterLayer::startsDrag(Vec2 way) const {
    // m_lastPoint stays where the touch began until a drag starts, so slow moves add up. Movement
    // across the axis never counts, while Both starts with the first move.
    return m_axis == Axis::Both || std::abs(m_axis == Axis::Vertical ? way.y : way.x) >= kDragDistance;
}

void cTouchScrollAdapterLayer::_endedTouchProcess(Vec2 point) {
    // Cleared before the delegate is checked, so the drag is over even when there is none.
    const bool dragged = std::exchange(m_dragging, false);
    if (!m_delegate)
        return;
    if (!dragged)
        m_delegate->onAdapterTapEnded(point);
    else if (const auto fling = m_history.flingAt(point))
        m_delegate->onAdapterScrollEnded(fling->stroke * (fling->strength * m_flingMultiplier),
                                         kFlingParameter * m_flingMultiplier);
}
