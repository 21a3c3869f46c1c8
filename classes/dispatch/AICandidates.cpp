/*
 * Picks one candidate from an answer of the AI in a single pass: chooseAIMove for the AI's own
 * turn, chooseHint for a player who asked for help.
 */
#include "dispatch/AICandidates.h"

AICandidate chooseAIMove(std::span<const AICandidate> candidates, int movesPlayed) {
    constexpr double kHopelessPercent = 1;
    constexpr int kFirstMoveToResign = 100;
    AICandidate best;
    for (const AICandidate& candidate : candidates) {
        // The search starts from a resignation at 0 percent, so a pass at 0 replaces it, but a
        // stone at 0 does not.
        const bool passInstead = best.kind == AIMoveKind::Resign && candidate.kind == AIMoveKind::Pass;
        if (candidate.percent > best.percent || (candidate.percent == best.percent && passInstead))
            best = candidate;
    }
    // At 0.8 percent the AI resigns from move 100 on, but plays on at move 99.
    if (best.percent <= kHopelessPercent && movesPlayed >= kFirstMoveToResign)
        best.kind = AIMoveKind::Resign;
    return best;
}

tagPOINTTTYPE chooseHint(std::span<const AICandidate> candidates, int lines) {
    // The float literal, widened to double, equals a percentage that arrived as the float 0.001.
    constexpr double kLeastPercent = 0.001f, kMostPercent = 100;
    const AICandidate* modest = nullptr;
    const AICandidate* least = nullptr;
    for (const AICandidate& candidate : candidates) {
        // Written as a negated >= so that a NaN is rejected too.
        if (candidate.kind != AIMoveKind::Put || !isOnBoard(candidate.x, candidate.y, lines) ||
            !(candidate.percent >= kLeastPercent))
            continue;
        // Among equals the later candidate wins, here and for the least.
        if (candidate.percent <= kEvenChancePercent && (!modest || candidate.percent >= modest->percent))
            modest = &candidate;
        if (candidate.percent <= (least ? least->percent : kMostPercent))
            least = &candidate;
    }
    const AICandidate* chosen = modest ? modest : least;
    // Turns the row over to count from the top: on 19 lines, y 3 becomes 15.
    return chosen ? tagPOINTTTYPE{chosen->x, lines - 1 - chosen->y} : kNoBoardPoint;
}
