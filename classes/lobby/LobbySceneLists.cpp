// The channel's rooms and users: asking for them, keeping them current, and the list of rooms on the screen.

#include "CommProtoMSG.pb.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "flow/QuarvelinMgr.h"
#include "lobby/LobbyScene.h"
#include "lobby/RoomListItem.h"
#include "mirel2d/base/Log.h"
#include "platform_common/Paging.h"
#include "platform_common/RecordReader.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"
#include "ui/Controls.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <utility>

using namespace mirel2d;

namespace {

// Entering a channel empties the stored rooms and users and asks for the first page of each; every
// page handler stores its records and asks for the next page until none is left. noteListComplete
// then brings back the server button and wakes an automatic challenge that was waiting for users.
// Later changes arrive as small batches of additions, edits and deletions. The screen follows at
// one remove: refreshRooms only raises a flag, and visit rebuilds the rows from the stored rooms
// before drawing.
constexpr int kFirstRoomPage = 300;
constexpr int kFirstUserPage = 400;
constexpr float kListWaitSeconds = 5;

using Rooms = std::span<const ROOM_MOD_INFO* const>;

} // namespace

void LobbyScene::listenForLists() {
    m_listening.message(&LobbyScene::PP_SV_ALLUSERINFO);
    m_listening.message(&LobbyScene::PP_SV_END_ALLUSERINFO);
    m_listening.message(&LobbyScene::PP_SV_MODIFYUSER);
    m_listening.message(&LobbyScene::PP_SV_START_ALLROOMINFO);
    m_listening.message(&LobbyScene::PP_SV_ALLROOMINFO);
    m_listening.message(&LobbyScene::PP_SV_END_ALLROOMINFO);
    m_listening.message(&LobbyScene::PP_SV_MODIFYROOM);
}

void LobbyScene::EnterLobbyLogic() {
    GetPlayerMgr()->offersReconnect = true;
    // Reading the flag also clears it, so coming back to the lobby in the same channel keeps the
    // lists and does not load them again.
    if (!std::exchange(GetPlayerMgr()->channelJustEntered, false))
        return;
    mirel2d::debugLog("LobbyScene::ProcessFirstChannelIn");
    GetRoomDataMgr()->DeleteAllRoomInfo();
    GetPacketProcessMan()->SP_SV_ASK_ALLROOMINFO(0, kFirstRoomPage);
    GetRoomDataMgr()->DeleteAllUserInfo();
    GetPacketProcessMan()->SP_SV_ASK_ALLUSERINFO(0, kFirstUserPage);
    // Both flags must be down before showRooms, which picks its text by m_roomListComplete and
    // would otherwise report an empty channel while the rooms are still loading.
    m_userListComplete = m_roomListComplete = false;
    showRooms({});
    RefreshUIServer();
    KWMgr()->getPushAllow();

    // Pages of this channel's lists must not arrive in the next one.
    GameSystemMgr::EnableZ4MenuItem(getBG(), "<btn>server", false);
    // This is the fallback for lists that never complete: the button returns after five seconds at
    // the latest.
    schedule(&LobbyScene::EnableServerBtnFunc, kListWaitSeconds);
}

// Called by the timer or by noteListComplete, whichever is first. Unscheduling makes the repeating
// timer fire once at most, and cancels it when the lists are complete after, say, two seconds.
void LobbyScene::EnableServerBtnFunc(float) {
    GameSystemMgr::EnableZ4MenuItem(getBG(), "<btn>server", true);
    unschedule(&LobbyScene::EnableServerBtnFunc);
}

// The parameter refers to one of the two member flags, so setting it here already counts in the
// checks below.
void LobbyScene::noteListComplete(bool& list) {
    list = true;
    if (m_userListComplete && m_autoChallenge.AwaitsUsers()) {
        // A copy is taken because Init overwrites the very object that its rule and board would be
        // read from.
        const AutoChallengeState search = m_autoChallenge;
        m_autoChallenge.Init(search.GetRule(), GetRoomDataMgr()->usersByNick(), search.GetBoard());
        NextAutoChallenge();
    }
    // One finished list is not enough, as pages of the other may still be on their way.
    if (m_userListComplete && m_roomListComplete)
        EnableServerBtnFunc();
}

void LobbyScene::PP_SV_ALLUSERINFO(const ProtoMSG::RES_SV_ALLUSERINFO& page) {
    if (!page.IsInitialized()) // all three fields, or none
        return;
    const auto users = readRecords<SMALLUSERINFO>(page.arraysui(), page.totnum());
    for (const SMALLUSERINFO& user : users)
        GetRoomDataMgr()->SetUserInfo(user);
    // The last page completes the list, and so does the separate end message; either one is
    // enough.
    if (const auto next = nextPage(users, page.endflag()))
        GetPacketProcessMan()->SP_SV_ASK_ALLUSERINFO(next->start, next->count);
    else
        noteListComplete(m_userListComplete);
}

void LobbyScene::PP_SV_END_ALLUSERINFO(const ProtoMSG::RES_SV_ALLUSERINFO_END&) {
    noteListComplete(m_userListComplete);
}

void LobbyScene::PP_SV_MODIFYUSER(const ProtoMSG::MSG_SV_MODIFYUSER& changes) {
    // Deletion needs only the user number. Any other action goes to SetUserInfo, which covers new
    // and changed users alike.
    for (const USERMODINFO& change : readModifications<USERMODINFO>(changes.umi_data(), changes.total_size())) {
        if (change.action == eListModAction::Delete)
            GetRoomDataMgr()->DeleteUserInfo(change.info.userNum);
        else
            GetRoomDataMgr()->SetUserInfo(change);
    }
}

