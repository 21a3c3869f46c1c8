#pragma once

// The AI answers with several candidates, and the client picks.

#include "platform_common/AIMessageCodes.h"
#include "rules/Stone.h"

#include <span>

struct AICandidate {
    int x = kNoBoardPoint.x;
    int y = kNoBoardPoint.y;
    AIMoveKind kind = AIMoveKind::Resign;
    double percent = 0; ///< The chance to win that the AI gives it.
};

/// The first of the best, but a pass before an equal resignation. The AI resigns without any, and late in a game
/// that it has all but lost.
AICandidate chooseAIMove(std::span<const AICandidate> candidates, int movesPlayed);

/// The best stone that does not promise more than an even game, else the least of the others; `kNoBoardPoint`
/// without one. The rows of these candidates count from the bottom.
tagPOINTTTYPE chooseHint(std::span<const AICandidate> candidates, int lines);
