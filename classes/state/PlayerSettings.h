#pragma once

/// What the player chose in the settings, with the defaults. It lasts in the engine's user-defaults store.
struct PlayerSettings {
    bool invite = true;     ///< accepts invitations to games on 19 lines
    bool invite9 = true;    ///< and on 9 lines
    float autointerval = 1; ///< seconds between the moves of an automatic replay
    bool sound_effect = true;
    bool sound_move = true;
    int movetype = 0;             ///< which stone sound, counted from kSoundStone
    int boardtype = 0;            ///< the id of the chosen board; PlayerMgr::boardInUse may be another
    bool drag = true;             ///< written but never read back, so it stays on
    bool pressmode = true;        ///< a long press magnifies the board
    bool bCommunityTalkOn = true; ///< accepts one-to-one chats
    bool speechbubble = true;     ///< counts the unread lines of a room's chat

    /// A value that is missing or makes no sense gives its default.
    void load();
    void save() const;

    bool operator==(const PlayerSettings&) const = default;
};
