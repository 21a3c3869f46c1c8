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

} // namespace

void CCZ4ScrollLayer::setRows(Rows rows) {
    if (!m_container)
        return;
    if (rows.keys.empty())
        return removeAllItems();
    const auto self = keepAlive(this);
    if (m_rows.keys.empty())
        removeAllItems();
    const bool touched = m_isDragging || m_isMoveCheck;
    const bool restsAtStart = !touched && getScrollPos() <= 0;
    const float fingerY = m_prevPoint.y - m_container->getPositionY();
    m_rows = std::move(rows);

    // The row that is not to move on the screen: the one under the finger, or else the first in sight. A list that
    // rests at its start has none, as new rows are to be seen there.
    std::optional<int> steady;
    float steadyY = 0;
    for (const auto& [oldIndex, row] : std::exchange(m_placedRows, {})) {
        const int index = static_cast<int>(std::ranges::find(m_rows.keys, row.key) - m_rows.keys.begin());
        const float y = row.node->getPositionY();
        if (!steady && !restsAtStart && index < getRowCount() && row.node->isVisible() &&
            (!touched || y <= fingerY)) {
            steady = index;
            steadyY = m_container->getPositionY() + y;
        }
        if (index < getRowCount() && m_rows.refresh && m_placedRows.insert({index, row}).second)
            m_rows.refresh(row.node, index);
        else
            m_container->removeChild(row.node);
    }

    for (int index = 0; m_placedRows.empty() && index < getRowCount(); ++index)
        placeRow(index);
    m_rowLength = m_placedRows.empty() ? 0 : itemContentSize(m_placedRows.begin()->second.node).height;
    const float oldLength = contentLength();
    m_container->setContentSize(
        {m_container->getContentSize().width, m_rowLength * static_cast<float>(getRowCount())});
    for (const auto& [index, row] : m_placedRows) {
        row.node->setPositionY(rowY(index));
        row.node->setLocalZOrder(index);
    }

    if (steady)
        m_container->setPositionY(steadyY - rowY(*steady));
    else if (restsAtStart)
        m_container->setPositionY(m_container->getPositionY() + oldLength - contentLength());
    else
        setScrollPos(0);
    updateItem();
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
