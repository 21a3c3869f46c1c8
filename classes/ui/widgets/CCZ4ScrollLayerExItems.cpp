// The places of the items in the game's list.

#include "mirel2d/base/KeepAlive.h"
#include "ui/widgets/CCZ4ScrollLayerEx.h"
#include "z4/anim/XSceneData.h"
#include "z4/anim/XTrackData.h"
#include "z4render/node/CCZ4Rects.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <algorithm>

using namespace mirel2d;

namespace {

// Keeps the items in place as they are added, inserted, removed or resized. An item's index is
// also its z-order in the container, and its remainder by m_lineItemCount is its slot in the line.
// In a grid the content grows when an item opens a new line and shrinks when a line loses its last
// item. stepAfter gives the way from one place to the next, so insertItem adds it to the later
// items and removeItemByIndex subtracts it. Sizes come from frameOf for sprites and from the base
// class for other nodes.
Rect frameOf(const CCZ4Sprite& sprite) {
    if (sprite.getDrawingType() == CCZ4Sprite::DrawingType::MultiScene) {
        if (const XTRACK_SCRIPT* bound = sprite.getScriptInfo(sprite.getDrawingNo(), kZ4BoundName))
            return bound->rect.ToRect();
    }
    Rect art;
    sprite.aniGetBoundingRect(&art, true);
    return art;
}

} // namespace

Size CCZ4ScrollLayerEx::itemContentSize(Node* item) {
    const auto* sprite = dynamic_cast<CCZ4Sprite*>(item);
    return sprite ? frameOf(*sprite).size : CCZ4ScrollLayer::itemContentSize(item);
}

Rect CCZ4ScrollLayerEx::itemContentWorldRect(Node* item) {
    const auto* sprite = dynamic_cast<CCZ4Sprite*>(item);
    return sprite ? ccz4UprightWorldRect(sprite, frameOf(*sprite)) : CCZ4ScrollLayer::itemContentWorldRect(item);
}

// In a vertical list with three items of 100 by 50 to a row, places 0 and 1 step 100 to the right,
// while place 2 steps 200 back and one row of 50 onwards. With one item to a line only the onward
// step is left.
Vec2 CCZ4ScrollLayerEx::stepAfter(int index, const Size& itemSize) const {
    const Vec2 inLine = m_axis.isVertical() ? Vec2{itemSize.width, 0} : Vec2{0, -itemSize.height};
    if (!startsLine(index + 1))
        return inLine;
    return m_axis.onwards(m_axis.of(itemSize)) - inLine * static_cast<float>(m_lineItemCount - 1);
}

int CCZ4ScrollLayerEx::addItem(Node* item) {
    if (!item || item->getParent() || !takesItems())
        return -1;
    const int index = getItemCount();
    const Size size = itemContentSize(item);
    // Room is made first, because a row measures the place of its new item from the grown
    // contentLength.
    if (startsLine(index))
        growContent(m_axis.of(size));

    // With three to a line, index 7 is slot 1. A vertical list puts it one width from the left at
    // the bottom, y 0. In a horizontal list slots count from the top, so items 50 high are raised
    // by 100, 50 and 0.
    const int slot = index % m_lineItemCount;
    if (m_axis.isVertical())
        item->setPosition(item->getPositionX() + size.width * static_cast<float>(slot), 0);
    else
        item->setPosition(contentLength() - size.width,
                          item->getPositionY() + size.height * static_cast<float>(m_lineItemCount - 1 - slot));
    m_container->addChild(item, index);
    updateItem(true);
    return index;
}

int CCZ4ScrollLayerEx::addItemSizeBound(Node* item, const Size& size) {
    if (!item || item->getParent() || !takesItems())
        return -1;
    const int index = getItemCount();
    // Set before the content grows, so in a row the item begins where the old content ended.
    item->setPosition(m_axis.with(item->getPosition(), m_axis.isVertical() ? 0 : contentLength()));
    growContent(m_axis.of(size));
    m_container->addChild(item, index);
    updateItem(true);
    return index;
}

