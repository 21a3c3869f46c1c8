/*
 * Keeps the play state and clock of an animated node and fits its art into the node. Two flags
 * carry the state: one says whether the per-frame update is scheduled, the other whether time
 * should advance. Playing sets both, stopping clears both, and a pause clears only the second. The
 * fitting methods measure the art through aniGetBoundingRect, which subclasses supply, and store
 * the result as native offset, content size and anchor.
 */
#include "z4render/sprite/CCZ4AnimatedNode.h"

#include "z4render/node/CCZ4Rects.h"

#include <algorithm>
#include <utility>

using namespace mirel2d;

void CCZ4AnimatedNode::playAnimation() {
    // A paused node is not playing, so this restarts it from 0; resumeAnimation is the way to go
    // on.
    if (m_playing)
        return;
    runScheduler();
    jumpTo(0);
    m_playing = true;
}

void CCZ4AnimatedNode::stopAnimation() {
    // The current time is kept, so the node stays at the frame it had reached.
    stopScheduler();
    m_playing = false;
}

bool CCZ4AnimatedNode::runScheduler() {
    // The exchange sets the flag and tells its old value, so the update is scheduled only once
    // however often this is called.
    if (!std::exchange(m_schedulerRunning, true))
        scheduleUpdate();
    return true;
}

bool CCZ4AnimatedNode::stopScheduler() {
    if (!std::exchange(m_schedulerRunning, false))
        return false;
    unscheduleUpdate();
    return true;
}

void CCZ4AnimatedNode::cleanup() {
    CCZ4Node::cleanup();
    // The flags must follow the removed update. If m_schedulerRunning stayed true, runScheduler
    // would not schedule again.
    m_schedulerRunning = m_playing = false;
}

float CCZ4AnimatedNode::aniGetProgressRatio() const {
    const float length = aniGetLength();
    return length == 0 ? 0 : m_currentTime / length;
}

void CCZ4AnimatedNode::aniSetProgressRatio(float ratio) {
    jumpTo(aniGetLength() * ratio);
}

std::uint64_t CCZ4AnimatedNode::toMilliseconds(float seconds) {
    constexpr float kLatest = 1e12f;
    // Written this way round so that NaN gives 0 as well.
    if (!(seconds > 0))
        return 0;
    // The cap keeps the product, at most about 1e15, within 64 bits; casting a larger float would
    // be undefined. For example, 1.5 seconds gives 1500.
    const auto whole = static_cast<std::uint64_t>(std::min(seconds, kLatest) * 1000);
    // Rounding can leave a length just short of the millisecond it was made from, and so miss the last frame.
    return toSeconds(whole + 1) <= seconds ? whole + 1 : whole;
}

Rect CCZ4AnimatedNode::withNative(const Rect& rect) const {
    // Scale first, then offset: with scale 2 and offset 5, an x of 10 becomes 25 and a width of 4
    // becomes 8.
    return {rect.origin.x * m_nativeScale.x + m_nativeOffset.x, rect.origin.y * m_nativeScale.y + m_nativeOffset.y,
            rect.size.width * m_nativeScale.x, rect.size.height * m_nativeScale.y};
}

void CCZ4AnimatedNode::aniMakeContentToCenter() {
    // The bounds are measured with the native offset applied, so the old offset must go first or
    // it would distort the new one. When nothing is shown, the offset stays 0 and size and anchor
    // are untouched.
    m_nativeOffset = {0, 0};
    if (Rect bounds; aniGetBoundingRect(&bounds, true))
        adjustContentWithBound(bounds, {0.5f, 0.5f});
}

void CCZ4AnimatedNode::makeContentToCenter(float time) {
    // Borrows the clock for the measurement only. The previous time is not touched, so the events
    // still due are not affected.
    const float now = std::exchange(m_currentTime, time);
    aniMakeContentToCenter();
    m_currentTime = now;
}

void CCZ4AnimatedNode::aniMakeContentToPivot() {
    m_nativeOffset = {0, 0};
    if (Rect bounds; aniGetBoundingRect(&bounds, true)) {
        // Flat bounds have no area in which to express the pivot as a fraction, so they get a
        // fixed anchor.
        const bool flat = bounds.size.width == 0 || bounds.size.height == 0;
        adjustContentWithBound(bounds, flat ? Vec2{0, 1} : pivotAnchor(bounds));
    }
}

void CCZ4AnimatedNode::makeContentToPivot(float time) {
    const float now = std::exchange(m_currentTime, time);
    aniMakeContentToPivot();
    m_currentTime = now;
}

Vec2 CCZ4AnimatedNode::pivotAnchor(const Rect& bounds) const {
    // Once the bounds are moved to start at 0, the art's origin lies at minus their old origin:
    // bounds that begin at x = -20 have it 20 units from their left edge.
    return ccz4AnchorPointOfRectByPosition(bounds, -bounds.origin.x, -bounds.origin.y);
}

void CCZ4AnimatedNode::adjustContentWithBound(const Rect& bound, Vec2 anchor) {
    // Brings the corner of the bounds to the node's own 0, 0, where its content rectangle begins.
    m_nativeOffset = -bound.origin;
    setContentSize(bound.size);
    setAnchorPoint(anchor);
}

void CCZ4AnimatedNode::setBlendOption(int source, int destination) {
    m_sheetEffect.blendSource = source;
    m_sheetEffect.blendDestination = destination;
}

// Leaves the blend factors in the same effect alone, so the two setters can be called in either
// order.
void CCZ4AnimatedNode::setTexEnvType(Z4SheetEffect::eTexEnvType type, const Z4ColorB& color) {
    m_sheetEffect.texEnvType = type;
    m_sheetEffect.color = color;
}
