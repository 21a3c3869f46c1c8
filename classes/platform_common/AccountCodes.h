#pragma once

// What client and server agree on about signing in, and about setting an account up and deleting it.

#include "platform_common/PCTime.h"

/// Why a sign-in was refused. The server may add its own words.
enum LoginRefusal : int {
    kLoginIncomplete = 1,
    kLoginElsewhere = 2,
    kLoginBanned = 7,
    kLoginDuringMaintenance = 100
};

/// In UTF-16 units.
inline constexpr unsigned kShortestNickname = 2;
inline constexpr unsigned kLongestNickname = 8;

/// The answers to the question whether a nickname is free.
inline constexpr int kNicknameTaken = 0;
inline constexpr int kNicknameFree = 8;

/// The answers to the wish to have it.
enum NicknameResult : int {
    kNicknameSet = 1,
    kNicknameNotSaved = 2,
    kNicknameNotSavedToo = 3,
    kNicknameNotSavedEither = 4,
    kNicknameUnusable = 5,
    kNicknameJustTaken = 6
};

/// The grades that a new player may choose: every second code from 18 kyu to 5 dan.
namespace StartingGrade {

inline constexpr int kCount = 23;
inline constexpr int kLowestCode = 6;

constexpr int codeAt(int index) {
    return kLowestCode + 2 * index;
}
constexpr bool isOffered(int code) {
    return code >= kLowestCode && code <= codeAt(kCount - 1) && code % 2 == 0;
}

/// The grade may be chosen again until more games than this have been played.
inline constexpr int kMostGames = 9;

} // namespace StartingGrade

/// What is asked for, and whether it is done.
enum class eMobileWithdrawal : int { Request = 0, Cancel = 1 };
enum WithdrawalResult : int { kWithdrawalDone = 0, kWithdrawalRefused = 1 };

/// A deletion is carried out this long after it was asked for.
inline constexpr int64_t kWithdrawalSeconds = 30 * kSecondsPerDay + 3600;
