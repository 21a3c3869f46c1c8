#pragma once

#include "ui/layout/cLayout.h"
#include "z4render/layer/CCZ4UILayer.h"

#include <concepts>
#include <memory>
#include <string>
#include <utility>
#include <vector>

/// Widens the buttons of one row into the room that a left-out button leaves.
class groupedButtonControl {
public:
    using Entry = cLayout::_groupedBttonEmptySpace;

    virtual ~groupedButtonControl() = default;

    /// The row's control names from left to right, one on each line.
    void setOrder(std::string order) { m_order = std::move(order); }
    const std::string& getOrder() const { return m_order; }

    /// Appends the entry, in place of any with its name.
    void insert(std::unique_ptr<Entry> entry);
    /// Null when there is none.
    Entry* get(Utf8View name) const;
    /// Drops the entries; the order stays.
    void clear() { m_entries.clear(); }

    /// Lets the button of each enabled entry take its neighbours' empty room. A name in the order that has no entry
    /// parts the row. Each call widens again.
    void updateButtonResize(CCZ4UILayer* layer);
    /// The same for the layer of which `background` is a part, if it is.
    template <class Background>
    requires(!std::derived_from<Background, CCZ4UILayer>) void updateButtonResize(Background* background) {
        updateButtonResize(dynamic_cast<CCZ4UILayer*>(background));
    }

private:
    void linkRow();

    std::string m_order;
    std::vector<std::unique_ptr<Entry>> m_entries;
};
