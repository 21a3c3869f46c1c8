// The finger on a list: tap, drag, fling and the spring back; and the mouse wheel.

#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/KeepAlive.h"
#include "mirel2d/input/EventDispatcher.h"
#include "mirel2d/input/Wheel.h"
#include "z4render/menu/CCZ4Menu.h"
#include "z4render/node/CCZ4NodeTree.h"
#include "z4render/popup/CCZ4Popup.h"
#include "z4render/scroll/CCZ4ScrollFeel.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace mirel2d;

namespace {

constexpr int kBeforeSceneGraph = -1;

/// How far the content follows the finger freely beyond an end.
constexpr float kFreePull = 10;
constexpr float kVisibilityDelay = 0.01f;

/// Units a second; a slower list looks like one at rest.
constexpr float kSeenToMove = 120;

constexpr float kOvershootPerStrength = 10;
constexpr float kShortestFlingSeconds = 0.2f;

} // namespace

void CCZ4ScrollLayer::setTouchEnabled(bool enabled) {
    if (enabled == m_touchEnabled)
        return;
    if (!enabled) {
        CCZ4ClippingLayer::setTouchEnabled(false);
        // A finger kept here would make onTouchBegan refuse every finger with another id later on.
        forgetTouch();
        return;
    }
    m_touchEnabled = true;
    m_touchListener = makeTouchListener();
    registerTouchListener();
}

void CCZ4ScrollLayer::registerTouchListener() {
    Director::getInstance()->getEventDispatcher()->addEventListenerWithFixedPriority(m_touchListener,
                                                                                     kBeforeSceneGraph);
}

bool CCZ4ScrollLayer::onTouchBegan(Touch* touch, Event*) {
    // A listener at a fixed priority also hears the touches of other scenes, and those on a popup.
    if (!m_touchEnable || !isRunning() || !isVisibleInTree() || CCZ4Popup::isUnderModalPopup(this))
        return false;

    const Vec2 point = convertTouchToNodeSpace(touch);
    const bool inside = getClippingRect().contains(point);
    // Looked up even for a touch outside the clip, so that the menus of an item hidden there are
    // told to ignore it before the method returns.
    Node* item = getTouchScrollChild(touch);
    // A finger that stops a fling does not mean the button that is passing there, nor one below the list.
    const bool stopsFling =
        m_drawnSpeed > kSeenToMove && m_container->getNumberOfRunningActions() > 0 && !isAutoScrolling();
    if (m_touchListener)
        m_touchListener->setSwallowMode(stopsFling ? SwallowMode::Swallow : SwallowMode::PassOn);
    ccz4RecursiveSetCCZ4MenuTouchIgnore(item, !inside);
    // With no finger held, value_or compares the touch with itself and lets it in; while one is
    // held, a second is refused.
    if (!inside || m_finger.value_or(touch->getID()) != touch->getID())
        return false;

    m_finger = touch->getID();
    m_touchedItem = item;
    // Cleared so that checkScroll reports an end again after this touch, even if the list was
    // there already.
    m_isTop = m_isBottom = false;
    if (isAutoScrolling()) {
        // The touch is still claimed, because its end has to start the marquee again.
        stopAutoScroll();
        return true;
    }
    // Must follow the test for stopsFling, which looks at the container's running actions.
    stopMoving();
    m_isSlidingCancel = false;
    m_isMoveCheck = true;
    m_dragState = DragState::Idle;
    m_firstPoint = m_prevPoint = point;
    m_beginTime = Clock::monotonicMicros();
    m_history.restart(point);
    return true;
}

void CCZ4ScrollLayer::onTouchMoved(Touch* touch, Event* event) {
    if (isAutoScrolling() || !m_container)
        return;
    const auto self = keepAlive(this);
    const Vec2 point = convertTouchToNodeSpace(touch);
    m_history.add(point);
    if (m_dragState == DragState::Dragging || beginDrag(touch, event, kDragThreshold))
        dragTo(point);
}

