/*
 * Decides what follows a lost or taken-over connection: an unattended return to a running game, or
 * a question to the player. A lost game server and a changed network meet in
 * DisconnectCommonLogic(), which picks the way by the flags and the active room. On the unattended
 * way ReconnectToRoomLogic() polls until there is a network and starts the way in, noteAnswer()
 * extends the time limit as answers arrive, and ReconnectTimeOut() gives up. EndReconnectToRoom()
 * clears every callback of this object, so whatever is to run afterwards has to be scheduled after
 * it.
 */
#include "SingletonPack.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "facade/handlers/ConnectionHandlers.h"
#include "flow/ConnectManager.h"
#include "flow/cSceneManager.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Log.h"
#include "mirel2d/base/Scheduler.h"
#include "net/NetworkManager.h"
#include "ranking/notices/ConnectNoticePopup.h"
#include "room/RoomBase.h"
#include "state/ClientChannelMgr.h"
#include "state/PlayerMgr.h"
#include "state/ZurivPremiumClient.h"
#include "text/TableText.h"

using namespace mirel2d;

namespace {

constexpr float kReentrySeconds = 10;
constexpr float kPauseAfterTakeOverSeconds = 5;

} // namespace

ConnectManager::~ConnectManager() {
    // The scheduled callbacks are methods of this object, so none may be left to run after it.
    scheduler().unscheduleAllForTarget(this);
}

void ConnectManager::OnDisconnectFromMasterServer() {
    log("OnDisconnectFromMasterServer()");
    // The master of a re-entry may be out of reach as the game server was.
    if (m_bReconnectToRoom && !GetPlayerMgr()->CheckWhereFlag(kWhereGameServer))
        pollForNetwork();
}

void ConnectManager::OnDisconnectFromGameServer() {
    log("OnDisconnectFromGameServer()");
    DisconnectCommonLogic();
}

void ConnectManager::OnDisconnectFromClient() {
    log("OnDisconnectFromClient()");
    DisconnectCommonLogic();
}

void ConnectManager::DisconnectCommonLogic() {
    GetPremiumClient()->EndTimer();
    // Looked up before the popups are closed, since the question may be among them.
    const bool wasAskedToTakeOver = GameSystem()->FindPopup(kTagTakeOver);
    GameSystem()->ClosePopupsAbout(PopupSubject::Connection);
    // An expected end needs no way back, so this comes before the branches that reconnect.
    if (m_awaitsLogout)
        return GetPacketProcessMan()->ProcessLogout();
    // A further loss during the attempts to return keeps the first time.
    if (!m_awaySince)
        m_awaySince = GetNetworkMgr()->GetAwaySince();
    if (m_bReconnectToRoom)
        return pollForNetwork();

    const RoomBase* room = GameSystem()->FindActiveRoom();
    if (room && room->GetRoomType() == ROOMDATA_GENERAL && room->CheckGamer() && room->CheckOnGame())
        return BeginReconnectToRoom(room->GetRoomNum());
    if (wasAskedToTakeOver)
        return MsgInterfaceMgr()->ShowStartOverQuestion();
    // If the offer already stood, it is shown at once; otherwise this sets the flag and leaves the
    // first showing to the poll below, a second later.
    if (std::exchange(GetPlayerMgr()->offersReconnect, true))
        offerToReconnect();
    scheduler().schedule(this, &ConnectManager::keepOfferingToReconnect, kNetworkPollSeconds);
}

void ConnectManager::offerToReconnect() {
    if (!m_takenOver)
        return MsgInterfaceMgr()->ShowDisconnectNetworkPopup();
    const BoxAnswer startOver{GetSceneMgr(), &cSceneManager::ZeviGameMoveIntro};
    GameSystem()->ShowMessageBoxC(GetSceneMgr()->getCurScene(), "IDS_SOMEONE_CON1", kTagMessageBox,
                                  eCommonPopupKind::Basic, eCommonPopupBtn::Confirm, startOver, startOver);
}

/// A new scene closes every popup, and a download may still bring one.
void ConnectManager::keepOfferingToReconnect(float) {
    // LoginScene::StartScene() clears offersReconnect, which ends this poll too.
    if (!GetPlayerMgr()->offersReconnect || GetNetworkMgr()->CheckGameServerSocket())
        scheduler().unschedule(this, &ConnectManager::keepOfferingToReconnect);
    else if (GetSceneMgr()->getCurSceneEnum() != SCENE_LOGIN && !GameSystem()->FindPopup(kTagMessageBox))
        offerToReconnect();
}

void ConnectManager::BeginReconnectToRoom(int roomNum) {
    GetNetworkMgr()->CloseSockets();
    // The sockets are closed first because EndReconnectToRoom() takes an open game server socket
    // for a successful return.
    EndReconnectToRoom();
    RoomBase* room = GameSystem()->FindRoomByRoomNum(roomNum);
    if (!room)
        return;
    room->EndTurn();
    awaitBoard(roomNum);
    MsgInterfaceMgr()->ShowWaittingPopup(true);
    pollForNetwork();
}

