#pragma once

#include <cstdint>
#include <iterator>

/// The element of a table at an index that came from outside; null when the table has none there.
constexpr auto* elementAt(auto&& table, std::int64_t index) {
    return index >= 0 && index < std::ssize(table) ? &table[index] : nullptr;
}

/// The same by value, with 0 for an element that is not there.
constexpr auto valueAt(auto&& table, std::int64_t index) {
    const auto* element = elementAt(table, index);
    return element ? *element : 0;
}
