#pragma once

// Who plays the game on the screen: those at the active room's board, or else those of the record being replayed.

#include "Z4String.h"

/// Without its site prefix; empty when there is nobody.
Z4String shownPlayerName(int colour);
/// In a room, followed by the rank, or on nine lines by the place in the ranking if there is one.
Z4String shownPlayerNameAndRank(int colour);
