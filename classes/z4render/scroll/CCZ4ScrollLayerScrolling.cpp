// Scroll positions, scrolling by the program, and the marquee.

#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/actions/Ease.h"
#include "mirel2d/actions/NodeActions.h"
#include "mirel2d/actions/Sequence.h"
#include "z4render/scroll/CCScrollMoveTo.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

#include <algorithm>

using namespace mirel2d;

namespace {

// Marks the move that playScrolling runs on the layer itself, so that stopMoving can end it and
// leave the layer's other actions alone.
constexpr int kScrollingTag = 10;

} // namespace

// The ends

void CCZ4ScrollLayer::calcScrollRangePos(Vec2* start, Vec2* end) {
    // Places are those of the container's low corner. With a clip from 0 to 100, content of 300
    // and a gap of 5, spare is -200: a column runs from -205 up to 5, a row from 5 down to -205.
    const Rect& clip = getClippingRect();
    *start = *end = clip.origin;
    if (!m_container)
        return;
    const float gap = static_cast<float>(m_gap);
    const float spare = m_axis.of(clip.size) - contentLength();
    if (m_axis.isVertical()) {
        *start = {m_container->getPositionX(), clip.minY() + spare - gap};
        end->y += std::max(gap, spare);
    } else {
        *start = {clip.minX() + gap, m_container->getPositionY()};
        end->x += std::min(gap, spare - gap);
    }
}

CCZ4ScrollLayer::Span CCZ4ScrollLayer::scrollSpan() {
    Span span;
    calcScrollRangePos(&span.start, &span.end);
    return span;
}

bool CCZ4ScrollLayer::showsHighEnd(float place) const {
    return place + contentLength() <= m_axis.high(getClippingRect());
}

bool CCZ4ScrollLayer::showsLowEnd(float place) const {
    return place >= m_axis.low(getClippingRect());
}

// A locked list rests at its start, whichever end shows. A row leaves no gap at its right end.

float CCZ4ScrollLayer::restAtHighEnd() const {
    const float flush = m_axis.high(getClippingRect()) - contentLength();
    if (m_axis.isVertical())
        return flush - static_cast<float>(m_gap);
    // The two rest methods hand over to each other when locked, but this one only for a row and
    // the other only for a column, so the calls cannot go round.
    return m_scrollLocked ? restAtLowEnd() : flush;
}

float CCZ4ScrollLayer::restAtLowEnd() const {
    if (m_axis.isVertical() && m_scrollLocked)
        return restAtHighEnd();
    return m_axis.low(getClippingRect()) + static_cast<float>(m_gap);
}

void CCZ4ScrollLayer::fixScrollContainerPos(Vec2& position) const {
    if (!m_container)
        return;
    float place = m_axis.of(position);
    if (showsHighEnd(place))
        place = restAtHighEnd();
    // Tests the corrected place, so when the content is short enough to show both ends, the low
    // end has the last word.
    if (showsLowEnd(place))
        place = restAtLowEnd();
    position = m_axis.with(position, place);
}

// Scrolling

float CCZ4ScrollLayer::getScrollPos() {
    if (!m_container)
        return 0;
    const Span span = scrollSpan();
    // The content goes the other way than the list is read.
    const float sign = m_axis.of(m_axis.onwards(-1));
    // With start at -205, end at 5 and a sign of 1, a container at -100 gives 105 / 210 = 0.5.
    // Without a positive whole the result is a plain distance, not a fraction.
    const float done = sign * m_axis.of(m_container->getPosition() - span.start);
    const float whole = sign * m_axis.of(span.end - span.start);
    return whole > 0 ? done / whole : done;
}

void CCZ4ScrollLayer::setScrollPos(float pos) {
    if (!m_container)
        return;
    // A glide still running would move the container away again in the next frame.
    stopMoving();
    m_container->setPosition(scrollSpan().at(pos));
    updateItemVisible();
}

void CCZ4ScrollLayer::scrollTo(float pos, float duration) {
    if (duration != 0)
        playScrolling(pos, duration);
    else
        setScrollPos(pos);
}

void CCZ4ScrollLayer::playScrolling(float pos, float duration) {
    stopMoving();
    if (!m_container || contentLength() == 0)
        return;
    // The end may have moved by the time that it is reached.
    Action* move = Sequence::create(
        {CCScrollMoveTo::create(duration, scrollSpan().at(pos)), CallFunc::create([this, length = contentLength()] {
             if (contentLength() != length)
                 updateItem();
         })});
    move->setTag(kScrollingTag);
    runAction(move);
}

void CCZ4ScrollLayer::moveScrollContainerPos(float delta) {
    if (delta == 0 || !m_container)
        return;
    stopMoving();
    Vec2 position = m_container->getPosition() + m_axis.offset(delta);
    fixScrollContainerPos(position);
    if (position != m_container->getPosition()) {
        m_container->setPosition(position);
        updateItemVisible();
    }
}

// Movement has three sources: the tagged action on the layer, the actions on the container, and
// the updates scheduled for a fling. Stopping the container's actions also drops their closing
// callbacks, so endSliding will not run and the unscheduling must be done here.
void CCZ4ScrollLayer::stopMoving() {
    stopActionByTag(kScrollingTag);
    unschedule(&CCZ4ScrollLayer::updateSlidingVisible);
    if (m_container)
        m_container->stopAllActions();
}

// Expects a container; the callers test for it. The callback is the second step of the sequence
// and runs only if the glide is not stopped.
void CCZ4ScrollLayer::glideContainer(float duration, const Vec2& target, std::function<void()> then) {
    m_container->runAction(Sequence::create(
        {Ease::create(Curve::SineOut, MoveTo::create(duration, target)), CallFunc::create(std::move(then))}));
}

