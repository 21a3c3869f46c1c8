// The items of a list and their places. An item's z-order keeps it at its index among the container's children.

#include "mirel2d/base/KeepAlive.h"
#include "z4render/scroll/CCZ4ScrollFeel.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

#include <algorithm>
#include <cmath>
#include <vector>

using namespace mirel2d;

namespace {

/// Sums of item sizes are rounded; a list that is no further than this beyond an end is at that end.
constexpr float kRoundingSlack = 0.25f;

} // namespace

// Refuses a null item, one that already has a parent, and a list of rows. A column's new item goes
// just below the container's origin, and growContent then lifts all the items by its length. With
// a new item of length 40, the new one goes from -40 to 0 and the old last one from 0 to 40, while
// the container sinks by 40, so nothing moves on the screen. A row's new item starts where the
// content ended.
int CCZ4ScrollLayer::addItem(Node* item) {
    if (!item || item->getParent() || !takesItems())
        return -1;
    const int index = getItemCount();
    m_container->addChild(item, index);
    const float length = m_axis.of(itemContentSize(item));
    item->setPosition(m_axis.with(item->getPosition(), m_axis.isVertical() ? -length : contentLength()));
    growContent(length);
    updateItem();
    return index;
}

int CCZ4ScrollLayer::addItemWithTag(Node* item, int tag) {
    if (!item)
        return -1;
    // The tag is set even if addItem then refuses the item.
    item->setTag(tag);
    return addItem(item);
}

bool CCZ4ScrollLayer::insertItem(int index, Node* item) {
    if (index == getItemCount())
        return addItem(item) >= 0;
    Node* next = getItemByIndex(index);
    if (!next || !item || item->getParent() || !takesItems())
        return false;

    const float length = m_axis.of(itemContentSize(item));
    // In a column the new item's top edge takes the place of the next one's: with the next at 60
    // and 40 high, an item 30 high goes to 70.
    const float place =
        m_axis.isVertical() ? next->getPositionY() + itemContentSize(next).height - length : next->getPositionX();
    item->setPosition(m_axis.with(item->getPosition(), place));
    // Before addChild, so that the new item is not shifted along with those that make room for it.
    shiftItems(index, m_axis.onwards(length));
    // Leaves the z-order `index` free. Inserting at 2 among five items gives the old items 2, 3
    // and 4 the z-orders 3, 4 and 5.
    renumberItems(index, index + 1);
    m_container->addChild(item, index);
    // The lookups go by child order, so the new item must reach its index before anything else
    // asks for it.
    m_container->sortAllChildren();
    growContent(length);
    updateItem();
    return true;
}

bool CCZ4ScrollLayer::insertItemWithTag(int index, Node* item, int tag) {
    if (!item)
        return false;
    item->setTag(tag);
    return insertItem(index, item);
}

bool CCZ4ScrollLayer::removeItem(Node* item) {
    const int index = getIndexOfItem(item);
    return index >= 0 && removeItemByIndex(index);
}

bool CCZ4ScrollLayer::removeItemByIndex(int index) {
    Node* item = getItemByIndex(index);
    if (!item || !takesItems())
        return false;
    const auto self = keepAlive(this);
    // Measured before the removal, as the container may hold the last reference to the item.
    const float length = m_axis.of(itemContentSize(item));
    m_container->removeChild(item);
    // `index` now means the item that followed the removed one, so this closes the gap.
    shiftItems(index, m_axis.onwards(-length));
    renumberItems(index, index);
    growContent(-length);
    updateItem();
    return true;
}

bool CCZ4ScrollLayer::removeItemByTag(int tag) {
    return removeItem(getItemByTag(tag));
}

void CCZ4ScrollLayer::removeAllItems() {
    if (!m_container)
        return;
    const auto self = keepAlive(this);
    // Without keys the list takes single items again. The placed rows are bare pointers, so they
    // are forgotten before their nodes go.
    m_rows = {};
    m_placedRows.clear();
    m_rowLength = 0;
    m_container->setContentSize({});
    m_container->removeAllChildren();
    updateScrollLock();
    setScrollPos(0);
}

