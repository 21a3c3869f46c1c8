/*
 * Builds the string index from a grid and merges strings as stones arrive. A rebuild replays the
 * stones one at a time through `add`, which starts a string of one stone and has `join` merge it
 * with its friends. Counts are valid only at a string's head.
 */
#include "rules/BoardStrings.h"

#include <bit>
#include <numeric>
#include <utility>

void BoardStrings::rebuild(const ByteGrid& stones, int lines) {
    m_colour.fill(kBorder);
    std::iota(m_head.begin(), m_head.end(), 0);
    // Occupied points start out empty too, so that each stone added below counts its neighbours as
    // a played one would.
    for (int x = 0; x < lines; ++x)
        for (int y = 0; y < lines; ++y)
            if (stones[x][y] == STONE_EMPTY || isPlayer(stones[x][y]))
                m_colour[cellAt(x, y)] = STONE_EMPTY;

    for (int x = 0; x < lines; ++x)
        for (int y = 0; y < lines; ++y)
            if (isPlayer(stones[x][y])) {
                changeLibertiesAround(cellAt(x, y), -1);
                add(cellAt(x, y), stones[x][y]);
            }
}

void BoardStrings::add(int cell, int colour) {
    std::uint16_t liberties = 0;
    unsigned friends = 0; // a bit for each direction
#pragma GCC unroll 4
    for (unsigned direction = 0; direction < kSteps.size(); ++direction) {
        const int other = m_colour[cell + kSteps[direction]];
        liberties += other == STONE_EMPTY;
        friends |= unsigned{other == colour} << direction;
    }
    m_colour[cell] = colour;
    m_next[cell] = cell;
    m_strings[cell] = {liberties, 1};

    // The new cell's head is read afresh each time, as a join may change it. A string met on two
    // sides finds equal heads the second time and is not counted twice.
    for (; friends != 0; friends &= friends - 1)
        join(m_head[cell + kSteps[std::countr_zero(friends)]], m_head[cell]);
}

void BoardStrings::join(int head, int otherHead) {
    if (head == otherHead)
        return;
    // The smaller string changes its head.
    if (m_strings[head].stones < m_strings[otherHead].stones)
        std::swap(head, otherHead);
    m_strings[head].stones += m_strings[otherHead].stones;
    m_strings[head].liberties += m_strings[otherHead].liberties;

    int stone = otherHead;
    do {
        m_head[stone] = head;
        stone = m_next[stone];
    } while (stone != otherHead);
    // Swapping one link of each ring makes them one: A-B-A and C-C become A-C-B-A. The loop above
    // needs the other ring still separate.
    std::swap(m_next[head], m_next[otherHead]);
}