/// The way back ends only with the board: until then the room takes the player for a watcher.
void ConnectManager::awaitBoard(int roomNum) {
    m_nReconnectGroup = GetClientChannelMgr()->GetCurrentGroup();
    m_nReconnectChannel = GetClientChannelMgr()->GetCurrentChannel();
    m_nReconnectRoom = roomNum;
    // A call during a re-entry refreshes the place and counts as the answer Room.
    // BeginReconnectToRoom() has just cleared the flag, so from there a fresh ten seconds start.
    if (std::exchange(m_bReconnectToRoom, true))
        return noteAnswer(Answer::Room);
    m_furthestAnswer = Answer::None;
    scheduler().schedule(this, &ConnectManager::ReconnectTimeOut, kReentrySeconds);
}

void ConnectManager::pollForNetwork(float seconds) {
    scheduler().schedule(this, &ConnectManager::ReconnectToRoomLogic, seconds);
}

/// On a slow line the way in takes longer than anybody would wait for one answer, so the wait begins anew with each
/// that leads on. On the way back into a game each counts once, or a server that always refuses in the end would be
/// asked for ever.
void ConnectManager::noteAnswer(Answer answer) {
    if (!m_bReconnectToRoom) {
        if (ConnectNoticePopup* notice = ConnectNoticePopup::s_instance)
            notice->WaitAnew();
        return;
    }
    scheduler().unschedule(this, &ConnectManager::ReconnectToRoomLogic);
    // The order of the enum decides. If one attempt got as far as Login and broke off,
    // MasterVersion and GameServer of the next bring no new ten seconds, but AbandonedGame does.
    if (answer <= m_furthestAnswer)
        return;
    m_furthestAnswer = answer;
    scheduler().unschedule(this, &ConnectManager::ReconnectTimeOut);
    scheduler().schedule(this, &ConnectManager::ReconnectTimeOut, kReentrySeconds);
}

void ConnectManager::ReconnectToRoomLogic(float) {
    if (!m_bReconnectToRoom || !NetworkManager::CheckNetworkValid())
        return;
    // One start per poll: should this attempt break off, the disconnect handlers begin polling
    // again.
    scheduler().unschedule(this, &ConnectManager::ReconnectToRoomLogic);
    GetPlayerMgr()->SetWhereFlag(kWhereNowhere);
    StartConnect(false);
}

void ConnectManager::ReconnectTimeOut(float) {
    log("reconnect timeout");
    GetNetworkMgr()->CloseSockets();
    // m_nReconnectRoom keeps its value beyond the end of the re-entry, so the popup can still name
    // the room.
    EndReconnectToRoom();
    if (GetSceneMgr()->getCurSceneEnum() == SCENE_GAME)
        MsgInterfaceMgr()->ShowRoomDisconnectPopup(m_nReconnectRoom, RoomDisconnectPopupType::Own);
}

void ConnectManager::EndReconnectToRoom() {
    scheduler().unscheduleAllForTarget(this);
    // The flag is cleared in either case, but the socket is asked about only if a re-entry was
    // running.
    const bool isBack = std::exchange(m_bReconnectToRoom, false) && GetNetworkMgr()->CheckGameServerSocket();
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    if (isBack)
        GameSystem()->AskForLostEstimate();
}

void ConnectManager::HangUp() {
    GetNetworkMgr()->CloseSockets();
    GetNetworkMgr()->EndCheckNetworkState();
    GetPremiumClient()->EndTimer();
    EndReconnectToRoom();
}

void ConnectManager::RecvReconnectLogin() {
    if (m_bReconnectToRoom)
        return;
    // The mode is spent on its first use: a second such message shows the box, unless the mode has
    // begun again.
    if (!std::exchange(m_bAutoReconnect, false)) {
        GameSystem()->ShowMessageBox(GetSceneMgr()->getCurScene(), "IDS_SOMEONE_CON0");
        return;
    }
    log("auto_recon : ConnectManager::RecvReconnectLogin()");
    GetNetworkMgr()->CloseSockets();
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    MsgInterfaceMgr()->ShowWaittingPopup(true, kPauseAfterTakeOverSeconds,
                                         {ReconnectTimeHandler::CreateHandler(), &ReconnectTimeHandler::Trigger});
}

void ConnectManager::RecvOtherLogin() {
    HangUp(); // getting back into a game would push the other device out in turn
    EndAutoReconnectMode();
    GetPlayerMgr()->offersReconnect = m_takenOver = true;
    offerToReconnect();
    // This has to follow HangUp(), which clears the callbacks of this object.
    scheduler().schedule(this, &ConnectManager::keepOfferingToReconnect, kNetworkPollSeconds);
}
