/*
 * Opens the popups that belong to a room, a game board or a game against the AI. Room chat and
 * commentary share one check and one tag, so only one of them is open at a time. The disconnect
 * popup has an order of precedence: losing the own connection replaces a popup about somebody
 * else's. The board helpers are attached to the parent node they are given through HAddChild,
 * while the others go through ShowPopup or a question box.
 */
#include "community/chat/RoomChatPopup.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "facade/handlers/RoomHandlers.h"
#include "flow/cSceneManager.h"
#include "lobby/commentary/CommentaryPopup.h"
#include "lobby/helps/CalcPowerPopup.h"
#include "lobby/helps/NoabogiMyosuPopup.h"
#include "lobby/helps/NoabogiPopup.h"
#include "room/RoomBase.h"
#include "room/ai/AIPlaySettingPopup.h"
#include "room/online/RoomDisconnectPopup.h"
#include "rules/KWBDRuleExMgr.h"
#include "text/TableText.h"

using namespace mirel2d;

namespace {

bool mayOpenRoomTalk() {
    // One-to-one chat carries kTagChat too, so it also keeps room chat and commentary from
    // opening.
    return GameSystem()->FindActiveRoom() && GetSceneMgr()->getCurScene() && !GameSystem()->FindPopup(kTagChat);
}

} // namespace

void MessageInterfaceManager::ShowOutRoomCheckPopup() {
    ShowQuestion("IDSM_CHECK_OUTROOM", eCommonPopupBtn::YesNo, {GameSystem(), &GameSystemMgr::RequestOutRoom});
}

void MessageInterfaceManager::ShowRoomChattingPopup() {
    // FindActiveRoom may be dereferenced here only because mayOpenRoomTalk has just found a room.
    const RoomChatDataList* history =
        mayOpenRoomTalk() ? GameSystem()->FindActiveRoom()->GetChatDataList() : nullptr;
    if (history)
        GameSystem()->ShowPopup(RoomChatPopup::createPopup(*history), kTagChat);
}

void MessageInterfaceManager::ShowCommentaryPopup() {
    if (mayOpenRoomTalk())
        GameSystem()->ShowPopup(CommentaryPopup::createPopup(), kTagChat);
}

// Returns the popup that is now showing, or null without a current scene. That may be an older
// popup, in which case roomNum and type are not used.
RoomDisconnectPopup* MessageInterfaceManager::ShowRoomDisconnectPopup(int roomNum, RoomDisconnectPopupType type) {
    if (!GetSceneMgr()->getCurScene())
        return nullptr;
    // An open popup stays in all cases but one: it is about somebody else and the new type is Own.
    // An open Own popup stays whatever comes next.
    auto* open = dynamic_cast<RoomDisconnectPopup*>(GameSystem()->FindPopup(kTagRoomDisconnect));
    // Nothing can be done about the others' connections while the own one is lost.
    if (open && (type != RoomDisconnectPopupType::Own || open->GetType() == type))
        return open;
    if (open)
        open->closePopup();
    if (type == RoomDisconnectPopupType::Own)
        GameSystem()->ClosePopups(kTagGameBox); // it would cover the way back, and has no line either
    return GameSystem()->ShowPopup(RoomDisconnectPopup::CreatePopup(roomNum, type), kTagRoomDisconnect);
}

void MessageInterfaceManager::CloseRoomDisconnectPopup() {
    if (RoomDisconnectPopup* open = RoomDisconnectPopup::Instance())
        open->closePopup();
}

void MessageInterfaceManager::ShowCalcPowerPopup(Node* parent, int boardId) {
    // The mode is set for the same board as the popup gets. This method does not switch it off
    // again.
    GetRuleMgr()->SetCalcHouseMode(boardId, true);
    GameSystem()->HAddChild(parent, CalcPowerPopup::createPopup(boardId), kTagCalcPower);
}

void MessageInterfaceManager::ShowNoabogiPopup(Node* parent, int boardId, int moveOffset) {
    const auto* scene = dynamic_cast<cSceneBase*>(parent);
    // A parent that is not a scene yields SCENE_NONE, which matches none of the branches, so no
    // popup opens.
    const SCENE sceneId = scene ? scene->getSceneID() : SCENE_NONE;
    // Scene and board must fit together. In the game scene the boards from 1 up to just below
    // RULEBOARD_NOABOGI qualify, and the popup works on a board number of its own. moveOffset
    // matters only for the myosu popup.
    if (sceneId == SCENE_GAME && boardId >= 1 && boardId < RULEBOARD_NOABOGI) {
        GameSystem()->HAddChild(parent, NoabogiPopup::createPopup(RULEBOARD_NOABOGI), kTagNoabogi);
    } else if (sceneId == SCENE_GIBO_VIEW && boardId == RULEBOARD_GIBO) {
        GameSystem()->HAddChild(parent, NoabogiPopup::createPopup(RULEBOARD_GIBO_NOABOGI), kTagNoabogi);
    } else if (sceneId == SCENE_MYOSU_PLAY && boardId == RULEBOARD_MYOSU) {
        GameSystem()->HAddChild(parent, NoabogiMyosuPopup::createPopup(RULEBOARD_MYOSU_NOABOGI, moveOffset),
                                kTagNoabogiMyosu);
    }
}

void MessageInterfaceManager::ShowAIPlaySettingPopup() {
    GameSystem()->ShowPopup(AIPlaySettingPopup::CreatePopup(), kTagAIPlaySetting);
}

void MessageInterfaceManager::ShowAIPlayCountHousePopup() {
    // As a kTagGameBox this question is among those closed when the own connection is lost.
    GameSystem()->AskYesNo(tableText("IDS_ZURIV_AIGAME_15"), kTagGameBox,
                           AIPlayCountHouseHandler::CreateHandler()->yes());
}