bool CCZ4ScrollLayerEx::insertItem(int index, Node* item) {
    const int count = getItemCount();
    if (index == count)
        return addItem(item) >= 0;
    Node* displaced = getItemByIndex(index);
    if (!displaced || !item || item->getParent() || !takesItems())
        return false;

    const Size size = itemContentSize(item);
    // Positions count from the lower edge. If the displaced item is 80 high and the new one 50, it
    // is placed 30 higher and their tops agree.
    const float toSameTop = m_axis.isVertical() ? itemContentSize(displaced).height - size.height : 0;
    item->setPosition(displaced->getPosition() + Vec2{0, toSameTop});
    for (int place = index; place < count; ++place) {
        Node* later = getItemByIndex(place);
        later->setPosition(later->getPosition() + stepAfter(place, size));
    }
    // Frees the index as a z-order before the new item takes it.
    renumberItems(index, index + 1);
    m_container->addChild(item, index);
    m_container->sortAllChildren();
    // Asks with the old count. With three to a line, a seventh item opens a line but an eighth
    // does not.
    if (startsLine(count))
        growContent(m_axis.of(size));
    updateItem(true);
    return true;
}

bool CCZ4ScrollLayerEx::removeItemByIndex(int index) {
    Node* item = getItemByIndex(index);
    if (!item || !takesItems())
        return false;
    const auto self = keepAlive(this);
    // Measured now, since removing the item may destroy it.
    const Size size = itemContentSize(item);
    m_container->removeChild(item);
    // The count is already one lower, so place is the index that each later item moves into.
    for (int place = index; place < getItemCount(); ++place) {
        Node* later = getItemByIndex(place);
        later->setPosition(later->getPosition() - stepAfter(place, size));
    }
    renumberItems(index, index);
    // Going from seven items to six empties the third line of three; going from eight to seven
    // empties none.
    if (startsLine(getItemCount()))
        dropLastLine(m_axis.of(size));
    updateItem(false);
    return true;
}

void CCZ4ScrollLayerEx::dropLastLine(float length) {
    m_container->setContentSize(
        m_axis.with(m_container->getContentSize(), std::max(contentLength() - length, 0.0f)));
    if (!m_axis.isVertical())
        return;
    // A column is measured from its bottom, so losing the last line lowers all the items. Raising
    // the container by the same length below cancels that on the screen.
    shiftItems(0, {0, -length});
    const float pos = getScrollPos();
    if (pos <= 0 || pos >= 1)
        stopMoving();
    // A column that shows its end goes on showing it; any other keeps its upper items in place.
    if (pos < 1)
        m_container->setPositionY(m_container->getPositionY() + length);
}

void CCZ4ScrollLayerEx::updateItemPosition() {
    if (m_lineItemCount != 1 || !takesItems())
        return;
    const int count = getItemCount();
    float length = 0;
    for (int packed = 0; packed < count; ++packed) {
        // A column is stacked from its last item upwards.
        Node* item = getItemByIndex(m_axis.isVertical() ? count - 1 - packed : packed);
        item->setPosition(m_axis.with(item->getPosition(), length));
        length += m_axis.of(itemContentSize(item));
    }
    // contentLength still gives the old length here, so this must come before setContentSize. If a
    // column grows from 100 to 110, the container goes down by 10 and its top edge stays put.
    if (m_axis.isVertical())
        m_container->setPositionY(m_container->getPositionY() - (length - contentLength()));
    m_container->setContentSize(m_axis.with(m_container->getContentSize(), length));
    updateScrollLock();

    // A list at or beyond an end is set exactly to that end; any other keeps its position and only
    // has its visible items worked out again.
    if (const float pos = getScrollPos(); pos <= 0 || pos >= 1)
        setScrollPos(std::clamp(pos, 0.0f, 1.0f));
    else
        updateItemVisible();
}

// Each child is given the z-order it already has, so no index changes, and a number that no child
// carries is skipped.
void CCZ4ScrollLayerEx::wholeItemReorderChild() {
    for (int zOrder = 0; zOrder < getItemCount(); ++zOrder) {
        const Children& items = m_container->getChildren();
        if (const auto found = std::ranges::find(items, zOrder, &Node::getLocalZOrder); found != items.end())
            m_container->reorderChild(*found, zOrder);
    }
}
