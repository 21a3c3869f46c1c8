#pragma once

// What the numbers in the messages about the AI mean.

/// What the AI does with its turn.
enum class AIMoveKind : int { Put, Pass, Resign };

/// Whose stone a reported move is. Handicap stones are the player's.
enum AIGameMover : int { kPlayerMove = 0, kAIMove = 1 };

enum HintRefusal : int {
    kHintFailed = 0,
    kHintUsedUp = 1,
    kHintHopeless = 2,
    kHintForbidden = 3,
    kHintUnaffordable = 4,
};
enum EstimateRefusal : int { kEstimateFailed = 0, kEstimateTooEarly = 4, kEstimateUnaffordable = 5 };
/// In an online game.
inline constexpr int kHintsPerGame = 10;

/// The refusal of a count that ends a game against the AI without a result.
inline constexpr int kAIGameVoid = 6;

/// A candidate's chance to win when the game is open.
inline constexpr double kEvenChancePercent = 50;
