/*
 * Sends a hint request for the active room, with separate packets for AI play and ordinary games,
 * and fills the numbered text lines of the hint popups.
 */
#include "lobby/helps/StrokePopupBase.h"

#include "TextFormat.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "flow/cSceneManager.h"
#include "room/RoomBase.h"
#include "state/PlayerMgr.h"
#include "ui/layer/CCZ4UILayerEx.h"

bool StrokePopupBase::RequestStroke(bool forAIPlay, bool useMoney) {
    const RoomBase* room = GameSystem()->FindActiveRoom();
    if (!room)
        return false;
    const int userNum = GetPlayerMgr()->GetUserInfo().userNum;
    if (forAIPlay)
        GetPacketProcessMan()->SP_REQ_AI_PLAY_STROKE(userNum, room->GetRoomNum(), useMoney);
    else
        GetPacketProcessMan()->SP_REQ_AI_STROKE(userNum, room->GetRoomNum(), useMoney);
    // The button is looked up on the current scene's background, so it is disabled only if that
    // scene belongs to the kind of game asked about. Nothing here enables it again.
    if (GetSceneMgr()->getCurSceneEnum() == (forAIPlay ? SCENE_AI_PLAY : SCENE_GAME))
        GameSystemMgr::EnableZ4MenuItem(GetSceneMgr()->getCurScene()->getBG(), "<btn>sin", false);
    return true;
}

void StrokePopupBase::setLines(std::initializer_list<Z4String> lines) {
    int number = 0;
    for (const Z4String& line : lines)
        GameSystemMgr::SetFontString(this, formatText("<text>info%d", ++number), line);
}
