#pragma once

#include "cSingleton.h"
#include "mirel2d/base/Ref.h"
#include "platform_common/ElementAt.h"
#include "platform_common/PlaySettingInfo.h"
#include "platform_common/records/LoginRecords.h"
#include "platform_common/records/RoomRecords.h"

#include <string>
#include <string_view>
#include <vector>

/// The game servers' channels as they were last listed, and the one that the player is in.
class ClientChannelMgr : public mirel2d::Ref, public cRefSingleton<ClientChannelMgr> {
public:
    static constexpr int kNoGroup = -1;
    static constexpr int kNoChannel = -1;
    static constexpr int kSpeedGroup = 8;
    static constexpr int kDizozGroup = 9;

    /// Replaces both lists with the whole records of a message's two fields, which ends all pointers into them.
    void SetAllChannelInfo(int groupCount, std::string_view groups, int channelCount, std::string_view channels);
    /// Empties both lists.
    void Clear() { SetAllChannelInfo(0, {}, 0, {}); }
    int GetGroupInfoCnt() const { return static_cast<int>(m_groups.size()); }
    int GetChannelInfoCnt() const { return static_cast<int>(m_channels.size()); }
    /// Null outside the list.
    const GROUPINFO* GetGroupInfo(int index) const { return elementAt(m_groups, index); }
    const CHANNELINFO* GetChannelInfo(int index) const { return elementAt(m_channels, index); }

    int GetCurrentGroup() const { return m_currentGroup; }
    void SetCurrentGroup(int group) { m_currentGroup = group; }
    int GetCurrentChannel() const { return m_currentChannel; }
    void SetCurrentChannel(int channel) { m_currentChannel = channel; }
    bool IsSpeedServer() const { return m_currentGroup == kSpeedGroup; }
    bool IsDizozServer() const { return m_currentGroup == kDizozGroup; }
    /// Every game there is played for a stake.
    bool IsMinPlayMoneyServer() const { return IsSpeedServer() || IsDizozServer(); }
    /// Whose clocks apply in the current channel.
    PlaySettingInfo::ServerType GetServerType() const;
    /// In a channel, with the connection standing.
    bool CheckInChannel() const;

    /// The game server of the current channel.
    const std::string& get_cur_server_domain() const { return m_domain; }
    void set_cur_server_domain(Utf16View domain);
    int currentPort = 0;

    Ms_DestServerInfo destServer{};     ///< the master server's answer
    CONNECT_MOVECHANINFO moveChannel{}; ///< to be shown at the new channel's server

private:
    std::string m_domain;
    int m_currentGroup = kNoGroup;
    int m_currentChannel = kNoChannel;
    std::vector<GROUPINFO> m_groups;
    std::vector<CHANNELINFO> m_channels;
};

inline ClientChannelMgr* GetClientChannelMgr() {
    return ClientChannelMgr::sharedClass();
}
