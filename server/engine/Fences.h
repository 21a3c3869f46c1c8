#pragma once

#include "rules/Board.h"

namespace server {

/// The board as two players see it who have both passed: what a side has fenced in is its own, however large it is,
/// and is filled with its stones. An engine would still invade there, and count what it makes of that.
///  - Groups are fences, and each other point belongs to the nearest. So a forgotten move on the border gives
///    nobody's side away; an engine plays it.
///  - Small groups stand behind one instead, larger ones only where that closes the board, or nearly so. There they
///    are dead unless they have eyes.
///  - What lies at a fence, and small, crowded and wide open areas are left as they are, for an engine to read.
///  - So is an area in which a side would lose a large part of its stones: that game is still on.
Board withFencedAreasFilled(const Board& board);

} // namespace server
