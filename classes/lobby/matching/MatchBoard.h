#pragma once

/// The two kinds of game that matching and invitations are for, as the wire counts them.
enum MatchBoard : int { kMatchNineteen = 0, kMatchNine = 1 };

/// Why an invitation was refused. The server has further reasons of its own.
enum InviteRefusal : int {
    kRefusalDeclined = 0,
    kRefusalNoAnswer = 1,
    kRefusalOtherInvitation = 2,
    kRefusalNotWanted = 5, ///< Invitations are switched off, or the inviter is blocked.
    kRefusalBusy = 100,
};

/// The error of a player who cannot afford a game, for MessageInterfaceManager::ShowMakeBDRuleError.
inline constexpr int kTooLittleToPlay = 1;

/// Why the terms of a game were refused.
enum ChallengeDenial : int { kDenialDeclined = 0, kDenialNoAnswer = 1, kDenialOtherChallenge = 2 };