// The server is about to send the whole list, so rooms that have closed since the last one must
// not linger.
void LobbyScene::PP_SV_START_ALLROOMINFO(const ProtoMSG::RES_SV_ALLROOMINFO_START&) {
    GetRoomDataMgr()->DeleteAllRoomInfo();
}

void LobbyScene::PP_SV_ALLROOMINFO(const ProtoMSG::RES_SV_ALLROOMINFO& page) {
    const auto rooms = readRecords<ROOM_MOD_INFO>(page.array_ri(), page.total_num());
    for (const ROOM_MOD_INFO& room : rooms)
        GetRoomDataMgr()->SetRoomInfo(room);
    if (const auto next = nextPage(rooms, page.end_flag())) {
        GetPacketProcessMan()->SP_SV_ASK_ALLROOMINFO(next->start, next->count);
    } else {
        // The list is marked complete before the refresh, so a channel without rooms says so
        // instead of still showing the loading text.
        noteListComplete(m_roomListComplete);
        GetRoomDataMgr()->RefreshRoomUI();
    }
}

void LobbyScene::PP_SV_END_ALLROOMINFO(const ProtoMSG::RES_SV_ALLROOMINFO_END&) {
    noteListComplete(m_roomListComplete);
    // Only the text changes here, from loading to no rooms, as this message brings no rooms with
    // it.
    showEmptyListText();
}

void LobbyScene::PP_SV_MODIFYROOM(const ProtoMSG::MSG_SV_MODIFYROOM& changes) {
    // Unlike the user changes, an action that is none of the three known ones is ignored here.
    for (const ROOMMODINFO& change : readModifications<ROOMMODINFO>(changes.rmi_data(), changes.total_size())) {
        if (change.action == eListModAction::Delete)
            GetRoomDataMgr()->DeleteRoomInfo(change.info.roomNum);
        else if (change.action == eListModAction::Add || change.action == eListModAction::Modify)
            GetRoomDataMgr()->SetRoomInfo(change);
    }
    // One refresh follows the whole batch, not each change.
    GetRoomDataMgr()->RefreshRoomUI();
}

// The list on the screen

void LobbyScene::ChangeRoomListTab(int tab) {
    m_roomListTab = tab;
    // A refresh keeps the scroll position, which would make no sense among the rooms of another
    // tab, so the list goes back to the top first.
    if (auto* list = getBG()->getControlAs<CCZ4ScrollLayer>("<scroll>list"))
        list->setScrollPos(0);
    GetRoomDataMgr()->RefreshRoomUI();
    RefreshRoomList();
}

void LobbyScene::RefreshRoomList() {
    // Tabs count from 0 and the art from 1: tab 2 shows "tab3" and lights its label alone. A
    // number outside 0 to 3 shows "tab_back" with every label off.
    const bool known = m_roomListTab >= 0 && m_roomListTab < kTabCount;
    setSpriteScene(getBG(), "<scene>tab_bg", known ? formatText("tab%d", m_roomListTab + 1) : "tab_back");
    for (int tab = 0; tab < kTabCount; ++tab) {
        GameSystemMgr::ShowZ4Font(getBG(), formatText("<_text>tab%d_on", tab + 1), tab == m_roomListTab);
        GameSystemMgr::ShowZ4Font(getBG(), formatText("<_text>tab%d_off", tab + 1), tab != m_roomListTab);
    }
}

void LobbyScene::refreshRooms(Ref*) {
    GetRoomDataMgr()->setRefreshUICheck(true);
    m_roomsChanged = true;
}

void LobbyScene::visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t flags) {
    // The flag is cleared before the rebuild, so a change reported meanwhile is kept for the next
    // drawing. Rebuilding before the base class draws puts the new rows into this same frame.
    if (std::exchange(m_roomsChanged, false))
        showRooms(GetRoomDataMgr()->roomsOfTab(m_roomListTab));
    cSceneBase::visit(renderer, parentTransform, flags);
}

void LobbyScene::showRooms(Rooms rooms) {
    auto* list = getBG()->getControlAs<CCZ4ScrollLayer>("<scroll>list");
    if (!list)
        return;
    CCZ4ScrollLayer::Rows rows;
    // Rows are identified by room number and not by pointer, since a stored room can be deleted
    // while its row remains.
    for (const ROOM_MOD_INFO* room : rooms)
        rows.keys.push_back(int{room->roomNum});
    // A room may go before its row comes into sight.
    const auto roomAt = [numbers = rows.keys](int index) {
        return GetRoomDataMgr()->GetRoomInfoByRoomNum(static_cast<int>(numbers[index]));
    };
    // A row is made from the room's data at that moment, and a room that has gone gives no row.
    rows.make = [roomAt](int index) {
        const ROOM_MOD_INFO* room = roomAt(index);
        return room ? RoomListItem::simpleUI(kArtFile, "room_scroll_item", *room) : nullptr;
    };
    rows.refresh = [roomAt](Node* row, int index) { static_cast<RoomListItem*>(row)->InitUI(*roomAt(index)); };
    // The lambdas hold their own copy of the numbers, so moving the keys away here does not affect
    // them.
    list->setRows(std::move(rows));

    list->setTouchEnabled(!rooms.empty());
    GameSystemMgr::ShowZ4Sprite(getBG(), "<scene>no", rooms.empty());
    showEmptyListText();
}

void LobbyScene::showEmptyListText() {
    GameSystemMgr::SetFontString(getBG(), "<_text>no",
                                 tableText(m_roomListComplete ? "lobby_no_rooms" : "lobby_loading"));
    // The hint stays hidden while loading, when it is not yet known whether the channel is empty.
    GameSystemMgr::ShowZ4Font(getBG(), "<_text>no_hint", m_roomListComplete);
}
