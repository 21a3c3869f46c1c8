#pragma once

// What the lists and the replay say about a game.

#include "Z4String.h"

struct GiboPlayer {
    Z4String name; ///< may carry a site prefix
    int rank = 0;  ///< 0: none is shown

    Z4String shownName() const;
    Z4String shownRank() const;
};

Z4String giboTitle(int moves, Utf8View result, const GiboPlayer& black, const GiboPlayer& white);
