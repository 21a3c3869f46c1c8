/*
 * Remembers how far down each strip of 8 pixels is taken and puts a rectangle across the
 * neighbouring strips where it comes to lie highest, leftmost among equals. Gaps beneath it are
 * lost.
 */
#include "z4/gl/Z4RectPacker.h"

#include <algorithm>

namespace {

constexpr int kColumnWidth = 8;

} // namespace

Z4RectPacker::Z4RectPacker(int width, int height) : m_height(height), m_filled(width / kColumnWidth) {}

std::optional<Z4RectPacker::Place> Z4RectPacker::reserve(int width, int height) {
    // Rounded up: a width of 17 takes 3 strips.
    const int columns = std::max((width + kColumnWidth - 1) / kColumnWidth, 1);
    int bestColumn = 0;
    // If no span beats this, the height check below fails.
    int bestTop = m_height;
    for (int column = 0; column + columns <= std::ssize(m_filled); ++column) {
        if (m_filled[column] >= bestTop)
            continue;
        const auto first = m_filled.begin() + column;
        if (const int top = *std::max_element(first, first + columns); top < bestTop) {
            bestColumn = column;
            bestTop = top;
        }
    }
    if (bestTop + height > m_height)
        return std::nullopt;
    std::fill_n(m_filled.begin() + bestColumn, columns, bestTop + height);
    return Place{bestColumn * kColumnWidth, bestTop};
}
