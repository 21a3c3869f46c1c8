#pragma once

#include "platform_common/MatchBoard.h"
#include "state/PlayerMgr.h"

/// The player's setting that lets invitations to games on that board through.
inline bool& acceptsInvitations(MatchBoard board) {
    PlayerSettings& settings = GetPlayerMgr()->settings;
    return board == kMatchNine ? settings.invite9 : settings.invite;
}

/// Whoever looks for a game must be open to one: switches the setting on for good, and tells the server.
inline void allowInvitations(MatchBoard board) {
    if (acceptsInvitations(board))
        return;
    acceptsInvitations(board) = true;
    GetPlayerMgr()->SaveSetting();
    GetPlayerMgr()->SendClientConfig();
}
