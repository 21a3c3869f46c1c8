#pragma once

#include "platform_common/records/RoomRecords.h"
#include "ranking/notices/BannerPopup.h"
#include "ui/Instances.h"

/// The banner that announces a new live match and leads into its room.
class CBettingAlarm : public BannerPopup, public Counted<CBettingAlarm> {
public:
    static CBettingAlarm* createPopup(const ROOM_MOD_INFO& room);
    void onCommand(mirel2d::Ref* sender, const char* command) override;
    void SetRoomInfo(const ROOM_MOD_INFO& room) { m_room = room; }

private:
    void InitUI(const ROOM_MOD_INFO& room);

    ROOM_MOD_INFO m_room{}; ///< a copy: the list's record may be another room's by the time of the tap
};
