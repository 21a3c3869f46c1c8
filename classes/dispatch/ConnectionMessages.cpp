// The way in and out: master server, sign-in, channels and rooms, and what a server says about itself.

#include "CommProtoMSG.pb.h"
#include "SingletonPack.h"
#include "analytics/Q9orvunLogAPI.h"
#include "dispatch/Messages.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "facade/handlers/ConnectionHandlers.h"
#include "flow/ConnectManager.h"
#include "flow/QuarvelinMgr.h"
#include "flow/QuarvelinSLoginFrame.h"
#include "flow/cSceneManager.h"
#include "flow/cZoneManager.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Log.h"
#include "net/NetworkManager.h"
#include "net/RawMessages.h"
#include "net/ShutdownChecker.h"
#include "platform_common/AccountCodes.h"
#include "state/ClientChannelMgr.h"
#include "state/ClientTime.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"

namespace {

constexpr float kRoomEntrySeconds = 10;
constexpr float kLogoutSeconds = 3;
// Counted in UTF-16 units. A longer password that comes from the server is cut to this length,
// while a longer one that the player enters is replaced by an empty one.
constexpr std::size_t kLongestRoomPassword = 4;

// The length is passed along with the pointer, since a string_view need not end with a zero.
std::string utf8OfField(std::string_view field) {
    return readUtf16FieldAsUtf8(field.data(), field.size());
}

// Fills in only who is asking. Request can be any message with set_user_num and set_id; whatever
// else it needs, such as the room number, is added by the caller.
template <class Request>
Request requestSignedByPlayer() {
    const USERINFO_C& player = GetPlayerMgr()->GetUserInfo();
    Request request;
    request.set_user_num(player.userNum);
    request.set_id(textBytes(player.id.utf16()));
    return request;
}

template <class Request>
Request requestForPage(int start, int count) {
    Request request;
    request.set_startnum(start);
    request.set_count(count);
    return request;
}

// The master server

void PP_MS_CHECKVERSION(const ProtoMSG::MSG_MS_CHECKVERSION& greeting) {
    ConnectMgr()->RecvMasterCheckVersion(greeting.ver());
}

void PP_MS_DESTSERVERINFO(const ProtoMSG::RES_MS_DESTSERVERINFO& answer) {
    // A record too short to read drops the whole answer, and ConnectMgr hears of neither success
    // nor refusal from here.
    if (const auto destination = readRecord<Ms_DestServerInfo>(answer.di()))
        ConnectMgr()->RecvDestServerInfo(*destination);
}

void PP_MS_REFUSE_DESTSERVERINFO(const ProtoMSG::RES_MS_DESTSERVERINFO_REFUSE& refusal) {
    ConnectMgr()->RecvRefuseDestServerInfo(utf8OfField(refusal.msg()));
}

// Signing in and out

void PP_SV_CHECKVERSION(const ProtoMSG::MSG_SV_CHECKVERSION& greeting) {
    ConnectMgr()->RecvGameServerCheckVersion(greeting.ver());
}

void PP_SV_ACCEPT_LOGIN(const ProtoMSG::RES_SV_LOGIN_ACCEPT& answer) {
    if (const auto login = readRecord<LOGININFO>(answer.logininfo()))
        ConnectMgr()->RecvAcceptLogin(*login, answer.is_mobile_tutorial_flag());
}

void PP_RES_SV_GUEST_LOGIN(const ProtoMSG::RES_SV_GUEST_LOGIN& answer) {
    // The guest answer has no tutorial flag that is read here. A guest is always passed on with
    // the flag set, while the normal sign-in above passes on what the server says.
    if (const auto login = readRecord<LOGININFO>(answer.logininfo()))
        ConnectMgr()->RecvAcceptLogin(*login, true);
}

void PP_SV_REFUSE_LOGIN(const ProtoMSG::RES_SV_LOGIN_REFUSE& refusal) {
    std::string text = utf8OfField(refusal.msg());
    // A ban replaces whatever text the server sent with the client's own. For the other codes the
    // server's words are kept, and if those are empty too, "refuse login" is used below, so
    // ConnectMgr is not handed an empty reason.
    if (refusal.code() == kLoginBanned) // the one whose words are the client's
        text = tableText("IDS_ZURIV_ADD_106");
    GetQuarvelinSLoginFrame()->ResetPreRequestChannel();
    ConnectMgr()->RecvRefuseLogin(refusal.code(), text.empty() ? "refuse login" : text);
}

void PP_RES_LAST_ABORT_DAEGUK(const ProtoMSG::RES_SV_LASTABORT_DAEGUK& game) {
    // The flag alone is not enough: is_exist with room number 0 counts as no game, since there
    // would be no room to return to.
    const bool exists = game.is_exist() && game.room_num() > 0;
    GetPlayerMgr()->hasAbandonedGame = exists;
    // The remaining values are handed over even when exists is false, so they mean something only
    // after exists has been looked at. The password is cut to four units: "12345" becomes "1234",
    // and a shorter one stays whole.
    ConnectMgr()->RecvLastAbortDaeguk(exists, game.group_num(), game.channel_num(), game.room_num(),
                                      readText(game.room_pwd()).substr(0, kLongestRoomPassword),
                                      readText(game.opp_nickname()), game.opp_rank());
}

void PP_SV_RECONNECT_LOGIN(const ProtoMSG::MSG_SV_RECONNECT_LOGIN&) {
    ConnectMgr()->RecvReconnectLogin();
}

void PP_SV_OTHER_LOGIN(const CSV_OTHER_LOGIN&) {
    ConnectMgr()->RecvOtherLogin();
}

void PP_SV_ACCEPT_LOGOUT(const ProtoMSG::RES_SV_LOGOUT_ACCEPT&) {
    mirel2d::debugLog("recv accept logout");
    GetPacketProcessMan()->ProcessLogout();
}

// Channels

void PP_SV_ALLCHANINFO(const ProtoMSG::RES_SV_ALLCHANINFO& list) {
    // The list is stored before ConnectMgr is told. Its callback gets no arguments, so the
    // channels must already be in place when it runs.
    GetClientChannelMgr()->SetAllChannelInfo(list.total_group(), list.array_gi(), list.total_channel(),
                                             list.array_ci());
    ConnectMgr()->RecvAllChannelInfo();
}

void PP_SV_DESTCHANNELINFO(const ProtoMSG::MSG_SV_DESTCHANNELINFO& move) {
    if (const auto pass = readRecord<CONNECT_MOVECHANINFO>(move.mi()))
        ConnectMgr()->RecvDestChannelInfo(readText(move.domain()), move.port(), move.group_num(),
                                          move.channel_num(), *pass);
}

void PP_SV_ACCEPT_ENTERCHAN(const ProtoMSG::RES_SV_ENTERCHAN_ACCEPT& answer) {
    // The spinner goes before the record is read. Were it the other way round, an answer that is
    // too short would return early and leave it standing.
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    const auto entry = readRecord<ENTERCHANINFO>(answer.enter_channel_info());
    if (!entry)
        return;
    ConnectMgr()->RecvAcceptEnterChan(*entry);
    // Bets are emptied only after an accepted entry; an unreadable answer leaves them alone. As
    // this follows RecvAcceptEnterChan, anything that call put into the two lists is dropped as
    // well.
    GetPlayerMgr()->openBets.clear();
    GetPlayerMgr()->stockBets.clear();
}

// What a server says about itself

void PP_SV_SERVERINFO(const ProtoMSG::MSG_SV_SERVERINFO& message) {
    // The server's time becomes the start of the client's clock. If the record cannot be read, the
    // clock keeps its state.
    if (const auto server = readRecord<SERVERINFO>(message.si()))
        GetClientTime()->Initialize(server->now);
}

void PP_SV_SERVER_CONFIG_INFO(const ProtoMSG::MSG_SV_SERVER_CONFIGINFO& switches) {
    // The server decides whether the connection is probed. SP_SV_NETWORK_CONDITION sends a
    // sequence number, and the handler below gives the number in the answer to the same checker.
    GetNetworkMgr()->GetConditionChecker().SetEnable(switches.check_network_condition());
}

void PP_SV_NETWORK_CONDITION(const ProtoMSG::PROTO_SV_NETWORK_CONDITION& answer) {
    GetNetworkMgr()->GetConditionChecker().RecvResponse(answer.check_seq());
}

void PP_SV_SERVERMSG(const ProtoMSG::MSG_SV_SERVERMSG& message) {
    if (const std::u16string text = readText(message.chat()); !text.empty())
        MsgInterfaceMgr()->AddServerMsg(text);
}

void PP_MSG_SHUTDOWN(const ProtoMSG::PROTO_MSG_SHUTDOWN& notice) {
    GetShutdownChecker()->SetShutdown(notice.shutdown_second());
}

void PP_MSG_SV_SERVER_CONNECT_DENY(const ProtoMSG::MSG_SV_SERVER_CONNECT_DENY& notice) {
    GetPlayerMgr()->connectionDenied = notice.is_connect_deny();
}

} // namespace

