#include "facade/GameSystemMgr.h"

#include "JavaBridge.h"
#include "dispatch/PacketProcessManager.h"
#include "mirel2d/base/Log.h"
#include "room/RoomBase.h"
#include "rules/KWBDRuleExMgr.h"

#include <algorithm>
#include <fstream>

using namespace mirel2d;

GameSystemMgr::GameSystemMgr() {}

GameSystemMgr::~GameSystemMgr() {
    if (PacketProcessManager* dispatcher = PacketProcessManager::existing())
        dispatcher->RemovePPFunc(this);
    RemoveAllRoom();
}

void GameSystemMgr::RemoveAllRoom() {
    m_activeRoomNum = kNoRoom;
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

void GameSystemMgr::PutStone(int x, int y) {
    if (const RefPtr<RoomBase> room = FindActiveRoom())
        room->PutStone(m_activeRoomNum, x, y);
}

void GameSystemMgr::OnSecTimer() {
    // A tick may remove rooms.
    for (const RefPtr<RoomBase>& room : std::vector(m_roomList.begin(), m_roomList.end())) {
        if (FindRoomByRoomNum(room->GetRoomNum()) == room)
            room->OnSecTimer();
    }
}

bool GameSystemMgr::CheckEnableCntHouse() const {
    return m_activeRoomNum >= 1 && GetRuleMgr()->IsValid(m_activeRoomNum) &&
           GetRuleMgr()->GetTotalMove(m_activeRoomNum) >= GetRuleMgr()->GetBoardSize(m_activeRoomNum);
}

void GameSystemMgr::SaveSgf(int boardId) const {
    std::string record;
    GetRuleMgr()->GetSgf(boardId, record);
    const std::string path = GetExternalDirJNI() + "1.sgf";
    log("Path %s ", path.c_str());
    std::ofstream(path, std::ios::binary) << record;
}
