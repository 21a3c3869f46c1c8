#pragma once

#include "Z4String.h"

/// A player's absences from a game, which together may last a minute.
struct RoomDisconnectInfo {
    static constexpr int kWaitSeconds = 60;

    void SetDisconnectMode(Utf16View id, Utf16View nickname);
    /// The player is back.
    void Clear();
    /// Counts down to -1.
    void OnSecTimer(int seconds);
    void GetWaitTime(int& minutes, int& seconds) const;
    /// Whether the wait has just run out.
    bool CheckNoticeTime() const { return m_waiting && m_waitSeconds == 0; }

    bool m_waiting = false;
    int m_waitSeconds = kWaitSeconds;
    Z4String m_userId;
    Z4String m_nickName;
};
