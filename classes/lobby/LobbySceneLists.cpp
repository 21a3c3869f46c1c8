// The channel's rooms and users: asking for them, keeping them current, and the list of rooms on the screen.

#include "dispatch/Messages.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "flow/QuarvelinMgr.h"
#include "lobby/LobbyScene.h"
#include "lobby/RoomListItem.h"
#include "mirel2d/base/Log.h"
#include "platform_common/Paging.h"
#include "platform_common/RecordReader.h"
#include "state/PlayerMgr.h"
#include "state/TableText.h"
#include "ui/Controls.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <climits>
#include <unordered_map>

using namespace mirel2d;

namespace {

constexpr int kFirstRoomPage = 300;
constexpr int kFirstUserPage = 400;
constexpr float kListWaitSeconds = 5;
/// Building all rows of a full channel at once would cost a frame.
constexpr int kNewRowsPerFrame = 40;

using Rooms = std::span<const ROOM_MOD_INFO* const>;
/// A room's place in the list, by its number.
using Places = std::unordered_map<int, int>;

/// The row that is not to move on the screen: the one under the finger, or else the first in sight. Null for a list
/// that rests at its start, where new rooms are to be seen.
Node* steadyRow(CCZ4ScrollLayer& list, const Places& places) {
    const bool touched = list.getIsDragging() || list.getIsMoveCheck();
    if (!touched && list.getScrollPos() <= 0)
        return nullptr;
    const float fingerY = list.getPrevPoint().y - list.getContainer()->getPositionY();
    for (Node* row : list.getContainer()->getChildren()) {
        if (row->isVisible() && places.contains(row->getTag()) && (!touched || row->getPositionY() <= fingerY))
            return row;
    }
    return nullptr;
}

/// A row stays with its room, so that a press which began on it ends there. Those of rooms that have gone take the
/// new ones; what is left of them comes last.
void fillRows(CCZ4ScrollLayer& list, Rooms rooms, const Places& places) {
    std::vector<RoomListItem*> rows(rooms.size()), spare;
    for (Node* item : list.getContainer()->getChildren()) {
        auto* row = static_cast<RoomListItem*>(item);
        const auto place = places.find(row->getTag());
        (place == places.end() ? spare.emplace_back() : rows[place->second]) = row;
    }
    int built = 0;
    for (size_t i = 0; i < rooms.size(); ++i) {
        if (!rows[i] && !spare.empty()) {
            rows[i] = spare.back();
            spare.pop_back();
        }
        if (rows[i])
            rows[i]->InitUI(*rooms[i]);
        else if (built++ < kNewRowsPerFrame)
            list.addItem(RoomListItem::simpleUI(LobbyScene::kArtFile, "room_scroll_item", *rooms[i]));
    }

    const auto placeOf = [&](const Node* row) {
        const auto place = places.find(row->getTag());
        return place == places.end() ? INT_MAX : place->second;
    };
    list.SortItem([&](Node* a, Node* b) { return placeOf(a) < placeOf(b); });
    for (size_t left = spare.size(); left > 0; --left)
        list.removeItemByIndex(list.getItemCount() - 1);
}

} // namespace

void LobbyScene::listenForLists() {
    m_listening.message(MsgId::RES_SV_ALLUSERINFO, &LobbyScene::PP_SV_ALLUSERINFO);
    m_listening.message(MsgId::RES_SV_ALLUSERINFO_END, &LobbyScene::PP_SV_END_ALLUSERINFO);
    m_listening.message(MsgId::MSG_SV_MODIFYUSER, &LobbyScene::PP_SV_MODIFYUSER);
    m_listening.message(MsgId::RES_SV_ALLROOMINFO_START, &LobbyScene::PP_SV_START_ALLROOMINFO);
    m_listening.message(MsgId::RES_SV_ALLROOMINFO, &LobbyScene::PP_SV_ALLROOMINFO);
    m_listening.message(MsgId::RES_SV_ALLROOMINFO_END, &LobbyScene::PP_SV_END_ALLROOMINFO);
    m_listening.message(MsgId::MSG_SV_MODIFYROOM, &LobbyScene::PP_SV_MODIFYROOM);
}

void LobbyScene::EnterLobbyLogic() {
    GetPlayerMgr()->online = true;
    if (!std::exchange(GetPlayerMgr()->continueCheckPending, false))
        return;
    mirel2d::debugLog("LobbyScene::ProcessFirstChannelIn");
    GetRoomDataMgr()->DeleteAllRoomInfo();
    GetPacketProcessMan()->SP_SV_ASK_ALLROOMINFO(0, kFirstRoomPage);
    GetRoomDataMgr()->DeleteAllUserInfo();
    GetPacketProcessMan()->SP_SV_ASK_ALLUSERINFO(0, kFirstUserPage);
    m_userListComplete = m_roomListComplete = false;
    showRooms({});
    RefreshUIServer();
    KWMgr()->getPushAllow();

    // Pages of this channel's lists must not arrive in the next one.
    GameSystemMgr::EnableZ4MenuItem(getBG(), "<btn>server", false);
    schedule(&LobbyScene::EnableServerBtnFunc, kListWaitSeconds);
}

void LobbyScene::EnableServerBtnFunc(float) {
    GameSystemMgr::EnableZ4MenuItem(getBG(), "<btn>server", true);
    unschedule(&LobbyScene::EnableServerBtnFunc);
}

void LobbyScene::noteListComplete(bool& list) {
    list = true;
    if (m_userListComplete && m_roomListComplete)
        EnableServerBtnFunc();
}

