#pragma once

#include "rules/Stone.h"

#include <cstdint>

class CKWBdRule;

/// A move in the table of those that a diagram cannot show because an earlier stone stood on their point.
struct tagMINSTONE_INFO {
    std::int8_t x = 0;
    std::int8_t y = 0;
    std::int8_t colour = STONE_EMPTY; ///< None for a free entry.
};

/// The first `upTo` stones of a record's main line as one diagram: each point shows the first stone played there.
/// Each column of `hidden` is a point that was played again: row 0 holds that first stone, the rows below the later
/// ones. The last three tables must come zeroed.
void GetHiddenMove(const CKWBdRule& board, ByteGrid& stones, BoardGrid<int>& numbers,
                   BoardGrid<tagMINSTONE_INFO>& hidden, BoardGrid<int>& hiddenNumbers, int upTo);
