// Setting a list up, and which of its items show.

#include "z4render/scroll/CCZ4ScrollLayer.h"

#include "mirel2d/base/Clock.h"
#include "mirel2d/base/KeepAlive.h"
#include "mirel2d/input/Wheel.h"
#include "z4render/layer/CCZ4UILayer.h"
#include "z4render/node/CCZ4Rects.h"
#include "z4render/scroll/CCZ4ScrollBar.h"

#include <cmath>
#include <string>

using namespace mirel2d;

namespace {

constexpr int kBehindScrollBar = -1;
/// On the dark ground this looks like a thin white, which on a light card would not show.
constexpr Color4B kThumbColor{158, 158, 158, 160};

} // namespace

CCZ4ScrollLayer* CCZ4ScrollLayer::createScrollLayer(eScrollLayerType type, const Rect& clip,
                                                    CCZ4ScrollLayerDelegate* delegate, int gapOffset) {
    return makeInitialized<CCZ4ScrollLayer>(&CCZ4ScrollLayer::initScrollLayer, type, clip, delegate, gapOffset);
}

CCZ4ScrollLayer::CCZ4ScrollLayer() {
    setOverChild(true);
}

CCZ4ScrollLayer::~CCZ4ScrollLayer() {
    // They call back into the list, and somebody may still hold the container.
    if (m_container)
        m_container->stopAllActions();
}

bool CCZ4ScrollLayer::initScrollLayer(eScrollLayerType type, const Rect& clip, CCZ4ScrollLayerDelegate* delegate,
                                      int gapOffset) {
    // Refuses a second call, which would otherwise add another container and bar.
    if (m_container || m_scrollBar || !CCZ4ClippingLayer::init())
        return false;
    setName("Q9ScrollLayer : " + std::to_string(static_cast<int>(type)));
    setTouchEnabled(true);
    Wheel::listen(this, [this](const Wheel& wheel) { return scrollByWheel(wheel); });
    setScrollType(type);
    setAnchorPoint({});
    // Has to come before setContainer(), which puts the container at the clip's origin and
    // compares its length with the clip's.
    initClippingRect(clip);
    m_gap = gapOffset;
    m_delegate = delegate;

    auto* container = ccz4CreateNode<CCZ4Layer>();
    container->setContentSize({});
    setContainer(container);

    // Created after the container, because the bar's init fails without one.
    setScrollBar(CCZ4ScrollBar::createScrollBar(this, container, type));
    m_scrollBar->setScrollRect(clip);
    m_scrollBar->setThumbColor(kThumbColor);
    addChild(m_scrollBar);
    return true;
}

void CCZ4ScrollLayer::setScrollType(eScrollLayerType type) {
    m_axis.type = type;
    if (m_scrollBar)
        m_scrollBar->setScrollBarType(type);
}

void CCZ4ScrollLayer::setScrollBar(CCZ4ScrollBar* bar) {
    m_scrollBar = bar;
}

void CCZ4ScrollLayer::setContainer(Node* container) {
    if (!container)
        return;
    // The new container is in place before the old one leaves, and the local reference keeps the
    // old one alive until it is removed. Setting the same container again just takes it out and
    // adds it anew.
    if (const RefPtr<Node> old = std::exchange(m_container, container))
        old->removeFromParent();
    container->setPosition(getClippingRect().origin);
    addChild(container, kBehindScrollBar);
    if (m_scrollBar)
        m_scrollBar->setContainer(container);
    updateScrollLock();
    setScrollPos(0);
}

void CCZ4ScrollLayer::updateClippingRectEx(const Rect& rect, eScrollLayerScrollPos mode) {
    const auto self = keepAlive(this);
    const Rect old = getClippingRect();
    initClippingRect(rect);
    if (m_scrollBar)
        m_scrollBar->setScrollRect(rect);
    updateScrollLock();

    // Start and End jump to a fixed place, so the shift of the edges does not matter for them.
    if (mode == eScrollLayerScrollPos::Start || mode == eScrollLayerScrollPos::End) {
        setScrollPos(mode == eScrollLayerScrollPos::Start ? 0 : 1);
        return;
    }
    // Picks the edge that the content stays attached to: for TopOrLeft the high one in a vertical
    // list, its top, and the low one in a horizontal list, its left. The remaining mode gets the
    // opposite edges. If the top of a vertical window goes from 500 to 540, the content moves up
    // by 40.
    const bool holdsHighEdge = (mode == eScrollLayerScrollPos::TopOrLeft) == m_axis.isVertical();
    moveScrollContainerPos(holdsHighEdge ? m_axis.high(rect) - m_axis.high(old)
                                         : m_axis.low(rect) - m_axis.low(old));
    updateItemVisible();
}

