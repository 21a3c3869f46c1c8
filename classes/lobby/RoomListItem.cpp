/*
 * Fills one row of the lobby's game list from a room record and enters that room when its button
 * is pressed. InitUI can be called again with newer data: it compares the record with the one it
 * holds and redraws only on a difference. The mark sits on the row itself, while title and players
 * sit on an inner layer that is exchanged when the row gains or loses its title.
 */
#include "lobby/RoomListItem.h"

#include "facade/GameSystemMgr.h"
#include "lobby/LobbyScene.h"
#include "platform_common/MatchKind.h"
#include "rules/Rank.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"
#include "ui/NationFlag.h"
#include "ui/ShownName.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <cstring>

using namespace mirel2d;

namespace {

// Level 0 and professional levels have no mark. Dan levels above the ninth share the mark of the
// ninth.
std::string gradeMark(int level) {
    if (level == 0 || level >= kProfessionalBase)
        return {};
    return level < kFirstDanRank ? formatText("icon6_%d", kyuOfRank(level))
                                 : formatText("icon5_%d", danOfRank(std::min(level, kNineDanRank)));
}

std::string bettingMark(const ROOM_MOD_INFO& room) {
    if (room.isFeatured)
        return "icon4";
    switch (room.matchKind) {
    case kNormalMatch:
    case kBigMatch:
    case kNineRankMatch:
        return "icon3";
    case kLeaguerMatch:
        return "icon2";
    case kUnnamedMatch:
        return gradeMark(room.playerRank[0]);
    }
    return {};
}

} // namespace

// Without a live match or betting, only match kind 0 gets a mark, from the first player's grade.
// Otherwise a finished room takes the "_d" form, so an ended live match gives "live_d". Betting
// state 2 counts as finished too, unless is8DanBetting is set.
std::string RoomListItem::markOf(const ROOM_MOD_INFO& room) {
    if (!room.isLiveMatch && !room.bettingRoom)
        return room.matchKind == 0 ? gradeMark(room.playerRank[0]) : std::string();
    const std::string mark = room.isLiveMatch ? "live" : bettingMark(room);
    const bool isOver = room.state == RoomState::Ended || (room.bettingRoom == 2 && !room.is8DanBetting);
    return isOver && !mark.empty() ? mark + "_d" : mark;
}

RoomListItem* RoomListItem::simpleUI(const char* file, const char* multiScene, const ROOM_MOD_INFO& room) {
    return makeRow<RoomListItem>({file, multiScene}, &RoomListItem::InitUI, room);
}

void RoomListItem::InitUI(const ROOM_MOD_INFO& room) {
    // The records are compared byte by byte, so ROOM_MOD_INFO has to stay plain data. The check
    // for the layer lets the first call through even if the record is all zeros.
    if (m_bg1 && std::memcmp(&m_room, &room, sizeof room) == 0)
        return;
    m_room = room;
    setTag(room.roomNum);
    if (Node* button = getControl("<btn>watching"))
        button->setTag(room.roomNum);
    showMark();
    Z4String title;
    GameSystemMgr::MakeRoomName(title, &m_room);
    // The room's own title is used only when MakeRoomName yields none.
    if (title.empty())
        title = asWritten(m_room.title.utf8());

    const char* layout = title.empty() ? "room_scroll_item_untitle" : "room_scroll_item_title";
    if (!m_bg1 || m_bg1->getMultiSceneName() != layout) {
        if (m_bg1)
            m_bg1->removeFromParent();
        setBG1(CCZ4UILayerEx::simpleUI(LobbyScene::kArtFile, layout));
        // The layer is null here, so the next call tries again even with an unchanged record.
        if (!m_bg1)
            return;
        addChild(m_bg1, 1);
    }
    if (!title.empty())
        setFittedText(m_bg1, "<text>game_title1", title, "...");
    showPlayer(0);
    showPlayer(1);
}

// Seats count from 0, the controls and flags from 1.
void RoomListItem::showPlayer(int seat) {
    const std::string number = std::to_string(seat + 1);
    setFittedText(m_bg1, "<text>player" + number, shownName(m_room.playerNickname[seat]), "..");
    const int level = m_room.playerRank[seat];
    GameSystemMgr::SetFontString(m_bg1, "<text>grade" + number, level ? GameSystemMgr::RankText(level) : "");
    showNationFlag(m_bg1, seat + 1, m_room.nation[seat]);
}

void RoomListItem::showMark() {
    const std::string mark = markOf(m_room);
    if (CCZ4Sprite* sprite = GameSystemMgr::ShowZ4Sprite(this, "<scene>live", !mark.empty());
        sprite && !mark.empty())
        sprite->setSceneWithName(mark.c_str(), false);
}

void RoomListItem::onCommand(Ref*, const char* command) {
    pressButton(this, command, {{"<btn>watching", [&] { watch(); }}});
}

void RoomListItem::watch() {
    // The row may be older than the room list, so the room must still be listed before it is
    // entered.
    if (GetRoomDataMgr()->GetRoomInfoByRoomNum(m_room.roomNum))
        GameSystem()->RoomIn(m_room.roomNum);
}
