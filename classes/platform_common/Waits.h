#pragma once

// How long client and server wait for a player, in seconds.

/// A client answers these questions by itself after so long.
inline constexpr int kInvitationSeconds = 11;
inline constexpr int kRematchSeconds = 20;
inline constexpr int kGameQuestionSeconds = 8; ///< such as the one for a count
inline constexpr int kChatQuestionSeconds = 20;
/// The server does so this much later, for the answer to travel.
inline constexpr int kAnswerTravelSeconds = 4;

/// A player who has lost the connection is waited for at least so long each time,
inline constexpr int kLeastAbsenceSeconds = 10;
/// and at most so long in all of a game. When both are away, it is at most so long each time.
inline constexpr int kMostAbsenceSeconds = 60;
