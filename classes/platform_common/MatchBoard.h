#pragma once

/// Which of the two boards a match or an invitation is for, as the wire counts them.
enum MatchBoard : int { kMatchNineteen = 0, kMatchNine = 1 };

/// Of a number that arrived.
constexpr MatchBoard matchBoardOf(int number) {
    return number == kMatchNineteen ? kMatchNineteen : kMatchNine;
}
