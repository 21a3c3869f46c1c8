#pragma once

#include "platform_common/records/RoomRecords.h"
#include "ui/layer/CCZ4UILayerEx.h"

/// A row of the channel popup.
class ChannelItem : public CCZ4UILayerEx {
public:
    /// Whether players can choose the channels of its group.
    static bool isOffered(const CHANNELINFO& channel);
    static ChannelItem* simpleUI(const char* file, const char* multiScene, const CHANNELINFO& channel);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void ClearUI(const CHANNELINFO& channel);
    bool isCurrentChannel() const;
    void enter() const;

    /// A copy: the list of channels may be replaced while the row is shown.
    CHANNELINFO m_channelInfo{};
};
