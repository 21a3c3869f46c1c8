#pragma once

#include "platform_common/records/RoomRecords.h"
#include "ui/layer/CCZ4UILayerEx.h"

#include <string>

/// A game in the lobby's list. Its tag is the room's number.
///
/// A channel has hundreds of rooms that change many times a second, and the screen shows seven. So a row only notes
/// its room when it is filled, and does the work when it is next drawn.
class RoomListItem : public CCZ4UILayerEx {
public:
    static RoomListItem* simpleUI(const char* file, const char* multiScene, const ROOM_MOD_INFO& room);
    /// The scene that stands for the room's kind or grade; empty for none.
    static std::string markOf(const ROOM_MOD_INFO& room);

    void InitUI(const ROOM_MOD_INFO& room);
    void onCommand(mirel2d::Ref* sender, const char* command) override;
    void visit(mirel2d::Renderer* renderer, const mirel2d::Mat4& parentTransform, std::uint32_t flags) override;

    /// The layer with the title and the players; null until the row is first drawn.
    virtual CCZ4UILayerEx* getBG1() const { return m_bg1; }
    virtual void setBG1(CCZ4UILayerEx* layer) { m_bg1 = layer; }

private:
    void showRoom();
    void showPlayer(int seat);
    void showMark();
    void watch();

    CCZ4UILayerEx* m_bg1 = nullptr;
    ROOM_MOD_INFO m_room{};
    bool m_isShown = false; ///< Whether the controls show `m_room`.
};
