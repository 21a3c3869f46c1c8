#pragma once

#include "platform_common/records/RoomRecords.h"
#include "ranking/notices/BannerPopup.h"
#include "ui/Instances.h"

/// The banner that announces a new live match and leads into its room.
class CBettingAlarm : public BannerPopup, public Counted<CBettingAlarm> {
public:
    static CBettingAlarm* createPopup(const ROOM_MOD_INFO& room);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void InitUI(const ROOM_MOD_INFO& room);
    void Watch();

    int m_roomNum = 0;
};
