#pragma once

#include "rules/Board.h"

namespace server {

/// The board as two players see it who have both passed: what a side has fenced in is its own, however large it is,
/// and is filled with its stones. An engine would still invade there, and count what it makes of that.
///  - A fence is whatever cuts points off from the rest of the board.
///  - The other side's stones behind it are dead if they surround nothing there. The fewest go first: once they are
///    off, their fence surrounds something itself, so it is not taken for dead in its turn.
///  - Small and crowded areas are left as they are, for an engine to read.
///  - If one side would have nothing left at all, the game has hardly begun, and the whole board is left as it is.
Board withFencedAreasFilled(const Board& board);

} // namespace server