void PacketProcessManager::AddConnectionHandlers() {
    on(PP_MS_CHECKVERSION);
    on(PP_MS_DESTSERVERINFO);
    on(PP_MS_REFUSE_DESTSERVERINFO);
    on(PP_SV_CHECKVERSION);
    on(PP_SV_ACCEPT_LOGIN);
    on(PP_RES_SV_GUEST_LOGIN);
    on(PP_SV_REFUSE_LOGIN);
    on(PP_RES_LAST_ABORT_DAEGUK);
    on(PP_SV_RECONNECT_LOGIN);
    on(PP_SV_OTHER_LOGIN);
    on(PP_SV_ACCEPT_LOGOUT);
    on(PP_SV_ALLCHANINFO);
    on(PP_SV_DESTCHANNELINFO);
    on(PP_SV_ACCEPT_ENTERCHAN);
    on(PP_SV_SERVERINFO);
    on(PP_SV_SERVER_CONFIG_INFO);
    on(PP_SV_NETWORK_CONDITION);
    on(PP_SV_SERVERMSG);
    on(PP_MSG_SHUTDOWN);
    on(PP_MSG_SV_SERVER_CONNECT_DENY);
}

// The answer comes back through PP_MS_DESTSERVERINFO or PP_MS_REFUSE_DESTSERVERINFO. Unlike the
// other requests here, this one goes to the master server.
void PacketProcessManager::SP_MS_ASK_DESTSERVERINFO(int group, int channel) {
    ProtoMSG::REQ_MS_DESTSERVERINFO request;
    request.set_group(group);
    request.set_nation(0);
    request.set_chan(channel);
    request.set_is_mobile(true);
    sendToMasterServer(request);
}

