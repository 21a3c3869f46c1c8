/*
 * Owns the player's rooms and passes stones, clock ticks and lookups on to them. The active room
 * is remembered only by its number and looked up each time, so a room that has gone gives null
 * instead of a stale pointer. CreateRoom first removes the rooms that the new one replaces, and
 * removal also settles whether the lobby or the shop comes next. Calls that may remove a room hold
 * a reference to it while they run.
 */
#include "facade/GameSystemMgr.h"

#include "JavaBridge.h"
#include "community/chat/RoomChatData.h"
#include "community/chat/RoomChatPopup.h"
#include "flow/QuarvelinMgr.h"
#include "flow/cSceneManager.h"
#include "mirel2d/base/Log.h"
#include "records/shop/ShopScene.h"
#include "room/ai/RoomAIPlay.h"
#include "room/online/RoomGeneral.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/SoundMgr.h"

#include <algorithm>
#include <fstream>

using namespace mirel2d;

namespace {

RefPtr<RoomBase> newRoom(RoomDataType type) {
    if (type == ROOMDATA_GENERAL)
        return RefPtr<RoomBase>::adopt(new RoomGeneral);
    if (type == ROOMDATA_AIPLAY)
        return RefPtr<RoomBase>::adopt(new RoomAIPlay);
    // A type without a class of its own gives null, which CreateRoom passes on to its caller.
    return nullptr;
}

} // namespace

GameSystemMgr::GameSystemMgr() {
    RegisterMessages();
}

GameSystemMgr::~GameSystemMgr() {
    RemoveAllRoom();
}

int GameSystemMgr::GetLoginTypeForLogAPI() const {
    const eLoginType type = KWMgr()->getLoginType();
    // Relies on the types from kLoginPC to kLoginGameCenter having consecutive values.
    return type >= kLoginPC && type <= kLoginGameCenter ? type - kLoginPC : -1;
}

RoomBase* GameSystemMgr::CreateRoom(RoomDataType type, const ROOMINFO& info) {
    const ROOMINFO record = info;   // It may be that of the room which goes.
    m_moveShopAfterOutRoom = false; // The server has not let the player out of the last one.
    RoomChatDataList talk;
    if (RoomBase* former = type == ROOMDATA_GENERAL ? FindOnlineRoom() : nullptr) {
        if (former->GetRoomNum() == record.roomNum) { // The player is back in it.
            std::swap(talk, *former->GetChatDataList());
            talk.draft->TakeBack();
            if (RoomChatPopup* open = RoomChatPopup::GetInstance())
                open->ShowDraft();
        }
        RemoveRoomByRoomNum(former->GetRoomNum(), false);
    }
    // Lookups by number return the first match, so the number must be free, whatever type of room
    // had it. The shop flag was cleared above and `toLobby` is false, so the scene stays.
    RemoveRoomByRoomNum(record.roomNum, false);
    const RefPtr<RoomBase> room = newRoom(type);
    if (!room)
        return nullptr;
    // Done before Initialize, so the room already has its former talk when it sets itself up. The
    // talk is empty unless the player came back to the same online room.
    if (RoomChatDataList* kept = room->GetChatDataList())
        *kept = std::move(talk);
    const bool ready = room->Initialize(record);
    // A room that could not be set up never enters the list.
    if (ready) {
        m_roomList.push_back(room);
        m_activeRoomNum = record.roomNum;
    }
    ZeviPlaySound(kSoundRoomIn);
    return ready ? room.get() : nullptr;
}

void GameSystemMgr::RemoveRoomByRoomNum(int roomNum, bool toLobby) {
    // This reference keeps the room alive until the list and the active number are settled; it is
    // given up before any change of scene.
    RefPtr<RoomBase> room = FindRoomByRoomNum(roomNum);
    m_roomList.remove(room);
    // The AI's scene removes its room as it ends, which may be just after an online room has become the active one.
    if (!room || !FindActiveRoom())
        m_activeRoomNum = kNoRoom;
    room.reset();

    // The flag is cleared as it is read, so it works for one removal only. If the shop has not
    // become the current scene, the lobby follows even when `toLobby` was false.
    if (std::exchange(m_moveShopAfterOutRoom, false)) {
        ShopScene::Open(SHOPITEM_PREMIUM);
        toLobby = GetSceneMgr()->getCurSceneEnum() != SCENE_SHOP;
    }
    if (toLobby)
        GetSceneMgr()->ChangeScene(SCENE_LOBBY);
}

void GameSystemMgr::RemoveAllRoom() {
    m_activeRoomNum = kNoRoom;
    m_moveShopAfterOutRoom = false;
    // A dying room may look for rooms, so each leaves the list first.
    while (!m_roomList.empty()) {
        const RefPtr<RoomBase> room = std::move(m_roomList.front());
        m_roomList.pop_front();
    }
}

RoomBase* GameSystemMgr::FindRoomByRoomNum(int roomNum) const {
    const auto room = std::ranges::find(m_roomList, roomNum, &RoomBase::GetRoomNum);
    return room == m_roomList.end() ? nullptr : room->get();
}

RoomBase* GameSystemMgr::FindOnlineRoom() const {
    const auto room = std::ranges::find(m_roomList, ROOMDATA_GENERAL, &RoomBase::GetRoomType);
    return room == m_roomList.end() ? nullptr : room->get();
}

bool GameSystemMgr::IsPlaying() const {
    return std::ranges::any_of(m_roomList,
                               [](const auto& room) { return room->CheckOnGame() && room->CheckGamer(); });
}

void GameSystemMgr::PutStone(int x, int y) {
    if (const RefPtr<RoomBase> room = FindActiveRoom())
        room->PutStone(m_activeRoomNum, x, y);
}

void GameSystemMgr::OnSecTimer(int seconds) {
    if (seconds < 1)
        return;
    // A tick may remove rooms.
    for (const RefPtr<RoomBase>& room : std::vector(m_roomList.begin(), m_roomList.end())) {
        // The copied list keeps every room alive through the loop. The lookup skips one that an
        // earlier tick removed, or whose number now belongs to another room.
        if (FindRoomByRoomNum(room->GetRoomNum()) == room)
            room->OnSecTimer(seconds);
    }
}

bool GameSystemMgr::CheckEnableCntHouse() const {
    // With a board size of 19 this turns true at the 19th move. Numbers below 1, such as kNoRoom,
    // are turned away before the rule manager is asked.
    return m_activeRoomNum >= 1 && GetRuleMgr()->IsValid(m_activeRoomNum) &&
           GetRuleMgr()->GetTotalMove(m_activeRoomNum) >= GetRuleMgr()->GetBoardSize(m_activeRoomNum);
}

void GameSystemMgr::SaveSgf(int boardId) const {
    std::string record;
    GetRuleMgr()->GetSgf(boardId, record);
    const std::string path = GetExternalDirJNI() + "1.sgf";
    log("Path %s ", path.c_str());
    // Binary mode keeps line ends as they are, and each save replaces the last.
    std::ofstream(path, std::ios::binary) << record;
}
