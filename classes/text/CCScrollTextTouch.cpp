// The finger on a scrolling text: links, drag, fling and the spring back.

#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/actions/Ease.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/input/Touch.h"
#include "mirel2d/input/Wheel.h"
#include "text/CCLocalMoveTo.h"
#include "text/CCScrollText.h"
#include "z4render/drawing/CCZ4Clipping.h"
#include "z4render/popup/CCZ4Popup.h"
#include "z4render/scroll/CCZ4ScrollFeel.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace mirel2d;

namespace {

// Lets a finger or the wheel move a scrolling text and brings it back when it is let go beyond its
// ends. onTouchBegan stops a running glide and arms the finger state, onTouchMoved turns that into
// a drag, and onTouchEnded closes it with a fling from checkSliding or a spring from checkScroll.
// Both go through glideTo as one tagged action, so a new touch, wheel turn or glide can stop the
// last one.
constexpr float kDragThreshold = 5;

} // namespace

bool CCScrollText::IsScrollRectInsideTouch(const Touch* touch, float shiftX) const {
    return touch && getParent() &&
           m_scrollRect.contains(getParent()->convertTouchToNodeSpace(touch) + Vec2{shiftX, 0});
}

/// A touch that misses the window or the links is tried again a little higher.
const CCZ4FontEx::stHyperLinkInfo* CCScrollText::touchedLink(const Touch* touch, bool needsAction) const {
    if (!getParent() || !ccz4TouchOfClippingArea(this, touch))
        return nullptr;
    constexpr Vec2 kHigher{0, kTouchTolerance};
    const Vec2 inParent = getParent()->convertTouchToNodeSpace(touch);
    if (!m_scrollRect.contains(inParent) && !m_scrollRect.contains(inParent + kHigher))
        return nullptr;
    return linkAt(convertTouchToNodeSpace(touch) - getLocalPosition(), kHigher, needsAction);
}

bool CCScrollText::onTouchBegan(Touch* touch, Event* event) {
    if (!touch || !isVisibleInTree())
        return false;
    // The link is asked first, so that a text that cannot be dragged still claims touches on its
    // links.
    const bool onLink = CCZ4FontEx::onTouchBegan(touch, event);
    const Vec2 point = convertTouchToNodeSpace(touch);
    if (!m_data || !m_data->draggable || !Rect({}, m_scrollRect.size).contains(point))
        return onLink;
    stopActionByTag(kGlideTag);
    m_history.restart(point);
    m_data->lastTouchY = point.y;
    m_data->finger = Finger::Down;
    m_data->overscrolled = false;
    return true;
}

void CCScrollText::onTouchMoved(Touch* touch, Event* event) {
    CCZ4FontEx::onTouchMoved(touch, event);
    if (!m_data || m_data->finger == Finger::None)
        return;
    const Vec2 point = convertTouchToNodeSpace(touch);
    const float move = (point.y - m_data->lastTouchY) * m_option.dragWeight;
    m_history.add(point);
    // lastTouchY stays put until the drag starts, so slow moves add up. With a weight of 1, moves
    // of 3 and 3 make 6 and start the drag; the next move of 2 then scrolls by all 8, and nothing
    // is lost.
    if (m_data->finger == Finger::Down) {
        if (std::abs(move) >= kDragThreshold)
            m_data->finger = Finger::Dragging;
        return;
    }

    // A ticker's ends are where its text is out of sight.
    const float place = m_data->position.y + move;
    m_data->overscrolled = m_option.autoScroll ? place <= m_data->lowEnd || place >= m_data->highEnd
                                               : place < 0 || place > lastPlace();
    m_data->lastTouchY = point.y;
    verticalScroll(m_data->overscrolled ? move * kScrollPullDamping : move);
}

void CCScrollText::onTouchEnded(Touch* touch, Event* event) {
    const bool dragged = m_data && std::exchange(m_data->finger, Finger::None) == Finger::Dragging;
    // A finger that only rested may have stopped a glide beyond the ends, so checkScroll runs for
    // it too; after a drag it runs only if no fling started.
    if (m_data && m_data->draggable && !(dragged && checkSliding(convertTouchToNodeSpace(touch))))
        checkScroll();
    // A drag must not open the link under the finger.
    if (!dragged)
        CCZ4FontEx::onTouchEnded(touch, event);
}

void CCScrollText::onTouchCancelled(Touch* /*touch*/, Event* /*event*/) {
    if (m_data)
        m_data->finger = Finger::None;
    checkScroll();
}

bool CCScrollText::scrollByWheel(const Wheel& wheel) {
    if (!m_data || !m_data->draggable || m_option.autoScroll || !isVisibleInTree() ||
        CCZ4Popup::isUnderModalPopup(this) ||
        !Rect({}, m_scrollRect.size).contains(convertToNodeSpace(wheel.location)))
        return false;
    stopActionByTag(kGlideTag);
    const float place = m_data->position.y;
    // verticalScroll takes a distance, so the clamped target is turned back into one: from 90 with
    // a turn of 30 and a last place of 100 it moves 10. With max outside, a negative last place
    // gives 0.
    verticalScroll(std::max(0.0f, std::min(place + wheel.distance, lastPlace())) - place);
    return true;
}

bool CCScrollText::checkSliding(const Vec2& point) {
    const auto fling = m_history.flingAt(point);
    // False sends onTouchEnded on to checkScroll, so a text pulled beyond its ends springs back
    // instead of flying on.
    if (!fling || m_option.autoScroll || !m_data || m_data->overscrolled)
        return false;
    const float place = m_data->position.y;
    const float target = std::max(0.0f, std::min(place + fling->stroke.y * fling->strength, lastPlace()));
    if (target == place)
        return false;
    glideTo(target, std::abs(target - place) / kScrollGlideSpeed, true);
    return true;
}

void CCScrollText::checkScroll() {
    if (!m_data || m_option.autoScroll || !IsVerticalMode())
        return;
    // With a last place of 100, a text at 120 goes back to 100 and one at -15 to 0; between the
    // two nothing moves.
    const float nearest = std::max(0.0f, std::min(m_data->position.y, lastPlace()));
    if (nearest != m_data->position.y)
        glideTo(nearest, kScrollSpringSeconds, false);
}

void CCScrollText::glideTo(float y, float seconds, bool thenSpring) {
    stopActionByTag(kGlideTag);
    Action* glide =
        Sequence::create({Ease::create(Curve::SineOut, CCLocalMoveTo::create(seconds, {m_data->position.x, y})),
                          thenSpring ? CallFunc::create([this] { endSliding(); }) : nullptr});
    glide->setTag(kGlideTag);
    runAction(glide);
}
