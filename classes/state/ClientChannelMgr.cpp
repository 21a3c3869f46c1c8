/*
 * Fills the channel lists from the raw fields of a message and answers questions about the current
 * channel from the chosen group, the chosen channel and the state of the connection.
 */
#include "state/ClientChannelMgr.h"

#include "UTF16StringEx.h"
#include "net/NetworkManager.h"
#include "platform_common/RecordReader.h"

void ClientChannelMgr::SetAllChannelInfo(int groupCount, std::string_view groups, int channelCount,
                                         std::string_view channels) {
    m_groups = readRecords<GROUPINFO>(groups, groupCount);
    m_channels = readRecords<CHANNELINFO>(channels, channelCount);
}

PlaySettingInfo::ServerType ClientChannelMgr::GetServerType() const {
    using namespace PlaySettingInfo;
    return IsSpeedServer() ? kSpeedServer : IsDizozServer() ? kDizozServer : kGeneralServer;
}

bool ClientChannelMgr::CheckInChannel() const {
    // The order matters: the network manager is asked for its socket only after CheckNetworkValid
    // has passed.
    return m_currentGroup != kNoGroup && m_currentChannel != kNoChannel && NetworkManager::CheckNetworkValid() &&
           GetNetworkMgr()->CheckGameServerSocket();
}

void ClientChannelMgr::set_cur_server_domain(Utf16View domain) {
    m_domain = UTF16StringEx(domain).GetUTF8String();
}
