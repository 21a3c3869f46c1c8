#pragma once

#include "cSingleton.h"
#include "mirel2d/base/Ref.h"

/// The game server's channels.
/// Not built yet: it knows only the group of the current channel.
class ClientChannelMgr : public mirel2d::Ref, public cRefSingleton<ClientChannelMgr> {
public:
    static constexpr int kNoGroup = -1;
    static constexpr int kSpeedGroup = 8;

    void SetCurrentGroup(int group) { m_currentGroup = group; }
    bool IsSpeedServer() const { return m_currentGroup == kSpeedGroup; }

private:
    int m_currentGroup = kNoGroup;
};

inline ClientChannelMgr* GetClientChannelMgr() {
    return ClientChannelMgr::sharedClass();
}
