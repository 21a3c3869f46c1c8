#pragma once

#include "z4render/layer/CCZ4UILayer.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

#include <functional>
#include <utility>
#include <vector>

/// Replaces the rows of a screen's list with one for each entry; an entry for which `makeRowFor` gives null has
/// none. Returns the list, or null when the screen has none of that name.
CCZ4ScrollLayer* fillList(CCZ4UILayer* screen, Utf8View name, const auto& entries, const auto& makeRowFor) {
    auto* list = screen->getControlAs<CCZ4ScrollLayer>(name);
    if (!list)
        return nullptr;
    list->removeAllItems();
    list->lockUpdateItem();
    for (const auto& entry : entries) {
        if (mirel2d::Node* row = makeRowFor(entry))
            list->addItem(row);
    }
    list->unlockUpdateItem();
    return list;
}

/// The same for entries that a server sends, of which there may be any number: only the rows in sight are made, all
/// of one size. By its key, an `std::int64_t`, an entry is known again when the list is filled anew, so that what
/// the player is looking at stays where it is.
template <class Entry>
CCZ4ScrollLayer* fillLongList(CCZ4UILayer* screen, Utf8View name, std::vector<Entry> entries, const auto& keyOf,
                              const auto& makeRowFor) {
    auto* list = screen->getControlAs<CCZ4ScrollLayer>(name);
    if (!list)
        return nullptr;
    CCZ4ScrollLayer::Rows rows;
    for (const Entry& entry : entries)
        rows.keys.push_back(std::invoke(keyOf, entry));
    rows.make = [entries = std::move(entries), makeRowFor](int index) { return makeRowFor(entries[index]); };
    list->setRows(std::move(rows));
    return list;
}
