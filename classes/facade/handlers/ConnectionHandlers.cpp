/*
 * Turns the player's answers and expired timers of the connection phase into calls on the scene,
 * connection, popup and packet managers, or into a notification. The handlers keep no progress of
 * their own. Only the channel question carries a value, its option index, from the box to the
 * answer.
 */
#include "facade/handlers/ConnectionHandlers.h"

#include "dispatch/Notifications.h"
#include "dispatch/PacketProcessManager.h"
#include "dispatch/Registrations.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/ConnectManager.h"
#include "flow/QuarvelinMgr.h"
#include "flow/cSceneManager.h"
#include "net/NetworkManager.h"
#include "text/TableText.h"

using mirel2d::Node;

void DisconnectNetworkHandler::Handler_Yes(Node*) {
    GetSceneMgr()->ZeviGameMoveIntro();
    ConnectMgr()->BeginAutoReconnectMode();
}

void DisconnectNetworkHandler::Handler_No(Node* box) {
    GetSceneMgr()->EndProcessLogic(box);
}

void DisconnectAlreadyHandler::Handler_Yes(Node*) {
    MsgInterfaceMgr()->ShowConnectNoticePopup(NoticeState::ConnectingServer); // the sign-in goes on
    GetPacketProcessMan()->SP_DISCONNECT_SAME_USER();
}

void ReconnectRefuseLoginMsgHandler::Handler_Yes(Node*) {
    GetSceneMgr()->ZeviGameMoveLogin();
}

// StartConnect closes the old sockets itself, and true has it show the connecting notice.
void ReconnectTimeHandler::Trigger() {
    ConnectMgr()->EndAutoReconnectMode();
    ConnectMgr()->StartConnect(true);
}

// Runs out when offerTakeOver has asked the server to drop the old connection and no login
// followed within its five seconds.
void WaitClearMyServerDataTimer::Trigger() {
    GetNetworkMgr()->CloseSockets();
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    ConnectMgr()->EndAutoReconnectMode();
    Z4String text = tableText("httperror0000");
    text.Replace("[num1]", "CODE 1");
    MsgInterfaceMgr()->ShowNoticeSmallPopup(text, 1);
}

void LogoutTimeOverHandler::Timeout() {
    GetPacketProcessMan()->ProcessLogout();
}

void MoveChannelTimeoutHandler::Timeout() {
    MsgInterfaceMgr()->ShowStartOverQuestion();
}

void PatchStartHandler::Handler_Yes(Node*) {
    postNotification(Notification::kStartPatch);
}

void ChannelOptionUsedChannelIDCheckPopupHandler::Handler_Yes(Node*) {
    KWMgr()->SelectChannelConnectOption(m_optionIndex);
}

void ChannelOptionUsedChannelIDCheckPopupHandler::Handler_No(Node*) {
    MsgInterfaceMgr()->CloseConnectNoticePopup();
}