bool LobbyScene::PP_SV_ALLUSERINFO(char* frame, int length) {
    const auto page = receive<ProtoMSG::RES_SV_ALLUSERINFO>(frame, length, Body::Complete);
    if (!page)
        return false;
    const auto users = readRecords<SMALLUSERINFO>(page->arraysui(), page->totnum());
    for (const SMALLUSERINFO& user : users)
        GetRoomDataMgr()->SetUserInfo(user);
    if (const auto next = nextPage(users, page->endflag()))
        GetPacketProcessMan()->SP_SV_ASK_ALLUSERINFO(next->start, next->count);
    else
        noteListComplete(m_userListComplete);
    return true;
}

bool LobbyScene::PP_SV_END_ALLUSERINFO(char*, int) {
    noteListComplete(m_userListComplete);
    return true;
}

bool LobbyScene::PP_SV_MODIFYUSER(char* frame, int length) {
    const auto changes = receive<ProtoMSG::MSG_SV_MODIFYUSER>(frame, length, Body::WellFormed);
    if (!changes)
        return false;
    for (const USERMODINFO& change : readModifications<USERMODINFO>(changes->umi_data(), changes->total_size())) {
        if (change.action == eListModAction::Delete)
            GetRoomDataMgr()->DeleteUserInfo(change.info.userNum);
        else
            GetRoomDataMgr()->SetUserInfo(change);
    }
    return true;
}

bool LobbyScene::PP_SV_START_ALLROOMINFO(char*, int) {
    GetRoomDataMgr()->DeleteAllRoomInfo();
    return true;
}

bool LobbyScene::PP_SV_ALLROOMINFO(char* frame, int length) {
    const auto page = receive<ProtoMSG::RES_SV_ALLROOMINFO>(frame, length, Body::WellFormed);
    if (!page)
        return false;
    const auto rooms = readRecords<ROOM_MOD_INFO>(page->array_ri(), page->total_num());
    for (const ROOM_MOD_INFO& room : rooms)
        GetRoomDataMgr()->SetRoomInfo(room);
    if (const auto next = nextPage(rooms, page->end_flag())) {
        GetPacketProcessMan()->SP_SV_ASK_ALLROOMINFO(next->start, next->count);
    } else {
        noteListComplete(m_roomListComplete);
        GetRoomDataMgr()->RefreshRoomUI();
    }
    return true;
}

bool LobbyScene::PP_SV_END_ALLROOMINFO(char*, int) {
    noteListComplete(m_roomListComplete);
    showEmptyListText();
    return true;
}

bool LobbyScene::PP_SV_MODIFYROOM(char* frame, int length) {
    const auto changes = receive<ProtoMSG::MSG_SV_MODIFYROOM>(frame, length, Body::WellFormed);
    if (!changes)
        return false;
    for (const ROOMMODINFO& change : readModifications<ROOMMODINFO>(changes->rmi_data(), changes->total_size())) {
        if (change.action == eListModAction::Delete)
            GetRoomDataMgr()->DeleteRoomInfo(change.info.roomNum);
        else if (change.action == eListModAction::Add || change.action == eListModAction::Modify)
            GetRoomDataMgr()->SetRoomInfo(change);
    }
    GetRoomDataMgr()->RefreshRoomUI();
    return true;
}

// The list on the screen

void LobbyScene::ChangeRoomListTab(int tab) {
    m_roomListTab = tab;
    if (auto* list = getBG()->getControlAs<CCZ4ScrollLayer>("<scroll>list"))
        list->setScrollPos(0);
    GetRoomDataMgr()->RefreshRoomUI();
    RefreshRoomList();
}

void LobbyScene::RefreshRoomList() {
    const bool known = m_roomListTab >= 0 && m_roomListTab < kTabCount;
    setSpriteScene(getBG(), "<scene>tab_bg", known ? formatText("tab%d", m_roomListTab + 1) : "tab_back");
    for (int tab = 0; tab < kTabCount; ++tab) {
        GameSystemMgr::ShowZ4Font(getBG(), formatText("<_text>tab%d_on", tab + 1), tab == m_roomListTab);
        GameSystemMgr::ShowZ4Font(getBG(), formatText("<_text>tab%d_off", tab + 1), tab != m_roomListTab);
    }
}

void LobbyScene::showRooms(Rooms rooms) {
    auto* list = getBG()->getControlAs<CCZ4ScrollLayer>("<scroll>list");
    if (!list)
        return;
    Places places;
    for (const ROOM_MOD_INFO* room : rooms)
        places.emplace(int{room->roomNum}, static_cast<int>(places.size()));

    Node* content = list->getContainer();
    const Node* steady = steadyRow(*list, places);
    const float steadyY = steady ? content->getPositionY() + steady->getPositionY() : 0;
    list->lockUpdateItem();
    if (rooms.empty())
        list->removeAllItems();
    else
        fillRows(*list, rooms, places);
    if (steady)
        content->setPositionY(steadyY - steady->getPositionY());
    list->unlockUpdateItem();

    if (list->getItemCount() < std::ssize(rooms))
        schedule(&LobbyScene::showMoreRooms);
    else
        unschedule(&LobbyScene::showMoreRooms);
    list->setTouchEnabled(!rooms.empty());
    GameSystemMgr::ShowZ4Sprite(getBG(), "<scene>no", rooms.empty());
    showEmptyListText();
}

void LobbyScene::showMoreRooms(float) {
    GetRoomDataMgr()->RefreshRoomUI();
}

void LobbyScene::showEmptyListText() {
    getBG()->setControlText("<_text>no", tableText(m_roomListComplete ? "lobby_no_rooms" : "lobby_loading"));
    GameSystemMgr::ShowZ4Font(getBG(), "<_text>no_hint", m_roomListComplete);
}
