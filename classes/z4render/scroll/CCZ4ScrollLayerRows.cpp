// A column of any length, of which only the part in sight exists.

#include "mirel2d/base/KeepAlive.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace mirel2d;

namespace {

/// So many rows beyond the window stay, or one at its edge would come and go.
constexpr int kSpareRows = 3;

/// The count of the keys when it is not among them.
int indexOf(std::int64_t key, const std::vector<std::int64_t>& keys) {
    return static_cast<int>(std::ranges::find(keys, key) - keys.begin());
}

} // namespace

void CCZ4ScrollLayer::setRows(Rows rows) {
    if (!m_container)
        return;
    if (rows.keys.empty())
        return removeAllItems();
    const auto self = keepAlive(this);
    if (m_rows.keys.empty())
        removeAllItems();
    const bool restsAtStart = !isTouched() && getScrollPos() <= 0;
    // A list that rests at its start moves, as new rows are to be seen there.
    const std::optional<SteadyRow> steady = restsAtStart ? std::nullopt : steadyRow(rows);
    const float oldLength = contentLength();
    const float oldY = m_container->getPositionY();

    m_rows = std::move(rows);
    keepRowsOf(std::exchange(m_placedRows, {}));
    // At least one must exist, to be measured.
    for (int index = 0; index < getRowCount() && m_placedRows.empty(); ++index)
        placeRow(index);
    m_rowLength = m_placedRows.empty() ? 0 : itemContentSize(m_placedRows.begin()->second.node).height;
    m_container->setContentSize(
        {m_container->getContentSize().width, m_rowLength * static_cast<float>(getRowCount())});
    for (const auto& [index, row] : m_placedRows) {
        row.node->setPositionY(rowY(index));
        row.node->setLocalZOrder(index);
    }

    if (steady)
        m_container->setPositionY(steady->y - rowY(steady->index));
    else if (restsAtStart)
        m_container->setPositionY(m_container->getPositionY() + oldLength - contentLength());
    else
        setScrollPos(0);
    m_drawnPlace += m_container->getPositionY() - oldY; // The rows in sight have not moved.
    updateItem();
}

/// The row that is not to move on the screen: the one under the finger, or else the first in sight.
std::optional<CCZ4ScrollLayer::SteadyRow> CCZ4ScrollLayer::steadyRow(const Rows& next) const {
    const float fingerY = m_prevPoint.y - m_container->getPositionY();
    for (const auto& [oldIndex, row] : m_placedRows) {
        const float y = row.node->getPositionY();
        const int index = indexOf(row.key, next.keys);
        if (index < std::ssize(next.keys) && row.node->isVisible() && (!isTouched() || y <= fingerY))
            return SteadyRow{index, m_container->getPositionY() + y};
    }
    return std::nullopt;
}

/// Brings those that are still listed up to date, and removes the others.
void CCZ4ScrollLayer::keepRowsOf(const PlacedRows& old) {
    for (const auto& [oldIndex, row] : old) {
        const int index = indexOf(row.key, m_rows.keys);
        const bool isListed = index < getRowCount() && !m_placedRows.contains(index);
        if (isListed && m_rows.refresh) {
            m_placedRows.insert({index, row});
            m_rows.refresh(row.node, index);
        } else {
            m_container->removeChild(row.node);
        }
    }
}

float CCZ4ScrollLayer::rowY(int index) const {
    return m_rowLength * static_cast<float>(getRowCount() - 1 - index);
}

void CCZ4ScrollLayer::placeRow(int index) {
    Node* row = m_rows.make(index);
    if (!row)
        return;
    m_placedRows.insert({index, {m_rows.keys[index], row}});
    row->setPositionY(rowY(index));
    m_container->addChild(row, index);
}

void CCZ4ScrollLayer::placeRowsInSight() {
    if (m_rowLength <= 0)
        return;
    const Rect& window = getClippingRect();
    const float hidden = m_container->getPositionY() + contentLength() - window.maxY();
    const auto indexAt = [&](float way) {
        return static_cast<int>(std::clamp(way / m_rowLength, 0.0f, static_cast<float>(getRowCount())));
    };
    const int first = indexAt(hidden);
    const int last = indexAt(hidden + window.size.height + m_rowLength);

    for (auto next = m_placedRows.begin(); next != m_placedRows.end();) {
        const auto [index, row] = *next;
        if ((index >= first - kSpareRows && index < last + kSpareRows) || row.node == m_touchedItem) {
            ++next;
        } else {
            next = m_placedRows.erase(next);
            m_container->removeChild(row.node);
        }
    }
    for (int index = first; index < last; ++index) {
        if (!m_placedRows.contains(index))
            placeRow(index);
    }
    m_container->sortAllChildren();
}
