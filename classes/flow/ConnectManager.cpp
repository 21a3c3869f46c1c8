/*
 * Drives the way from the master server through the game server and the login into a channel or a
 * room, and the way back after a lost connection. The servers' answers move it along: the master
 * names a game server, whose version answer selects the kind of login, and after the login the
 * abandoned game and the channel list decide where the player goes. m_bReconnectToRoom changes
 * many of these steps. While it is set, a refused server or login is in many cases tried again
 * quietly instead of being shown.
 */
#include "flow/ConnectManager.h"

#include "CommProtoMSG.pb.h"
#include "SingletonPack.h"
#include "UTF16StringEx.h"
#include "analytics/Q9orvunLogAPI.h"
#include "dispatch/Messages.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "facade/handlers/ConnectionHandlers.h"
#include "flow/QuarvelinMgr.h"
#include "flow/cSceneManager.h"
#include "lobby/LobbyScene.h"
#include "login/CredentialStore.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Log.h"
#include "net/NetworkManager.h"
#include "net/ShutdownChecker.h"
#include "platform_common/AccountCodes.h"
#include "platform_common/Protocol.h"
#include "platform_common/RoomCodes.h"
#include "platform_common/Waits.h"
#include "ranking/notices/CommonPopup.h"
#include "ranking/notices/NoticePopup.h"
#include "room/RoomBase.h"
#include "state/ClientChannelMgr.h"
#include "state/MyosuManager.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"
#include "text/TableText.h"

namespace {

constexpr int kRoomUsersFromStart = -1;
constexpr int kRoomUsersPerPage = 330;
constexpr float kRefusalSeconds = 10;
// Serves both as the pause before the next try on the way back into a room and as the limit of the
// wait in offerTakeOver.
constexpr float kTakeOverSeconds = 5;
constexpr float kBoardSeconds = 10;

// A guest has no id or password to send. The ticket from the master server's answer and the guest
// site number stand in for them.
void signInAsGuest(const LoginTicket& ticket) {
    ProtoMSG::REQ_SV_GUEST_LOGIN request;
    request.set_seq_no(ticket.seq_no);
    request.set_group_no(ticket.group_no);
    request.set_chan_no(ticket.chan_no);
    request.set_server_num(ticket.server_num);
    request.set_local_channel_no(ticket.local_channel_no);
    request.set_nation_code(0);
    request.set_sno(SITENO_GUEST);
    sendToGameServer(request);
}

void signInWithPassword(const Ms_DestServerInfo& destination) {
    const UTF16StringEx id(CredentialStore::get(CredentialStore::kUserId));
    const UTF16StringEx password(CredentialStore::get(CredentialStore::kPassword));
    GetPacketProcessMan()->SP_ASK_LOGIN(ASK_LOGININFO::signIn(id, password, destination));
}

// Both conditions count: data that is set but has room number 0 is no game to return to.
bool hasGameToContinue() {
    const ContinueGameData& game = GetPlayerMgr()->continueGame;
    return game.isSet && game.roomNum >= 1;
}

// Shows a text whose button runs wayOn. If no popup comes back, wayOn is dropped without being
// run.
void noticeThen(BoxAnswer wayOn, Utf8View text) {
    if (NoticePopup* notice = MsgInterfaceMgr()->ShowNoticeLargePoup(text, 0))
        notice->SetBtnNotice(std::move(wayOn));
}

} // namespace

// The master server

void ConnectManager::StartConnect(bool showNotice) {
    m_awaitsLogout = m_takenOver = false;
    GetNetworkMgr()->CloseSockets();
    GetPlayerMgr()->LoadSetting();
    GetNetworkMgr()->ConnectToMasterServer();
    if (showNotice)
        MsgInterfaceMgr()->ShowConnectNoticePopup(NoticeState::ConnectingServer);
}