void CCZ4ScrollLayer::updateScrollLock() {
    // Content that fits exactly is locked as well.
    if (m_container)
        m_scrollLocked = contentLength() <= m_axis.of(getClippingRect().size);
}

Size CCZ4ScrollLayer::itemContentSize(Node* item) {
    // A row that is a UI layer is measured by its UI node, and counts as empty while it has none.
    const auto* row = dynamic_cast<CCZ4UILayer*>(item);
    const Node* measured = row ? row->getUINode() : item;
    return measured ? measured->getContentSize() : Size();
}

Rect CCZ4ScrollLayer::itemContentWorldRect(Node* item) {
    // The UI node's box is in the row's coordinates, while a plain item's box is in the
    // container's; each is converted from the node it belongs to.
    if (const auto* row = dynamic_cast<CCZ4UILayer*>(item))
        return row->getUINode() ? ccz4UprightWorldRect(row, row->getUINode()->getBoundingBox()) : Rect();
    return item && m_container ? ccz4UprightWorldRect(m_container, item->getBoundingBox()) : Rect();
}

void CCZ4ScrollLayer::updateItemVisible() {
    if (m_passItemVisible || !m_container)
        return;
    // The delegate is called in the loop below and could drop the list, which therefore holds
    // itself until the end.
    const auto self = keepAlive(this);
    placeRowsInSight();
    const Rect window = getWorldClippingRect();
    // In a popup that opens from nothing no item has a size yet, and the pass has to be made again.
    m_culledAt = window.isEmpty() ? std::nullopt : std::optional(m_container->getPosition());
    // The count is read again on each turn, since the delegate may change the list in between.
    for (int index = 0; index < getItemCount(); ++index) {
        Node* item = getItemByIndex(index);
        const Rect rect = itemContentWorldRect(item);
        setItemVisible(item, rect.size != Size() && rect.intersects(window));
    }
}

void CCZ4ScrollLayer::setPassItemVisible(bool pass) {
    const auto self = keepAlive(this);
    m_passItemVisible = pass;
    // Switching it on shows all items at once. Switching it off changes none here; they stay shown
    // until the next updateItemVisible().
    for (int index = 0; pass && index < getItemCount(); ++index)
        setItemVisible(getItemByIndex(index), true);
}

void CCZ4ScrollLayer::setItemVisible(Node* item, bool visible) {
    if (!item)
        return;
    // Only the delegate's call could release the item before its visibility is set, so without a
    // delegate nothing is held.
    const auto held = keepAlive(m_delegate ? item : nullptr);
    // Told on every pass, even if the visibility stays the same, and before the item is changed,
    // so the delegate can still see the old state.
    if (m_delegate)
        m_delegate->scrollOnChangeVisible(item, visible);
    if (item->isVisible() != visible)
        item->setVisible(visible);
}

void CCZ4ScrollLayer::visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t flags) {
    // Catches moves of the container that did not go through updateItemVisible(). An empty
    // m_culledAt equals no position, so the pass is repeated at each draw until the window has a
    // size.
    if (isVisible() && m_container && m_culledAt != m_container->getPosition())
        updateItemVisible();
    // Speed in units a second from the way since the last draw: 12 units in 16000 microseconds
    // give 750. A second visit within the same microsecond is skipped, which also keeps the
    // divisor above 0.
    if (const std::int64_t now = Clock::monotonicMicros(); m_container && now > m_drawnTime) {
        const float way = m_axis.of(m_container->getPosition()) - m_drawnPlace;
        m_drawnSpeed = std::abs(way) * 1e6f / static_cast<float>(now - m_drawnTime);
        m_drawnPlace += way;
        m_drawnTime = now;
    }
    CCZ4ClippingLayer::visit(renderer, parentTransform, flags);
}
