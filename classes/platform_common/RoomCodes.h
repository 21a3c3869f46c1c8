#pragma once

// The refusals on the way into a game, as client and server number them.

/// Of an invitation.
enum InviteRefusal : int {
    kRefusalDeclined = 0,
    kRefusalNoAnswer = 1,
    kRefusalOtherInvitation = 2,
    kRefusalGone = 3,
    kRefusalPlaying = 4,
    kRefusalNotWanted = 5, ///< Invitations are switched off, or the inviter is blocked.
    kRefusalNoRoom = 6,
    kRefusalUnable = 8,
    kRefusalInviterTooPoor = 20,
    kRefusalInvitedTooPoor = 21,
    kRefusalStakeTooHigh = 22,
    kRefusalPlayedTooOften = 24, ///< The two, on this day.
    kRefusalSameConnection = 25,
    kRefusalNoGamesNow = 26,
    kRefusalBusy = 100,
};

/// Of the terms of a game.
enum ChallengeDenial : int { kDenialDeclined = 0, kDenialNoAnswer = 1, kDenialOtherChallenge = 2 };

/// Of the start of a game on which both have agreed. With the last one comes the highest stake.
enum StartRefusal : int { kOpponentHasLeft = 0, kTooPoorToStart = 1, kTooPoorToStartToo = 2, kStakeTooHigh = 3 };

/// Of the entry to a room.
enum EntryRefusal : int {
    kRoomFaulty = 1,
    kRoomGone = 2,
    kRoomNotWatchable = 3,
    kRoomFull = 4,
    kRoomEnteredAlready = 5,
    kRoomPasswordWrong = 6,
    kRoomUserUnknown = 7,
    kRoomNumberUnknown = 8,
    kRoomTooDear = 9,
    kRoomsTooMany = 10,
    kRoomPrivate = 11,
    kRoomWhilePlaying = 12,
    kRoomRankWrong = 13,
    kRoomExpelled = 15,
    kRoomForPremium = 16,
    kRoomSameDevice = 17,
    kRoomNotReentered = 100, ///< The client's own, for one that it could not get back into.
};

/// Of a new room for a game with an opponent.
enum NewRoomRefusal : int {
    kNewRoomNoneLeft = 0,
    kNewRoomFaulty = 1,
    kNewRoomWhilePlaying = 2,
    kNewRoomOneTooMany = 3, ///< For this player.
    kNewRoomWrongChannel = 4,
    kNewRoomOpponentGone = 5,
    kNewRoomOpponentPlaying = 6,
    kNewRoomNotNow = 7,
};

/// Of a stone: whether the player gets the turn back.
enum StoneRefusal : int { kStoneStays = 0, kTakeStoneBack = 1 };
