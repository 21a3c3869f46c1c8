#include "state/PlayerMgr.h"

#include "state/ClientChannelMgr.h"

LastPlaySettings* PlayerMgr::GetPlaySetLastData() {
    return GetClientChannelMgr()->IsSpeedServer() ? &m_lastSpeedPlay : &m_lastPlay;
}
