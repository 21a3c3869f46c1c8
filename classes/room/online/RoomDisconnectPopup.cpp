/*
 * Builds one popup for three cases and shows the buttons that suit each: the player's own lost
 * connection, the opponent's, or that of a watched player. For an absent opponent two timers run,
 * one that rewrites the remaining time and one that later lets the player stop waiting. Button
 * presses arrive in onCommand, which reconnects, sends a request, leaves or just closes. The room
 * is kept by number and looked up again by the later steps that need it, as it may be gone by
 * then.
 */
#include "room/online/RoomDisconnectPopup.h"

#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "flow/ConnectManager.h"
#include "flow/cSceneManager.h"
#include "net/NetworkManager.h"
#include "platform_common/Waits.h"
#include "room/RoomBase.h"
#include "room/online/RoomDisconnectInfo.h"
#include "rules/KWBDRuleExMgr.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Controls.h"
#include "ui/Making.h"
#include "ui/ShownName.h"

#include <algorithm>

namespace {

// Leaves out a part that is zero: 125 seconds arrive as 2 and 5 and show both, 120 shows minutes
// only, 45 seconds only. A wait that has run out arrives as 0 and -1 and is shown as 0 seconds.
Z4String waitTimeText(int minutes, int seconds) {
    if (minutes == 0)
        return tableText("IDS_SECOND_FMT1", std::max(seconds, 0));
    return seconds == 0 ? tableText("IDS_MINUTE_FMT1", minutes) : tableText("IDSM_TIME_FMT_2", minutes, seconds);
}

/// A count goes on without the opponent, and a game that lacks the opponent's first move has no result.
bool winsByWaiting(const RoomBase& room) {
    return room.FindGamer(opponentOf(room.GetMyStone()))->m_time.moveCount > 0 &&
           !GetRuleMgr()->IsPointDeadStoneMode(room.GetRoomNum());
}

} // namespace

RoomDisconnectPopup* RoomDisconnectPopup::CreatePopup(int roomNum, RoomDisconnectPopupType type) {
    const RoomBase* room = GameSystem()->FindRoomByRoomNum(roomNum);
    if (!room)
        return nullptr;
    return makePopup<RoomDisconnectPopup>(
        {.file = "spr/basic_popup.z4spr", .multiScene = "err", .takesKeyboard = false, .asks = true},
        &RoomDisconnectPopup::InitUI, *room, type);
}

void RoomDisconnectPopup::InitUI(const RoomBase& room, RoomDisconnectPopupType type) {
    using enum RoomDisconnectPopupType;
    m_roomNum = room.GetRoomNum();
    m_type = type;

    // The centred buttons below take their place, as no case here offers both at once.
    for (const char* unused : {"<btn>reconnect", "<btn>exit"})
        GameSystemMgr::ShowZ4MenuItem(this, unused, false);
    GameSystemMgr::ShowZ4MenuItem(this, "<btn>reconnect_center", type == Own);
    // Visible from the start but disabled, until the second timer below enables it after
    // kLeastAbsenceSeconds.
    GameSystemMgr::ShowEnableZ4MenuItem(this, "<btn>exit_center", type == Opponent, false);
    GameSystemMgr::ShowZ4MenuItem(this, "<btn>move", type == WatchedPlayer);
    GameSystemMgr::ShowZ4MenuItem(this, "<btn>watch", type == WatchedPlayer);

    if (type == Own) {
        showText(tableText("IDSM_RECONNECT_MSG") + "\n" + tableText("IDSM_MSG_DISCON_OWN"));
        SetkeyBackClicked_CloseBtn(this, &RoomDisconnectPopup::onCommand, "<btn>reconnect_center");
    } else if (type == Opponent) {
        // The first text is set at once, since the timer first fires a second later.
        UpdateWaitTimeText();
        schedule(&RoomDisconnectPopup::UpdateWaitTimeText, 1);
        schedule(&RoomDisconnectPopup::UpdateExitButtonState, kLeastAbsenceSeconds);
    } else if (const RoomDisconnectInfo* wait = room.GetRoomDisconnectInfo()) {
        showText(tableText("IDSM_MSG_DISCON_WATCHER", shownName(wait->m_nickName)));
        SetkeyBackClicked_CloseBtn(this, &RoomDisconnectPopup::onCommand, "<btn>watch");
    }
}

void RoomDisconnectPopup::showText(Utf8View text) {
    setTextWithoutLinks(this, "<text>text", text);
}

void RoomDisconnectPopup::UpdateWaitTimeText(float) {
    const RoomBase* room = GameSystem()->FindRoomByRoomNum(m_roomNum);
    if (!room || isClosing())
        return;
    int minutes = 0, seconds = 0;
    room->GetWaitTime(minutes, seconds);
    Z4String text = tableText("IDSM_MSG_DISCON_OPP_GAMER", waitTimeText(minutes, seconds));
    if (winsByWaiting(*room))
        text += "\n" + tableText("IDSM_MSG_DISCON_OPP_LOSES");
    showText(text);
}

void RoomDisconnectPopup::UpdateExitButtonState(float) {
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>exit_center", true);
}

void RoomDisconnectPopup::onCommand(mirel2d::Ref*, const char* command) {
    pressButton(this, command,
                {{"<btn>reconnect|<btn>reconnect_center", [&] { reconnect(); }, Click::Silent},
                 {"<btn>exit_center", [&] { stopWaiting(); }, Click::Silent},
                 {"<btn>watch", [&] { closePopup(); }, Click::Silent},
                 {"<btn>move", [] { GameSystem()->RequestOutRoom(); }, Click::Silent},
                 {"<btn>exit", [&] { leaveForIntro(); }, Click::Silent}});
}

void RoomDisconnectPopup::reconnect() {
    // With no usable network there is nothing to reconnect through, so the way leads to the intro
    // instead.
    if (!GetNetworkMgr()->CheckNetworkValid())
        return leaveForIntro();
    ConnectMgr()->BeginReconnectToRoom(m_roomNum);
    closePopup();
}

void RoomDisconnectPopup::stopWaiting() {
    // This only sends the request; the popup closes without waiting for an answer and settles no
    // result itself.
    if (const RoomBase* room = GameSystem()->FindRoomByRoomNum(m_roomNum))
        GetPacketProcessMan()->SP_REQ_ZURIV_PAUSEGAME(room->MakeBasic());
    closePopup();
}

void RoomDisconnectPopup::leaveForIntro() {
    closePopup();
    GetSceneMgr()->ZeviGameMoveIntro();
}
