#pragma once

#include "z4/text/TextView.h"

// Ranks ("grades") as the servers number them: 1 kyu is 40 and each weaker kyu 2 less, 1 dan is 42 and each
// stronger dan 2 more, professional dans are 101 and up. An odd amateur number is the rank below it with a star
// ("3d*"). 0 is no rank.

inline constexpr int kFirstDanRank = 42;
inline constexpr int kNineDanRank = 58;

/// Of a rank below `kFirstDanRank`.
constexpr int kyuOfRank(int rank) {
    return kFirstDanRank / 2 - rank / 2;
}
/// Of an amateur's rank from there on.
constexpr int danOfRank(int rank) {
    return rank / 2 - kFirstDanRank / 2 + 1;
}

/// The last character decides, as in "18k", "3d*" and "9p"; anything but a d or a p there means kyu.
int StrtoIRank(Utf8View text);
/// False, with nothing written, for no rank.
bool ItoStrRank(int rank, char* out, int size);