// The versions must be equal, so a newer server is refused just like an older one. On a mismatch
// no further request goes out and the sign-in ends here.
void ConnectManager::RecvMasterCheckVersion(int version) {
    if (version == kProtocolVersion) {
        noteAnswer(Answer::MasterVersion);
        // On the way back the master is asked for the group and channel of the interrupted game,
        // otherwise for 0 and 0.
        return GetPacketProcessMan()->SP_MS_ASK_DESTSERVERINFO(m_bReconnectToRoom ? m_nReconnectGroup : 0,
                                                               m_bReconnectToRoom ? m_nReconnectChannel : 0);
    }
    MsgInterfaceMgr()->CloseConnectNoticePopup();
    GameSystem()->ShowMessageBox(GetSceneMgr()->getCurScene(), "httperror1014");
    mirel2d::log("master version check failed - cur %d, recv %d", kProtocolVersion, version);
}

void ConnectManager::RecvDestServerInfo(const Ms_DestServerInfo& destination) {
    noteAnswer(Answer::GameServer);
    // Must be stored before connecting, because RecvGameServerCheckVersion takes the login ticket
    // from here.
    GetClientChannelMgr()->destServer = destination;
    GetPlayerMgr()->SetWhereFlag(kWhereGameServer);
    connectToGameServer(destination.address.utf8(), destination.port);
}

// std::exchange stores the new host and port and yields the old pair. Connecting again to the same
// address therefore keeps the shutdown value and the denied flag, while a change of the port alone
// resets both.
void ConnectManager::connectToGameServer(const std::string& host, int port) {
    // What a server has said of its own end is not true of the next.
    if (const std::pair next{host, port}; std::exchange(m_gameServer, next) != next) {
        GetShutdownChecker()->SetShutdown(-1);
        GetPlayerMgr()->connectionDenied = false;
    }
    // A port outside 0 to 65535 becomes 0. A bare cast would turn 70000 into 4464, which is a
    // different but valid port.
    GetNetworkMgr()->ConnectToGameServer(host, std::in_range<uint16_t>(port) ? static_cast<uint16_t>(port) : 0);
}

void ConnectManager::RecvRefuseDestServerInfo(Utf8View text) {
    if (m_bReconnectToRoom)
        return pollForNetwork();
    MsgInterfaceMgr()->CloseConnectNoticePopup();
    // The maintenance popup already tells why there is no server, so no second box is put over it.
    if (GameSystem()->FindPopup(kTagServerCheckTime))
        return;
    // Both buttons quit, since without a game server there is nothing to go on to.
    const BoxAnswer quit{GetSceneMgr(), &cSceneManager::EndProcessLogic};
    if (CommonPopup* box = GameSystem()->ShowMessageBoxText(GetSceneMgr()->getCurScene(), text)) {
        box->SetOkBtnNotice(quit);
        box->SetNoBtnNotice(quit);
    }
}

// The login

void ConnectManager::RecvGameServerCheckVersion(int version) {
    const Ms_DestServerInfo& destination = GetClientChannelMgr()->destServer;
    if (version != kProtocolVersion) {
        MsgInterfaceMgr()->CloseConnectNoticePopup();
        mirel2d::log("game server version check failed - cur %d, recv %d", kProtocolVersion, version);
        return;
    }
    noteAnswer(Answer::GameVersion);
    // Has to be tested first. The same version answer also arrives after RecvDestChannelInfo has
    // connected to a channel's server, and then the move is completed instead of a new login being
    // made.
    if (GetPlayerMgr()->CheckWhereFlag(kWhereEnteringChannel)) {
        GetPacketProcessMan()->SP_SV_CONNECT_MOVECHAN();
    } else if (KWMgr()->getLoginType() == kLoginGuest) {
        signInAsGuest(destination.ticket);
    } else if (KWMgr()->isSignedIn()) {
        GetPacketProcessMan()->SP_ASK_MOBILE_LOGIN(
            ASK_LOGININFO_MOBILE::signIn(KWMgr()->getLoginType(), destination));
    } else {
        signInWithPassword(destination);
    }
}

