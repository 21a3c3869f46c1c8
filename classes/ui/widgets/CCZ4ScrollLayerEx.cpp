// Making the game's list, and how it moves.

#include "ui/widgets/CCZ4ScrollLayerEx.h"

#include "LeadingNumber.h"
#include "STRINGUTIL.h"
#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/actions/Ease.h"
#include "mirel2d/actions/NodeActions.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/KeepAlive.h"
#include "mirel2d/input/EventDispatcher.h"
#include "text/SCRIPTPARSINGUTIL.h"
#include "ui/widgets/cTouchAdapterLayer.h"
#include "z4/anim/XTrackData.h"
#include "z4/text/Z4StringUtil.h"
#include "z4render/layer/CCZ4ControlProperty.h"
#include "z4render/scroll/CCScrollMoveTo.h"

#include <algorithm>

using namespace mirel2d;

namespace {

// Creates the list, moves its content and handles drags. playScrolling and MoveAction run their
// action on the container, while NoneStopActionPlayScrolling runs a tagged one on the list itself.
// All three wrap the move with slide, so that endSliding clears the drag flag and stops the
// visibility updates when the move arrives. Touch moves are ignored while the list scrolls by
// itself.
constexpr int kNonStopMoveTag = 0;
constexpr float kGlideSecondsPerUnit = 0.9f / 300;
constexpr float kShortestGlide = 0.3f;
constexpr float kLongestGlide = 2;

/// Of a list such as "v,h" the last direction counts.
eScrollLayerType directionOf(const std::string& script) {
    auto type = eScrollLayerType::Vertical;
    // A piece that begins with neither letter is passed over, so a script without a direction
    // gives a vertical list.
    for (const std::string& piece : STRINGUTIL::Split(script, ",")) {
        if (piece.starts_with('h'))
            type = eScrollLayerType::Horizontal;
        else if (piece.starts_with('v'))
            type = eScrollLayerType::Vertical;
    }
    return type;
}

// The tokens "LineItemCount" and "3" give 3, and other options give 1. A zero or negative number
// passes through here and is raised by createScrollLayer.
int lineItemCountOf(const std::string& options) {
    const auto tokens = SCRIPTPARSINGUTIL::scriptParser(options);
    return tokens.size() >= 2 && z4stricmp(tokens[0], "LineItemCount") == 0 ? leadingInt(tokens[1]) : 1;
}

} // namespace

CCZ4ScrollLayerEx* CCZ4ScrollLayerEx::createScrollLayer(eScrollLayerType type, const Rect& rect,
                                                        CCZ4ScrollLayerDelegate* delegate, int lineItemCount,
                                                        int gap) {
    auto* list = makeInitialized<CCZ4ScrollLayerEx>(&CCZ4ScrollLayerEx::initScrollLayer, type, rect, delegate, gap);
    // startsLine takes a remainder by this number, so zero must never be stored.
    if (list)
        list->m_lineItemCount = std::max(lineItemCount, 1);
    return list;
}

CCZ4ScrollLayerEx* CCZ4ScrollLayerEx::createFromMetaInfo(const CCZ4ControlProperty* property) {
    const XTrackData* track = property ? property->track() : nullptr;
    if (!track || !track->script || track->script->text.empty())
        return nullptr;
    return createScrollLayer(directionOf(track->script->text), property->rect, nullptr,
                             lineItemCountOf(track->freeText), 0);
}

void CCZ4ScrollLayerEx::resizeScroll(const Rect& rect) {
    if (!m_container)
        return;
    const auto self = keepAlive(this);
    // A column hangs from the window's top edge; a row stands on its bottom edge.
    if (!m_axis.isVertical())
        m_container->setPositionY(m_container->getPositionY() + rect.origin.y);
    // Only the y of the rectangle moves the window; its x is not used.
    updateClippingRectEx({getClippingRect().origin + Vec2{0, rect.origin.y}, rect.size},
                         eScrollLayerScrollPos::TopOrLeft);
    // The new size can leave the content beyond an end. A position of 1.2 goes back to 1, while
    // one between 0 and 1 is left as it is.
    if (const float pos = getScrollPos(); pos < 0 || pos > 1)
        setScrollPos(std::clamp(pos, 0.0f, 1.0f));
}

// Moving

Action* CCZ4ScrollLayerEx::slide(FiniteTimeAction* move) {
    // endSliding runs only if the move reaches its end. A move that is stopped skips it, which is
    // why stopMoving unschedules the update itself.
    return Sequence::create({move, CallFunc::create([this] { endSliding(); })});
}