void CCZ4ScrollLayer::SortItem(const std::function<bool(Node*, Node*)>& less) {
    if (!takesItems())
        return;
    std::vector<Vec2> places;
    for (const Node* item : m_container->getChildren())
        places.push_back(item->getPosition());
    m_container->sortChildren(less);
    for (int index = 0; index < getItemCount(); ++index)
        getItemByIndex(index)->setPosition(places[index]);
    // Without new z-orders, the next sortAllChildren would bring back the old order.
    renumberItems(0, 1);
    m_container->sortAllChildren();
    updateItem();
}

void CCZ4ScrollLayer::shiftItems(int first, const Vec2& offset) {
    for (int index = first; index < getItemCount(); ++index) {
        Node* item = getItemByIndex(index);
        item->setPosition(item->getPosition() + offset);
    }
}

void CCZ4ScrollLayer::renumberItems(int first, int firstZOrder) {
    for (int index = first; index < getItemCount(); ++index)
        getItemByIndex(index)->setLocalZOrder(firstZOrder + index - first);
}

void CCZ4ScrollLayer::growContent(float length) {
    // A fling or a spring would go on to a place that the new rows have moved. A marquee keeps passing.
    if (!isAutoScrolling())
        stopMoving();
    m_container->setContentSize(
        m_axis.with(m_container->getContentSize(), std::max(contentLength() + length, 0.0f)));
    // A column ends at the container's origin, so that has to move.
    if (m_axis.isVertical()) {
        // Applies to the item just added too, so callers place it by the old origin. The container
        // moves the opposite way by the same length, which cancels the shift on the screen.
        shiftItems(0, {0, length});
        m_container->setPositionY(m_container->getPositionY() - length);
    }
}

int CCZ4ScrollLayer::getItemCount() const {
    return m_container ? m_container->getChildrenCount() : 0;
}

// Gives null for an index out of range, which insertItem and removeItemByIndex use as their range
// check.
Node* CCZ4ScrollLayer::getItemByIndex(int index) const {
    return index >= 0 && index < getItemCount() ? m_container->getChildren()[index].get() : nullptr;
}

Node* CCZ4ScrollLayer::getItemByTag(int tag) const {
    return m_container ? m_container->getChildByTag(tag) : nullptr;
}

int CCZ4ScrollLayer::getIndexOfItem(const Node* item) const {
    for (int index = 0; index < getItemCount(); ++index) {
        if (getItemByIndex(index) == item)
            return index;
    }
    return -1;
}

// Goes by the visibility flags and not by positions, so the answer is only as fresh as the last
// change of them.
int CCZ4ScrollLayer::getIndexOfFirstVisibleItem() const {
    for (int index = 0; index < getItemCount(); ++index) {
        if (getItemByIndex(index)->isVisible())
            return index;
    }
    return -1;
}

void CCZ4ScrollLayer::unlockUpdateItem() {
    // The lock is a flag and not a count, so one unlock ends any number of locks.
    m_updateLocked = false;
    updateItem();
}

void CCZ4ScrollLayer::updateItem(bool) {
    if (m_updateLocked || !m_container)
        return;
    // The visibility pass calls the delegate, which may destroy the list.
    const auto self = keepAlive(this);
    updateScrollLock();
    updateItemVisible();

    const float pos = getScrollPos();
    const float nearest = std::clamp(pos, 0.0f, 1.0f);
    // The excess is compared as a distance, because the same ratio means more in a longer list. If
    // the way is 400 long, position 1.2 is 80 too far and glides back to 1, while 1.0005 is only
    // 0.2 too far and stays.
    if (pos != nearest &&
        std::abs(m_axis.of(scrollSpan().at(nearest) - m_container->getPosition())) > kRoundingSlack)
        playScrolling(nearest, kScrollSpringSeconds);
}