void ConnectManager::RecvAcceptLogin(const LOGININFO& login, bool tutorialDone) {
    noteAnswer(Answer::Login);
    m_awaySince.reset();
    // Both "known" flags must be down before the two requests below go out, because their answers
    // are counted afresh for this login.
    m_bAutoReconnect = m_abandonedGameKnown = m_channelsKnown = false;
    GetNetworkMgr()->StartCheckNetworkState();
    GetNetworkMgr()->CloseMasterServerSocket();
    GetClientChannelMgr()->SetCurrentGroup(login.group);
    GetClientChannelMgr()->SetCurrentChannel(login.channel);

    PlayerMgr& player = *GetPlayerMgr();
    player.tutorialDone = tutorialDone;
    player.receivesNotes = login.receivesNotes != 0;
    player.channelJustEntered = true;
    player.SendClientConfig();
    MyosuMgr()->RepeatReport();
    // The answers to this and the next request may come in either order. Whichever is second calls
    // goOnFromLogin, except on the way back into a room, which waits only for the abandoned game.
    GetPacketProcessMan()->SP_REQ_LAST_ABORT_DAEGUK();
    GetPacketProcessMan()->SP_SV_ASK_ALLCHANINFO();
    GetLogAPI()->SetAccount(player.GetUserCN(), player.GetUserInfo().siteNo);
}

void ConnectManager::RecvRefuseLogin(int code, Utf8View text) {
    GetNetworkMgr()->CloseMasterServerSocket();
    // Shortly after a loss, the connection that holds the account is taken to be the player's own
    // old one. Only a longer absence, or none on record, means another device.
    const bool isTaken = code == kLoginElsewhere && !isJustBack();
    if (m_bReconnectToRoom && code != kLoginDuringMaintenance && !isTaken) {
        // Other refusals are simply tried again later. For kLoginElsewhere the server is first
        // told to drop the old connection.
        if (code != kLoginElsewhere)
            return pollForNetwork();
        GetPacketProcessMan()->SP_DISCONNECT_SAME_USER();
        return pollForNetwork(kTakeOverSeconds); // unless the login is accepted, for which a slow line needs time
    }

    // On the way back, only maintenance or an account taken by another device gets this far, and
    // neither is worth another try.
    if (m_bReconnectToRoom) {
        HangUp(); // before the server does, which would begin another way back
        if (isTaken)
            return MsgInterfaceMgr()->ShowStartOverQuestion(); // where the player is asked about the other device
    }
    MsgInterfaceMgr()->CloseConnectNoticePopup();
    if (code == kLoginElsewhere)
        return offerTakeOver();
    GetPlayerMgr()->offersReconnect = false; // the server hangs up next, which needs no second message
    if (code == kLoginDuringMaintenance)
        MsgInterfaceMgr()->ShowServerCheckTimePopup(Spec()->checkTimeNotice);
    else
        MsgInterfaceMgr()->ShowNoticeSmallPopup(text, kRefusalSeconds);
}

/// No longer than a game waits. After that it is another device that has the account.
bool ConnectManager::isJustBack() const {
    // With no absence on record the answer is false. The limit itself still counts as just back,
    // and the monotonic clock is not affected by a change of the device's time.
    return m_awaySince && mirel2d::Clock::monotonicSeconds() - *m_awaySince <= kMostAbsenceSeconds;
}

void ConnectManager::offerTakeOver() {
    // The other connection is dropped without asking only if the reconnection is automatic and the
    // absence short. Otherwise it may belong to someone playing on another device, so the player
    // decides.
    if (!m_bAutoReconnect || !isJustBack()) {
        auto* handler = DisconnectAlreadyHandler::CreateHandler();
        GameSystem()->AskYesNo(tableText("IDS_ALREADY_CON"), kTagTakeOver, handler->yes(), handler->no());
        return;
    }
    mirel2d::log("auto_recon : ConnectManager::RecvRefuseLogin()");
    GetPacketProcessMan()->SP_DISCONNECT_SAME_USER();
    // If the time runs out, the timer closes the sockets, ends the automatic mode and shows an
    // error.
    MsgInterfaceMgr()->ShowWaittingPopup(
        true, kTakeOverSeconds,
        {WaitClearMyServerDataTimer::CreateHandler(), &WaitClearMyServerDataTimer::Trigger});
}

