#pragma once

#include "Z4String.h"

/// The wait for a player who lost the connection during a game.
struct RoomDisconnectInfo {
    static constexpr int kWaitSeconds = 60;

    void SetDisconnectMode(Utf16View id, Utf16View nickname);
    /// Keeps the nickname, which a closing popup may still show.
    void Clear();
    /// Counts down to -1.
    void OnSecTimer();
    void GetWaitTime(int& minutes, int& seconds) const;
    /// Whether the wait has just run out.
    bool CheckNoticeTime() const { return m_waiting && m_waitSeconds == 0; }

    bool m_waiting = false;
    int m_waitSeconds = -1;
    Z4String m_userId;
    Z4String m_nickName;
};