// Scrolling to an item

void CCZ4ScrollLayer::calcItemVisibleRangePos(Node* item, Vec2* first, Vec2* second) {
    const Rect& clip = getClippingRect();
    *first = *second = clip.origin;
    if (!item || !m_container)
        return;
    const Rect slot(item->getPosition(), itemContentSize(item));
    const float gap = static_cast<float>(m_gap);
    // For a column clipped to 0 to 100 with a gap of 5, an item from 150 to 180 touches the high
    // edge at -85 and the low edge at -145. The first place puts the item where reading starts: at
    // the top of a column, at the left of a row.
    const Vec2 atHighEdge = m_axis.with(m_container->getPosition(), m_axis.high(clip) - gap - m_axis.high(slot));
    const Vec2 atLowEdge = m_axis.with(m_container->getPosition(), m_axis.low(clip) + gap - m_axis.low(slot));
    *first = m_axis.isVertical() ? atHighEdge : atLowEdge;
    *second = m_axis.isVertical() ? atLowEdge : atHighEdge;
}

void CCZ4ScrollLayer::calcItemVisibleRange(Node* item, float* first, float* second) {
    if (!item || !m_container) {
        *first = *second = 0;
        return;
    }
    const Span span = scrollSpan();
    const float whole = m_axis.of(span.end - span.start);
    // Leaves both results as they were, so callers set them to 0 beforehand.
    if (whole == 0)
        return;
    Span shown;
    calcItemVisibleRangePos(item, &shown.start, &shown.end);
    *first = m_axis.of(shown.start - span.start) / whole;
    *second = m_axis.of(shown.end - span.start) / whole;
}

void CCZ4ScrollLayer::scrollToItem(Node* item, float align, float duration) {
    if (!item)
        return;
    float first = 0, second = 0;
    calcItemVisibleRange(item, &first, &second);
    // An align of 0 puts the item at the start edge, 1 at the end edge; with limits of 0.6 and
    // 0.3, an align of 0.5 gives 0.45.
    scrollTo(first + (second - first) * align, duration);
}

void CCZ4ScrollLayer::scrollToItemByIndex(int index, float align, float duration) {
    if (Node* item = getItemByIndex(index))
        scrollToItem(item, align, duration);
}

void CCZ4ScrollLayer::scrollToItemByTag(int tag, float align, float duration) {
    if (Node* item = getItemByTag(tag))
        scrollToItem(item, align, duration);
}

void CCZ4ScrollLayer::scrollToItemByIndexAndEnsureRange(int index, float duration) {
    Node* item = getItemByIndex(index);
    if (!item)
        return;
    float first = 0, second = 0;
    calcItemVisibleRange(item, &first, &second);
    // An item near the end cannot reach the start edge: if first is 1.29, the list stops at 1.
    scrollTo(std::clamp(first, 0.0f, 1.0f), duration);
}

void CCZ4ScrollLayer::ensureVisibleItem(Node* item, float duration) {
    if (!item || !m_container)
        return;
    if (contentLength() < m_axis.of(getClippingRect().size)) {
        scrollTo(0, duration);
        return;
    }
    float first = 0, second = 0;
    calcItemVisibleRange(item, &first, &second);
    // First is the larger fraction for an item that fits the view, so between second and first
    // nothing has to move; otherwise the nearer limit is taken.
    if (const float pos = getScrollPos(); pos > first)
        scrollTo(first, duration);
    else if (pos < second)
        scrollTo(second, duration);
}

// The marquee

CCZ4ScrollLayer::Span CCZ4ScrollLayer::autoScrollSpan() const {
    // For a clip from 0 to 100 and content of 300, an advertisement row runs from 100 to -300, out
    // of view at both ends; otherwise it runs from 0 to -200, flush at each end.
    const Rect& clip = getClippingRect();
    const CCZ4ScrollAxis axis{static_cast<eScrollLayerType>(m_autoScrollType)};
    const float length = axis.of(m_container->getContentSize());
    // The places of the container that is furthest down or left, and furthest up or right.
    const Vec2 low = axis.with(clip.origin, (m_advertisement ? axis.low(clip) : axis.high(clip)) - length);
    const Vec2 high = axis.with(clip.origin, m_advertisement ? axis.high(clip) : axis.low(clip));
    return axis.isVertical() ? Span{low, high} : Span{high, low};
}

void CCZ4ScrollLayer::autoScroll(float speed, int type) {
    if (!m_container)
        return;
    // The value is used as the seconds of a whole pass, so a larger one is slower.
    m_autoScrollSpeed = speed;
    m_autoScrollType = static_cast<std::uint8_t>(type);
    m_container->setPosition(autoScrollSpan().start);
    playAutoScroll();
}

void CCZ4ScrollLayer::playAutoScroll() {
    if (!m_container)
        return;
    stopMoving();
    m_autoScrollStop = false;
    if (!isAutoScrolling())
        return;
    const Span pass = autoScrollSpan();
    const float whole = (pass.end - pass.start).length();
    // A paused pass resumes from where it is: with 400 units in all, 100 left and a speed of 8,
    // the rest takes 2 seconds.
    const float left = whole > 0 ? (pass.end - m_container->getPosition()).length() / whole : 1;
    glideContainer(m_autoScrollSpeed * left, pass.end, [this] { callbackScrollEnd(m_container); });
}

void CCZ4ScrollLayer::stopAutoScroll() {
    // Tells the end of the touch that the marquee was paused and must resume.
    m_autoScrollStop = true;
    stopMoving();
}