void ConnectManager::RecvLastAbortDaeguk(bool exists, int group, int channel, int roomNum, Utf16View roomPassword,
                                         Utf16View opponentNickname, int opponentRank) {
    noteAnswer(Answer::AbandonedGame);
    GetPlayerMgr()->continueGame.SetData(exists, group, channel, roomNum, roomPassword, opponentNickname,
                                         opponentRank);
    m_abandonedGameKnown = true;
    // The way back needs no channel list, so it goes on at once. Otherwise this waits until
    // RecvAllChannelInfo has run.
    if (m_bReconnectToRoom)
        ContinueGameDataLogic();
    else if (m_channelsKnown)
        goOnFromLogin();
}

void ConnectManager::RecvAllChannelInfo() {
    m_channelsKnown = true;
    // The flags are not lowered here, so a later channel list comes through again and refreshes an
    // open lobby.
    if (m_abandonedGameKnown && !m_bReconnectToRoom)
        goOnFromLogin();
}

// An unfinished game goes before the lobby. In scenes other than the lobby and the login nothing
// happens, so a late list does not pull the player away.
void ConnectManager::goOnFromLogin() {
    if (hasGameToContinue())
        ContinueGameDataLogic();
    else if (GetSceneMgr()->getCurSceneEnum() == SCENE_LOBBY)
        LobbyScene::UpdateChannelList();
    else if (GetSceneMgr()->getCurSceneEnum() == SCENE_LOGIN)
        GetSceneMgr()->ChangeScene(SCENE_LOBBY);
}

// Channels and rooms

void ConnectManager::ContinueGameDataLogic() {
    // Works in up to two passes. For a game in group 2, channel 5, room 17, with the player in
    // channel 3, the first pass asks only for channel 5 and keeps the data. RecvAcceptEnterChan
    // then calls this again, the channels match, and room 17 is asked for.
    ContinueGameData& game = GetPlayerMgr()->continueGame;
    if (!hasGameToContinue()) {
        game.Clear(); // or the lobby would come back here each time that it opens
        if (m_bReconnectToRoom)
            EndReconnectToRoom();
        return noticeThen({GetSceneMgr(), &cSceneManager::ZeviGameMoveLobby},
                          tableText("IDSM_INVALID_CONTINUE_DATA"));
    }
    const ClientChannelMgr& channels = *GetClientChannelMgr();
    if (game.groupId != channels.GetCurrentGroup() || game.channelId != channels.GetCurrentChannel())
        return GetPacketProcessMan()->SP_SV_ASK_ENTERCHAN(game.groupId, game.channelId);
    GetPacketProcessMan()->SP_SV_ASK_ENTERROOM(game.roomNum, game.password.utf16());
    // Only now is the data used up. Clearing it before the channel was reached would lose the room
    // number and password for the second pass.
    game.Clear();
}

void ConnectManager::OnAskEnterChannel(int group, int channel) {
    GetPlayerMgr()->SetWhereFlag(kWhereEnteringChannel);
    // Only remembered here. The current group and channel change when the server accepts, so a
    // refusal leaves them as they were.
    m_askedChannel = {group, channel};
}

void ConnectManager::RecvDestChannelInfo(Utf16View host, int port, int group, int channel,
                                         const CONNECT_MOVECHANINFO& pass) {
    ClientChannelMgr& channels = *GetClientChannelMgr();
    channels.set_cur_server_domain(host);
    channels.currentPort = port;
    // The pass and the new address are stored before the connection opens, as the version answer
    // of that server leads straight to the channel move.
    channels.moveChannel = pass;
    channels.SetCurrentGroup(group);
    channels.SetCurrentChannel(channel);
    // The current channel has just been set from the server's own answer, so RecvAcceptEnterChan
    // must not overwrite it with the one asked for.
    m_askedChannel.reset();
    GetPlayerMgr()->GetUserInfo().userNum = pass.userNum;
    GameSystem()->ClosePopupsAbout(PopupSubject::Connection);
    connectToGameServer(channels.get_cur_server_domain(), port);
    // As on the way in, the wait begins anew with an answer that leads on.
    if (auto* spinner = dynamic_cast<BaseZ4Popup*>(GameSystem()->FindPopup(kTagWaiting));
        !m_bReconnectToRoom && spinner)
        spinner->AutoCloseAction(MoveChannelTimeoutHandler::kSeconds);
}