void PacketProcessManager::SP_ASK_LOGIN(const ASK_LOGININFO& login) {
    ProtoMSG::REQ_SV_LOGIN request;
    request.set_ask_login_info(recordBytes(login));
    request.set_auth_cookie("");
    request.set_data_cookie("");
    request.set_cp_cookie("");
    request.set_nation_code(0);
    sendToGameServer(request);
}

void PacketProcessManager::SP_ASK_MOBILE_LOGIN(const ASK_LOGININFO_MOBILE& login) {
    ProtoMSG::REQ_SV_LOGIN_MOBILE request;
    request.set_ask_login_info(recordBytes(login));
    request.set_nation_code(0);
    // Account and token are read from KWMgr at the moment of sending, so the platform sign-in has
    // to be finished before this is called.
    request.set_auth_type(KWMgr()->getLoginType());
    request.set_iap_type(0);
    request.set_version(ClientVersion::kMajor);
    request.set_sub_version(ClientVersion::kMinor);
    request.set_player_id(KWMgr()->getPlayerId());
    request.set_game_token(KWMgr()->getGameToken());
    request.set_channel_id(KWMgr()->getChannelId());
    sendToGameServer(request);
}

// Goes out as the same message as a sign-in; only the record differs. It takes the id from
// PlayerMgr, which must therefore still hold the account in question.
void PacketProcessManager::SP_DISCONNECT_SAME_USER() {
    SP_ASK_LOGIN(ASK_LOGININFO::pushOutOtherConnection(GetPlayerMgr()->GetUserInfo().id.utf16()));
}

void PacketProcessManager::SP_SV_CONNECT_MOVECHAN() {
    ProtoMSG::REQ_SV_CONNECT_MOVECHAN request;
    // The record is not an argument but shared state in ClientChannelMgr, so moveChannel has to be
    // filled before this is called.
    request.set_mi(recordBytes(GetClientChannelMgr()->moveChannel));
    sendToGameServer(request);
}

void PacketProcessManager::SP_REQ_LAST_ABORT_DAEGUK() {
    sendToGameServer(ProtoMSG::REQ_SV_LASTABORT_DAEGUK());
}

void PacketProcessManager::SP_SV_ASK_ALLCHANINFO() {
    ProtoMSG::REQ_SV_ALLCHANINFO request;
    request.set_is_exclusive(false);
    request.set_exclusive_key(textBytes(u""));
    sendToGameServer(request);
}

