/*
 * Makes a scroll layer come to rest on whole pages. A touch goes to the base class and to the
 * callback, whose owner can answer its end with UpdateTutorialItem. That call turns the scroll
 * position into a page index, and UpdateCurrentIndex limits the index, stores it and slides there.
 */
#include "ranking/tutorial/TutorialScrollLayer.h"

#include <algorithm>

using namespace mirel2d;

namespace {

constexpr float kPageTurnSeconds = 0.1f;
/// Of a page.
constexpr float kSwipeToTurn = 0.2f;

} // namespace

TutorialScrollLayer* TutorialScrollLayer::createScrollLayer(eScrollLayerType type, const Rect& clip,
                                                            CCZ4ScrollLayerDelegate* delegate, int gapOffset) {
    return makeInitialized<TutorialScrollLayer>(&TutorialScrollLayer::initScrollLayer, type, clip, delegate,
                                                gapOffset);
}

void TutorialScrollLayer::UpdateCurrentIndex(int index) {
    // With no items the upper limit is -1, and the outer max makes the index 0, so it is never
    // negative.
    m_currentIndex = std::max(0, std::min(index, getItemCount() - 1));
    Node* page = getItemByIndex(m_currentIndex);
    if (!page)
        return;
    float start = 0, end = 0;
    calcItemVisibleRange(page, &start, &end);
    playScrolling(start, kPageTurnSeconds);
}

void TutorialScrollLayer::MovePage(int delta) {
    // Relies on getItemByIndex giving null outside the row, so a step past either end leaves the
    // index alone.
    if (getItemByIndex(m_currentIndex + delta))
        UpdateCurrentIndex(m_currentIndex + delta);
}

// Takes the scroll position as a fraction of the whole way. With 5 pages, 0.325 is 1.3 pages:
// forward adds 0.8, and 2.1 is cut to page 2; back adds 0.2, and 1.5 is cut to page 1.
void TutorialScrollLayer::UpdateTutorialItem(bool swipedBack) {
    const int steps = getItemCount() - 1;
    const float pagesPassed = steps > 0 ? getScrollPos() * static_cast<float>(steps) : 0;
    UpdateCurrentIndex(static_cast<int>(pagesPassed + (swipedBack ? kSwipeToTurn : 1 - kSwipeToTurn)));
}

void TutorialScrollLayer::calcScrollRangePos(Vec2* start, Vec2* end) {
    const Rect& view = getClippingRect();
    *start = *end = view.origin;
    if (!m_container)
        return;
    const auto gap = static_cast<float>(getGapOffSet());
    // A view of 600, content of 3000 and no gap give -2400, the furthest left the container goes.
    // Content narrower than the view gives a positive number, and the min below then makes end
    // equal start.
    const float overhang = view.size.width - m_container->getContentSize().width - gap;
    *start = {view.origin.x + gap, m_container->getPositionY()};
    *end = {view.origin.x + std::min(gap, overhang), m_container->getPositionY()};
}

bool TutorialScrollLayer::onTouchBegan(Touch* touch, Event* event) {
    if (m_touchCallBack)
        m_touchCallBack->CallBack_ScrollTouchBegan(touch, event);
    return CCZ4ScrollLayer::onTouchBegan(touch, event);
}

// The base class handles the release first, so that the slide started by the callback is the last
// one asked for.
void TutorialScrollLayer::onTouchEnded(Touch* touch, Event* event) {
    CCZ4ScrollLayer::onTouchEnded(touch, event);
    if (m_touchCallBack)
        m_touchCallBack->CallBack_ScrollTouchEnded(touch, event);
}
