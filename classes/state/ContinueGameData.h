#pragma once

#include "FixedText.h"

/// The room to go to once its channel is reached: that of an abandoned game, or of a game to watch.
struct ContinueGameData {
    bool isSet = false;
    int roomNum = -1;
    int number = 0; ///< from the server's message, like `text`
    int groupId = -1;
    int channelId = -1;
    FixedUtf16<10> password{};
    FixedUtf16<16> text{};

    void Clear() { *this = {}; }

    void SetData(bool set, int group, int channel, int room, Utf16View roomPassword, Utf16View serverText,
                 int serverNumber) {
        *this = {set, room, serverNumber, group, channel};
        password.set(roomPassword);
        text.set(serverText);
    }

    void SetData(int channel, int group, int room) { *this = {true, room, 0, group, channel}; }
};
