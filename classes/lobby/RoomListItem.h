#pragma once

#include "platform_common/records/RoomRecords.h"
#include "ui/layer/CCZ4UILayerEx.h"

#include <string>

/// A game in the lobby's list. Its tag is the room's number.
class RoomListItem : public CCZ4UILayerEx {
public:
    static RoomListItem* simpleUI(const char* file, const char* multiScene, const ROOM_MOD_INFO& room);
    /// The scene that stands for the room's kind or grade; empty for none.
    static std::string markOf(const ROOM_MOD_INFO& room);

    /// Costs nothing for a room that has not changed.
    void InitUI(const ROOM_MOD_INFO& room);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

    /// The layer with the title and the players.
    virtual CCZ4UILayerEx* getBG1() const { return m_bg1; }
    virtual void setBG1(CCZ4UILayerEx* layer) { m_bg1 = layer; }

private:
    void showPlayer(int seat);
    void showMark();
    void watch();

    CCZ4UILayerEx* m_bg1 = nullptr;
    ROOM_MOD_INFO m_room{};
};
