/*
 * Fills shelves from left to right and opens a new one below the last when no shelf suits.
 */
#include "z4/gl/Z4ShelfPacker.h"

#include <utility>

std::optional<Z4ShelfPacker::Place> Z4ShelfPacker::reserve(int width, int height) {
    constexpr int kShelfStep = 4;
    const int shelfHeight = (height + kShelfStep - 1) / kShelfStep * kShelfStep;
    for (Shelf& shelf : m_shelves) {
        // A height of 18 needs a shelf of 20 and accepts up to 25, so little height is wasted.
        const bool suits = shelf.height >= shelfHeight && shelf.height <= shelfHeight + shelfHeight / 4;
        if (suits && shelf.used + width <= m_side)
            return Place{std::exchange(shelf.used, shelf.used + width), shelf.top};
    }
    const int top = m_shelves.empty() ? 0 : m_shelves.back().top + m_shelves.back().height;
    if (top + shelfHeight > m_side)
        return std::nullopt;
    m_shelves.push_back({top, shelfHeight, width});
    return Place{0, top};
}
