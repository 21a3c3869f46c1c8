/*
 * Keeps the countdown for an absent player: set to its full length, lowered by the timer, cleared
 * on return.
 */
#include "room/online/RoomDisconnectInfo.h"

#include "UTF16StringEx.h"
#include "platform_common/Waits.h"

#include <algorithm>

void RoomDisconnectInfo::SetDisconnectMode(Utf16View id, Utf16View nickname) {
    m_waiting = true;
    m_waitSeconds = kMostAbsenceSeconds;
    m_userId = UTF16StringEx(id).GetUTF8String();
    m_nickName = UTF16StringEx(nickname).GetUTF8String();
}

void RoomDisconnectInfo::Clear() {
    m_waiting = false;
    m_waitSeconds = -1;
    m_userId.clear();
}

void RoomDisconnectInfo::OnSecTimer(int seconds) {
    if (m_waiting)
        m_waitSeconds = std::max(m_waitSeconds - seconds, -1);
}

// At -1 this gives 0 minutes and -1 seconds, so whoever shows it must clamp; 125 gives 2 and 5.
void RoomDisconnectInfo::GetWaitTime(int& minutes, int& seconds) const {
    minutes = m_waitSeconds / 60;
    seconds = m_waitSeconds % 60;
}
