#pragma once

#include "z4/text/TextView.h"

#include <algorithm>

// Ranks ("grades") as the servers number them: 1 kyu is 40 and each weaker kyu 2 less, 1 dan is 42 and each
// stronger dan 2 more, professional dans are 101 and up. An odd amateur number is the rank below it with a star
// ("3d*"). 0 is no rank.

inline constexpr int kFirstDanRank = 42;
inline constexpr int kNineDanRank = 58;
/// A professional's rank is this and the dan.
inline constexpr int kProfessionalBase = 100;
/// The plain one, and the one with a star.
inline constexpr int kRanksInGrade = 2;

constexpr int rankOfKyu(int kyu) {
    return kFirstDanRank - kRanksInGrade * kyu;
}
constexpr int rankOfDan(int dan) {
    return kFirstDanRank + kRanksInGrade * (dan - 1);
}

/// A kyu or a dan. Tells even those above 9 dan apart.
constexpr int exactGradeOf(int rank) {
    return rank / kRanksInGrade;
}
/// Players of the same grade play without a handicap; each grade between them is a stone. Nobody counts as stronger
/// than 9 dan.
constexpr int gradeOf(int rank) {
    return exactGradeOf(std::min(rank, kNineDanRank));
}

/// Of a rank below `kFirstDanRank`.
constexpr int kyuOfRank(int rank) {
    return exactGradeOf(kFirstDanRank) - exactGradeOf(rank);
}
/// Of an amateur's rank from there on.
constexpr int danOfRank(int rank) {
    return exactGradeOf(rank) - exactGradeOf(kFirstDanRank) + 1;
}

/// The last character decides, as in "18k", "3d*" and "9p"; anything but a d or a p there means kyu.
int StrtoIRank(Utf8View text);
/// False, with nothing written, for no rank.
bool ItoStrRank(int rank, char* out, int size);
