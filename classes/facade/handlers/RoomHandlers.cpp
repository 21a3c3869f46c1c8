/*
 * Turns answers about counting, passing, resigning and rematches into requests to the server or
 * calls on the AI scene. Handlers for online rooms keep the room's number, not a pointer. Where
 * they need the room itself they look it up when the answer comes, so an answer for a room that
 * has gone does nothing.
 */
#include "facade/handlers/RoomHandlers.h"

#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "platform_common/Waits.h"
#include "ranking/notices/CommonPopup.h"
#include "room/RoomBase.h"
#include "room/ai/AIPlayScene.h"

using namespace mirel2d;

void ProtectScorePopupCommon::SetPopup(CommonPopup* box) {
    if (box)
        box->SetTimer(kGameQuestionSeconds, {this, &ProtectScorePopupCommon::Handler_timer});
}

void ProtectScorePopupCommon::Handler_timer(CommonPopup* box) {
    // Closing the box may release the last other reference to this handler, so this one keeps it
    // alive for TimeOutLogic.
    const RefPtr<Ref> self = this;
    box->closePopup();
    TimeOutLogic(box);
}

RoomBase* ProtectScorePopupCommon::findRoom() const {
    return GameSystem()->FindActiveRoom(m_roomNum);
}

void CountHouseCheckHandler::Handler_Yes(Node*) {
    if (RoomBase* room = findRoom(); room && room->CheckMyTurn())
        room->RequestCountHouse();
}

void MsgZurivMakeDeadHandler::answer(bool agree) {
    if (const RoomBase* room = findRoom())
        GetPacketProcessMan()->SP_REQ_ZURIV_MARKDEADOK(room->MakeBasic(), agree);
}

void PassTurnHandler::Handler_Yes(Node*) {
    RoomBase* room = findRoom();
    // The turn may have ended while the box was open.
    if (!room || !room->CheckMyTurn())
        return;
    GetPacketProcessMan()->SP_REQ_ZURIV_PASS(room->MakeBasic());
    room->EndTurn();
}

void GiveUpHandler::Handler_Yes(Node*) {
    GameSystem()->RequestGiveup(m_roomNum);
}

void WaitDisconPlayerHandler::Handler_No(Node*) {
    // Unlike findRoom, this does not ask for the active room. A No after the missing player has
    // returned resigns nothing.
    const RoomBase* room = GameSystem()->FindRoomByRoomNum(m_roomNum);
    if (room && room->CheckWaitMode() && room->CheckOnGame())
        GameSystem()->RequestGiveup(m_roomNum);
}

void AgreeAutoScoreHandler::answer(bool agree) {
    if (GameSystem()->FindActiveRoom(m_roomNum))
        GameSystem()->SendAgresAutoScore(m_roomNum, agree);
}

void RematchAllowHandler::answer(bool accept) {
    GetPacketProcessMan()->SP_REQ_ZURIV_REMATCHOK(m_roomNum, m_offer, accept);
}

void AIPlayCountHouseHandler::Handler_Yes(Node*) {
    if (AIPlayScene* scene = AIPlayScene::current())
        scene->ForceCountHouse();
}

void AIPlayResignHandler::Handler_Yes(Node*) {
    if (AIPlayScene* scene = AIPlayScene::current(); scene && GameSystem()->FindActiveRoom())
        scene->Resign();
}