void PacketProcessManager::SP_SV_ASK_ENTERCHAN(int group, int channel) {
    // ConnectMgr learns the group and channel before the request leaves, so it knows the target by
    // the time PP_SV_ACCEPT_ENTERCHAN arrives.
    ConnectMgr()->OnAskEnterChannel(group, channel);
    ProtoMSG::REQ_SV_ENTERCHAN request;
    request.set_group_num(group);
    request.set_channel_num(channel);
    sendToGameServer(request);
}

void PacketProcessManager::SP_SV_ASK_ALLROOMINFO(int start, int count) {
    sendToGameServer(requestForPage<ProtoMSG::REQ_SV_ALLROOMINFO>(start, count));
}

void PacketProcessManager::SP_SV_ASK_ALLUSERINFO(int start, int count) {
    sendToGameServer(requestForPage<ProtoMSG::REQ_SV_ALLUSERINFO>(start, count));
}

void PacketProcessManager::SP_SV_ASK_ENTERROOM(int roomNum, Utf16View password) {
    auto request = requestSignedByPlayer<ProtoMSG::REQ_SV_ENTERROOM>();
    request.set_room_num(roomNum);
    // A password that is too long is sent as an empty one, not shortened. Cutting "12345" to
    // "1234" could turn a wrong entry into the right password of the room.
    request.set_pass(textBytes(password.size() <= kLongestRoomPassword ? password : Utf16View()));
    // The spinner is limited to ten seconds, so that a lost answer does not block the player for
    // good.
    MsgInterfaceMgr()->ShowWaittingPopup(true, kRoomEntrySeconds);
    sendToGameServer(request);
}

void PacketProcessManager::SP_SV_ASK_ALLROOMUSERINFO(int roomNum, int start, int count) {
    ProtoMSG::REQ_SV_ALLROOMUSERINFO request;
    request.set_room_num(roomNum);
    request.set_start_num(start);
    request.set_count(count);
    sendToGameServer(request);
}

void PacketProcessManager::SP_SV_ASK_OUTROOM(int roomNum) {
    auto request = requestSignedByPlayer<ProtoMSG::REQ_SV_OUTROOM>();
    request.set_room_num(roomNum);
    sendToGameServer(request);
}

void PacketProcessManager::SP_SV_NETWORK_CONDITION(int64_t sequence) {
    ProtoMSG::PROTO_SV_NETWORK_CONDITION probe;
    probe.set_check_seq(sequence);
    sendToGameServer(probe);
}

void PacketProcessManager::SP_SV_ASK_LOGOUT() {
    sendToGameServer(requestSignedByPlayer<ProtoMSG::REQ_SV_LOGOUT>());
    PlayerMgr& player = *GetPlayerMgr();
    // The figures are logged now, while PlayerMgr still holds the player who leaves. ProcessLogout
    // may have the account forgotten afterwards.
    GetLogAPI()->Logout(mirel2d::Clock::wallSeconds(), player.GetUserInfo().rank, player.diamonds,
                        player.GetUserInfo().money, GameSystem()->GetLoginTypeForLogAPI());
    // A spinner that is up already would keep this one away, and with it the end of the wait.
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    // Two ways lead on from here: the server's answer calls ProcessLogout through
    // PP_SV_ACCEPT_LOGOUT, or three seconds pass and the handler's Timeout is called.
    MsgInterfaceMgr()->ShowWaittingPopup(true, kLogoutSeconds,
                                         {LogoutTimeOverHandler::CreateHandler(), &LogoutTimeOverHandler::Timeout});
}

// The argument is ignored. It gives the method the shape of a callback that takes a Ref, while
// PP_SV_ACCEPT_LOGOUT calls it without one.
void PacketProcessManager::ProcessLogout(mirel2d::Ref*) {
    // Else an answer that comes after the time-out would count as that of a quit.
    GetNetworkMgr()->CloseSockets();
    ConnectMgr()->EndReconnectToRoom();
    // The flag splits two cases that share the closing above. When the player did not ask to sign
    // out, the program is leaving and ends here; otherwise it goes on to the login scene.
    if (!GetPlayerMgr()->logoutRequested)
        return GetSceneMgr()->Exit();

    // The login scene comes last, after the channel, the rooms and the remembered account have
    // been cleared, so that it does not start on top of the old session.
    KWMgr()->disconnectFromChannel();
    GameSystem()->RemoveAllRoom();
    GetQuarvelinSLoginFrame()->ForgetAccount();
    GetSceneMgr()->ChangeScene(SCENE_LOGIN);
}
