#pragma once

#include "z4render/layer/CCZ4UILayer.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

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