bool CCZ4ScrollLayer::beginDrag(Touch* touch, Event* event, float threshold) {
    // m_prevPoint stays at the first point until dragTo runs, so slow small moves add up to the
    // threshold, and the first drag step then covers the whole way.
    if (!m_isMoveCheck || std::abs(m_axis.of(convertTouchToNodeSpace(touch) - m_prevPoint)) < threshold)
        return false;
    m_isDragging = true;
    m_isMoveCheck = false;
    m_dragState = DragState::Dragging;
    cancelAndStoleTouch(touch, event);
    // Cancelling the items' touches may run callbacks that change the drag state, so it is read
    // again.
    return m_dragState == DragState::Dragging;
}

void CCZ4ScrollLayer::dragTo(const Vec2& point) {
    // With a clip from 0 to 100 and content of 300, the high end is flush at -200. A move of -4
    // from -215 is damped, since -201 still shows that end; from -205 it is free, as -191 does
    // not.
    const float move = m_axis.of(point - m_prevPoint);
    const float place = m_axis.of(m_container->getPosition());
    m_isSlidingCancel =
        (move < 0 && showsHighEnd(place - move + kFreePull)) || (move > 0 && showsLowEnd(place - move - kFreePull));
    m_container->setPosition(m_container->getPosition() +
                             m_axis.offset(m_isSlidingCancel ? move * kScrollPullDamping : move));
    m_prevPoint = point;
    DelayAction(kVisibilityDelay);
}

// Runs on the container, so stopMoving drops a refresh that is still waiting.
void CCZ4ScrollLayer::DelayAction(float delay) {
    if (m_container)
        m_container->runAction(
            Sequence::create({DelayTime::create(delay), CallFunc::create([this] { updateItemVisible(); })}));
}

void CCZ4ScrollLayer::onTouchEnded(Touch* touch, Event*) {
    // Comes first, so the finger is let go even when the list takes no touches any more.
    forgetTouch();
    if (!m_touchEnable)
        return;
    if (isAutoScrolling()) {
        if (m_autoScrollStop)
            playAutoScroll();
        return;
    }

    const auto self = keepAlive(this);
    const bool dragged = std::exchange(m_isDragging, false);
    // checkSliding tells the delegate itself when a fling starts; on the other path the list
    // springs back if needed and reports NoFling, so the delegate does not hear both.
    if (std::exchange(m_dragState, DragState::Idle) == DragState::Dragging &&
        checkSliding(convertTouchToNodeSpace(touch)))
        return;
    checkScroll(dragged);
    if (m_delegate)
        m_delegate->scrollTouchEnded(enScrollLayerSlidingEndType::NoFling);
}

void CCZ4ScrollLayer::onTouchCancelled(Touch*, Event*) {
    forgetTouch();
    // A cancelled touch must also undo the pause that onTouchBegan made.
    if (m_touchEnable && isAutoScrolling() && m_autoScrollStop)
        playAutoScroll();
}

void CCZ4ScrollLayer::forgetTouch() {
    m_isMoveCheck = false;
    m_finger.reset();
    m_touchedItem.reset();
}

bool CCZ4ScrollLayer::scrollByWheel(const Wheel& wheel) {
    if (!isTouchEnabled() || !m_touchEnable || m_scrollLocked || isAutoScrolling() || !isVisibleInTree() ||
        CCZ4Popup::isUnderModalPopup(this) || !getClippingRect().contains(convertToNodeSpace(wheel.location)))
        return false;
    // A short way back would end in the gap at an end, from where the list returns; so it begins behind the gap.
    float way = m_axis.of(m_axis.onwards(-wheel.distance));
    const float place = m_axis.of(m_container->getPosition());
    // From rest at 5 with a way of -3, the list would stay in the gap at 2 and be put back to 5;
    // adding 0 - 5 takes it to -3, clear of the end.
    if (way < 0 && showsLowEnd(place))
        way += m_axis.low(getClippingRect()) - place;
    else if (way > 0 && showsHighEnd(place))
        way += m_axis.high(getClippingRect()) - place - contentLength();
    moveScrollContainerPos(way);
    checkScroll(true); // a list that has come to its end may fetch more
    return true;
}

// Sharing the touch with the items

bool CCZ4ScrollLayer::findTouchableNode(Node* item, Touch* touch) {
    return item && touch && item->isVisible() &&
           Rect({}, itemContentSize(item)).contains(item->convertTouchToNodeSpace(touch));
}

Node* CCZ4ScrollLayer::getTouchScrollChild(Touch* touch) {
    for (int index = 0; index < getItemCount(); ++index) {
        if (Node* item = getItemByIndex(index); findTouchableNode(item, touch))
            return item;
    }
    return nullptr;
}