void ConnectManager::RecvAcceptEnterChan(const ENTERCHANINFO& entry) {
    // Taken out before the result is checked, so that a refused request cannot be applied by a
    // later acceptance.
    const auto asked = std::exchange(m_askedChannel, std::nullopt);
    if (Z4String refusal; GameSystemMgr::CheckError_EnterChannel(refusal, entry.result)) {
        // Stays silent and keeps the game's data, as the way back is still under way.
        if (m_bReconnectToRoom)
            return;
        GetPlayerMgr()->continueGame.Clear(); // or the lobby would ask for that channel again and again
        MsgInterfaceMgr()->CloseConnectNoticePopup();
        return noticeThen({GetSceneMgr(), &cSceneManager::MoveLobbyUnlessSeated}, refusal);
    }

    // Empty if RecvDestChannelInfo has already set the channel for a move to another server.
    if (asked) {
        GetClientChannelMgr()->SetCurrentGroup(asked->first);
        GetClientChannelMgr()->SetCurrentChannel(asked->second);
    }
    noteAnswer(Answer::Channel);
    GetPlayerMgr()->channelJustEntered = true;
    GetPlayerMgr()->SetWhereFlag(kWhereInChannel);
    if (const RoomBase* room = GameSystem()->FindOnlineRoom(); !m_bReconnectToRoom && room && room->CheckGamer())
        GetPlayerMgr()->continueGame.Clear(); // a game to watch comes too late
    // On the way back this is called even without a game to continue, since ContinueGameDataLogic
    // is what then ends the way back and tells the player.
    if (m_bReconnectToRoom || hasGameToContinue()) {
        ContinueGameDataLogic();
    } else if (auto* lobby = GetSceneMgr()->getCurSceneAs<LobbyScene>()) {
        lobby->EnterLobbyLogic();
        MsgInterfaceMgr()->CloseChannelPopup();
    } else {
        GetSceneMgr()->MoveLobbyUnlessSeated();
    }
}

// Builds the room before the scene that shows it. A player who comes back while the game scene is
// open keeps that scene, whereas an ordinary entry or one from the login changes it.
void ConnectManager::RecvAcceptEnterRoom(const ROOMINFO& room) {
    GameSystem()->CreateRoom(ROOMDATA_GENERAL, room);
    // From the login screen only an unfinished game is entered.
    const bool comesBack = m_bReconnectToRoom || GetSceneMgr()->getCurSceneEnum() == SCENE_LOGIN;
    const bool isPlaying = room.state == RoomState::Playing;
    // Coming back into a running game is not complete until its board arrives, so the way back
    // stays open here. If the game is over there is nothing to wait for.
    if (comesBack && isPlaying)
        awaitBoard(room.roomNum);
    else
        EndReconnectToRoom();
    // Its popups may be those of another room, unless the player comes back into this one.
    if (!comesBack || GetSceneMgr()->getCurSceneEnum() != SCENE_GAME)
        GetSceneMgr()->ChangeScene(SCENE_GAME);
    // The time is limited to ten seconds only for an ordinary entry. On the way back awaitBoard
    // has already taken charge of the wait.
    if (isPlaying)
        MsgInterfaceMgr()->ShowWaittingPopup(true, comesBack ? 0 : kBoardSeconds);
    GetPlayerMgr()->offersReconnect = true;
    GetPacketProcessMan()->SP_SV_ASK_ALLROOMUSERINFO(room.roomNum, kRoomUsersFromStart, kRoomUsersPerPage);
}

void ConnectManager::RecvRefuseEnterRoom(int code) {
    // Remembered here because the flag is needed again for the choice of message, after
    // EndReconnectToRoom has run.
    const bool wasReentering = m_bReconnectToRoom;
    if (wasReentering)
        EndReconnectToRoom();
    else
        GetSceneMgr()->MoveLobbyUnlessSeated(); // first, since it closes every popup
    // After a failed return the server's code gives way to one message saying that the room could
    // not be entered again.
    MsgInterfaceMgr()->ShowRefuseEnterRoomErrorPopup(wasReentering ? kRoomNotReentered : code);
}