void CCZ4ScrollLayerEx::playScrolling(float pos, float duration) {
    stopMoving();
    // Checked after stopMoving, so that even an empty list comes to rest.
    if (getItemCount() == 0)
        return;
    m_container->runAction(
        slide(Ease::create(Curve::ExponentialOut, MoveTo::create(duration, scrollSpan().at(pos)))));
    schedule(&CCZ4ScrollLayerEx::updateSlidingVisibleEx);
}

void CCZ4ScrollLayerEx::NoneStopActionPlayScrolling(float pos, float duration) {
    // The tag limits this to an earlier move of the same kind.
    stopActionByTag(kNonStopMoveTag);
    if (getItemCount() == 0)
        return;
    Action* move =
        slide(Ease::create(Curve::ExponentialOut, CCScrollMoveTo::create(duration, scrollSpan().at(pos))));
    move->setTag(kNonStopMoveTag);
    runAction(move);
}

void CCZ4ScrollLayerEx::MoveAction(float /*duration*/, const Vec2& target) {
    if (!m_container)
        return;
    const Vec2 from = m_container->getPosition();
    // 300 units take 0.9 seconds. 50 units would take 0.15 and are raised to 0.3; 1000 would take
    // 3 and are cut to 2.
    const float seconds =
        std::clamp((target - from).length() * kGlideSecondsPerUnit, kShortestGlide, kLongestGlide);

    // Content that is beyond an end already, and would stay there, goes back to that end.
    const float gap = static_cast<float>(getGapOffSet());
    // With a window from 0 to 400 and a content length of 1000, the container may lie between -600
    // and 0. With a gap of 10, a column found at -650 is sent to -610 and a row to -600; either
    // one found at 30 is sent to 10. If both checks apply, the second one wins.
    const float lowest = m_axis.high(getClippingRect()) - contentLength();
    const float highest = m_axis.low(getClippingRect());
    Vec2 to = target;
    if (m_axis.of(from) < lowest && showsHighEnd(m_axis.of(to)))
        to = m_axis.with(from, m_axis.isVertical() ? lowest - gap : lowest);
    if (m_axis.of(from) > highest && showsLowEnd(m_axis.of(to)))
        to = m_axis.with(from, highest + gap);

    m_container->runAction(slide(Ease::create(Curve::QuarticOut, MoveTo::create(seconds, to))));
    schedule(&CCZ4ScrollLayer::updateSlidingVisible);
}

void CCZ4ScrollLayerEx::endSliding() {
    setIsDragging(false);
    unschedule(&CCZ4ScrollLayerEx::updateSlidingVisibleEx);
    CCZ4ScrollLayer::endSliding();
}

void CCZ4ScrollLayerEx::stopMoving() {
    unschedule(&CCZ4ScrollLayerEx::updateSlidingVisibleEx);
    CCZ4ScrollLayer::stopMoving();
}

// Touches

void CCZ4ScrollLayerEx::registerTouchListener() {
    Director::getInstance()->getEventDispatcher()->addEventListenerWithSceneGraphPriority(m_touchListener, this);
}

void CCZ4ScrollLayerEx::onTouchMoved(Touch* touch, Event* event) {
    if (isAutoScrolling() || !m_container)
        return;
    const auto self = keepAlive(this);
    const Vec2 point = convertTouchToNodeSpace(touch);
    // Recorded before the threshold test, so the history also holds the points that led up to the
    // drag.
    m_history.add(point);
    if (m_dragState != DragState::Dragging) {
        if (!beginDrag(touch, event, kDragThreshold))
            return;
        // The drag is measured from here, so the way to the threshold is not added to the
        // content's first move.
        setPrevPoint(point);
    }
    dragTo(point);
}

void CCZ4ScrollLayerEx::recursiveCancelled(Touch* touch, Event* event, Node* node) {
    // Cancelling a touch may remove the node, which the base class still needs afterwards.
    const auto held = keepAlive(node);
    // The adapter is tried only when the node is not a list with touch enabled.
    if (auto* inner = dynamic_cast<CCZ4ScrollLayer*>(node); inner && inner->getTouchEnable())
        inner->onTouchCancelled(touch, event);
    else if (auto* adapter = dynamic_cast<cTouchAdapterLayer*>(node); adapter && adapter->isTouchActive())
        adapter->onTouchCancelled(nullptr, nullptr);
    CCZ4ScrollLayer::recursiveCancelled(touch, event, node);
}
