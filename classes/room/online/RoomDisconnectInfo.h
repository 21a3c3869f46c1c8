#pragma once

#include "Z4String.h"

/// The wait for a player who has lost the connection. No message says how long it may last: the server may end it
/// earlier.
struct RoomDisconnectInfo {
    void SetDisconnectMode(Utf16View id, Utf16View nickname);
    /// The player is back.
    void Clear();
    /// Counts down to -1.
    void OnSecTimer(int seconds);
    void GetWaitTime(int& minutes, int& seconds) const;
    /// Whether the wait has just run out.
    bool CheckNoticeTime() const { return m_waiting && m_waitSeconds == 0; }

    bool m_waiting = false;
    int m_waitSeconds = -1;
    Z4String m_userId;
    Z4String m_nickName;
};