void CCZ4ScrollLayer::cancelAndStoleTouch(Touch* touch, Event* event) {
    // The item may have left the list since the touch began; the local reference keeps it alive
    // while its menus are cancelled.
    if (const RefPtr<Node> item = m_touchedItem; getIndexOfItem(item) >= 0)
        recursiveCancelled(touch, event, item);
    else
        m_touchedItem.reset();
}

void CCZ4ScrollLayer::recursiveCancelled(Touch* touch, Event* event, Node* node) {
    if (!node)
        return;
    const auto held = keepAlive(node);
    if (auto* menu = dynamic_cast<CCZ4Menu*>(node); menu && menu->isTrackingTouch())
        menu->onTouchCancelled(touch, event);
    // Walks a copy of the children, as cancelling a menu may change the node's own list.
    for (const Children children = node->getChildren(); Node * child : children)
        recursiveCancelled(touch, event, child);
}

// Fling and spring

bool CCZ4ScrollLayer::checkSliding(const Vec2& touchPoint) {
    const auto fling = m_history.flingAt(touchPoint);
    // A locked list can be dragged but not flung, and neither can one whose last move was damped
    // beyond an end.
    if (!fling || !m_container || m_scrollLocked || m_isSlidingCancel)
        return false;

    const float strength = fling->strength * m_slideFactor;
    const float way = m_axis.of(fling->stroke) * strength;
    const float overshoot = strength * kOvershootPerStrength;
    const Vec2 position = m_container->getPosition();
    float target = m_axis.of(position) + way;
    // With the high end flush at -200 and an overshoot of 17, a target of -220 becomes -217: a
    // little past the end, from where endSliding springs back.
    if (showsHighEnd(target + overshoot))
        target = m_axis.high(getClippingRect()) - contentLength() - overshoot;
    else if (showsLowEnd(target - overshoot))
        target = m_axis.low(getClippingRect()) + overshoot;
    else
        target += m_axis.of(addClampPosition(m_axis.with(position, target)));
    // Without a way to go the touch ends as a plain release, so onTouchEnded can still spring
    // back.
    if (target == m_axis.of(position))
        return false;

    const float seconds = std::abs(target - m_axis.of(position)) / (m_slideFactor * kScrollGlideSpeed);
    MoveAction(std::max(seconds, kShortestFlingSeconds), m_axis.with(position, target));
    using enum enScrollLayerSlidingEndType;
    // A column moving down or a row moving right goes back to the list's start.
    if (m_delegate)
        m_delegate->scrollTouchEnded((way < 0) == m_axis.isVertical() ? TowardsStart : TowardsEnd);
    return true;
}

void CCZ4ScrollLayer::MoveAction(float duration, const Vec2& target) {
    if (!m_container)
        return;
    glideContainer(duration, target, [this] { endSliding(); });
    // Items come into view during the glide, so visibility is refreshed as it runs, until
    // endSliding or stopMoving unschedules it.
    schedule(&CCZ4ScrollLayer::updateSlidingVisible);
}

void CCZ4ScrollLayer::endSliding() {
    // The delegate called from checkScroll may let go of the list, which is still needed
    // afterwards.
    const auto self = keepAlive(this);
    unschedule(&CCZ4ScrollLayer::updateSlidingVisible);
    checkScroll(true);
    updateItemVisible();
}

void CCZ4ScrollLayer::checkScroll(bool notify) {
    if (!m_container)
        return;
    const Vec2 position = m_container->getPosition();
    const bool top = showsHighEnd(m_axis.of(position));
    const bool bottom = showsLowEnd(m_axis.of(position));
    // One spring even when both ends show: two moves would add up.
    if (top || bottom)
        glideContainer(kScrollSpringSeconds, m_axis.with(position, bottom ? restAtLowEnd() : restAtHighEnd()),
                       [this] { updateItem(); });

    // Only a change is reported, so repeated checks at the same end stay silent.
    if (top == m_isTop && bottom == m_isBottom)
        return;
    m_isTop = top;
    m_isBottom = bottom;
    if (m_delegate && (m_notifyAfterTap || notify))
        m_delegate->scrollLayerScrolling(top, bottom);
}
