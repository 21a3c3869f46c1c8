#pragma once

/// What a room's `matchKind` says of a game that can be bet on.
enum MatchKind : int { kNormalMatch = 1, kBigMatch = 2, kLeaguerMatch = 3, kNineRankMatch = 6, kUnnamedMatch = 7 };
