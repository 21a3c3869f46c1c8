#pragma once

#include <cstddef>

/// The item of that number in a list of an animation file; null when there is none.
template <class List>
auto* z4ItemAt(List& items, int number) {
    return number >= 0 && static_cast<std::size_t>(number) < items.size() ? &items[number] : nullptr;
}

/// The number of the first item of that name, or -1.
template <class List>
int z4NumberOf(const List& items, const char* name) {
    for (std::size_t i = 0; name && i < items.size(); ++i) {
        if (items[i].name == name)
            return static_cast<int>(i);
    }
    return -1;
}
