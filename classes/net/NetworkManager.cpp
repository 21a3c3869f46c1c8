#include "net/NetworkManager.h"

#include "SingletonPack.h"
#include "dispatch/PacketProcessManager.h"
#include "flow/ConnectManager.h"
#include "flow/cZoneManager.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Log.h"
#include "mirel2d/base/Scheduler.h"
#include "net/RawMessages.h"
#include "platform_common/Protocol.h"
#include "state/ZurivPremiumClient.h"
#include "z4/system/Z4Device.h"

namespace {

constexpr int kQueueSize = 512'000;
constexpr int kConnectTimeoutSeconds = 10;
constexpr float kLongestSilenceSeconds = 50;
constexpr float kStandstillSeconds = 3;
/// What is read this soon after a standstill may have waited since before it.
constexpr float kCatchUpSeconds = 1;
/// By then the system has found a dead line, and reported it.
constexpr float kProofOfLifeSeconds = 40;
constexpr const char* kProductCode = "q9orvun";

void dispatch(char* plainFrame) {
    const FrameHeader header = FrameHeader::of(plainFrame);
    GetPacketProcessMan()->ProcessPacket(header.id, plainFrame, FrameHeader::kSize + header.bodyLength);
}

void dispatchBundle(const CCommMsg& frame) {
    CMSG_USER_PRESS_PACKET bundle;
    if (!bundle.Get(frame.GetFrame(), frame.GetTotalSize()))
        return;
    while (char* inner = bundle.NextFrame())
        dispatch(inner);
}

} // namespace

NetworkManager::NetworkManager()
    : m_frames(kQueueSize),
      m_currentFrame(std::make_unique_for_overwrite<char[]>(ClientSocket::kReceiveBufferSize)),
      m_checker(mirel2d::makeRef<NetworkConditionChecker>(*this)) {}

NetworkManager::~NetworkManager() {
    mirel2d::scheduler().unscheduleAllForTarget(this);
}

void NetworkManager::StartPacketProcess() {
    mirel2d::scheduler().schedule(this, &NetworkManager::UpdatePacketProcess);
}

void NetworkManager::StopPacketProcess() {
    mirel2d::scheduler().unschedule(this, &NetworkManager::UpdatePacketProcess);
}

void NetworkManager::UpdatePacketProcess(float seconds) {
    // After a standstill of the program, as when the machine has slept, the clocks on the screen catch up in this
    // frame, before the messages that have waited set them anew.
    const bool stoodStillBefore = std::exchange(m_stoodStill, seconds > kStandstillSeconds);
    if (m_stoodStill && !m_asleepSince)
        m_asleepSince = mirel2d::Clock::monotonicSeconds() - seconds;
    m_secondsAwake = m_stoodStill ? 0 : m_secondsAwake + seconds;
    if (m_secondsAwake > kProofOfLifeSeconds)
        m_asleepSince.reset();
    if (m_stoodStill && !stoodStillBefore)
        return;
    Poll(m_masterSocket.get());
    Poll(m_gameSocket.get());
    if (m_frames.IsEmpty())
        ReportLostConnections();
    else
        DispatchOldestFrame();
}

/// One poll delivers at most a receive buffer of frames. Without room for that, the bytes stay with the system and
/// TCP slows the server down, so no frame is ever dropped or torn.
void NetworkManager::Poll(ClientSocket* socket) {
    if (socket && m_frames.FreeSize() >= ClientSocket::kReceiveBufferSize)
        socket->Update();
}

/// What a connection has brought is heard before its loss. One that was closed or replaced meanwhile is not lost.
void NetworkManager::ReportLostConnections() {
    if (m_masterSocket && m_masterSocket->IsClosed()) {
        CloseMasterServerSocket();
        ConnectMgr()->OnDisconnectFromMasterServer();
    }
    if (m_gameSocket && m_gameSocket->IsClosed()) {
        CloseGameServerSocket();
        ConnectMgr()->OnDisconnectFromGameServer();
    }
}

void NetworkManager::OnCompletePacket(ClientSocket*, const char* frame, int length) {
    if (m_secondsAwake > kCatchUpSeconds)
        m_asleepSince.reset();
    m_frames.Write(frame, length);
}

void NetworkManager::DispatchOldestFrame() {
    char* frame = m_currentFrame.get();
    int id = 0;
    int bodyLength = 0;
    m_frames.Read(frame, FrameHeader::kSize);
    CCommMsg::CheckInfo(frame, &id, &bodyLength);
    m_frames.Read(frame + FrameHeader::kSize, bodyLength);

    ++m_dispatchedCount;
    CCommMsg plain;
    if (id < 1)
        mirel2d::log("error > updatePacket() signal(%d)", id);
    else if (!plain.GetHeader(frame, FrameHeader::kSize + bodyLength))
        mirel2d::log("dropped a damaged frame of message %d", id);
    else if (id == MsgId::MSG_USER_PRESS_PACKET)
        dispatchBundle(plain);
    else
        dispatch(plain.GetFrame());
}

void NetworkManager::ConnectToMasterServer() {
    CloseMasterServerSocket();
    cZoneManager* zone = cZoneManager::sharedClass();
    zone->setServerCode(kProductCode);
    const auto* server = zone->getServerState();
    if (!server)
        return mirel2d::log("the server list has no master server");

    m_masterSocket = std::make_unique<ClientSocket>(this);
    m_masterSocket->Connect(server->address, kMasterPort, kConnectTimeoutSeconds);
}

void NetworkManager::ConnectToGameServer(const std::string& host, uint16_t port) {
    // The server hears from the new connection before the old one closes.
    const auto previous = std::exchange(m_gameSocket, std::make_unique<ClientSocket>(this));
    m_gameSocket->Connect(host, port, kConnectTimeoutSeconds);
}

void NetworkManager::CloseMasterServerSocket() {
    m_masterSocket.reset();
}

void NetworkManager::CloseGameServerSocket() {
    StopHeartBeat();
    m_gameSocket.reset();
}

void NetworkManager::CloseSockets() {
    CloseMasterServerSocket();
    CloseGameServerSocket();
    m_frames.Empty();
}

void NetworkManager::OnConnect(ClientSocket* socket) {
    if (socket != m_gameSocket.get())
        return;
    GetPacketProcessMan()->ForgetAwaited();
    StartHeartBeat();
    m_checker->StartCheck();
    GetPremiumClient()->StartTimer();
}

/// Nothing more is asked of that server. What it has said is still to be heard: see ReportLostConnections.
void NetworkManager::OnDisConnect(ClientSocket* socket) {
    if (socket == m_gameSocket.get())
        StopHeartBeat();
}

void NetworkManager::OnError(ClientSocket*, int code) {
    mirel2d::log("socket error %d", code);
}

void NetworkManager::SendPacketToMasterServer(const CCommMsg* message) {
    if (m_masterSocket)
        m_masterSocket->SendData(message);
}

void NetworkManager::SendPacketToGameServer(const CCommMsg* message) {
    if (!m_gameSocket)
        return;
    m_idleSeconds = 0;
    m_gameSocket->SendData(message);
}

void NetworkManager::StartHeartBeat() {
    m_idleSeconds = 0;
    mirel2d::scheduler().schedule(this, &NetworkManager::UpdateHeartBeat, 1);
}

void NetworkManager::StopHeartBeat() {
    m_checker->StopCheck();
    m_idleSeconds = 0;
    mirel2d::scheduler().unschedule(this, &NetworkManager::UpdateHeartBeat);
}

void NetworkManager::UpdateHeartBeat(float seconds) {
    if (!CheckGameServerSocket())
        return StopHeartBeat();
    if (m_checker->IsEnabled())
        return;
    m_idleSeconds += seconds;
    if (m_idleSeconds > kLongestSilenceSeconds)
        SendHeartBeat();
}

void NetworkManager::SendHeartBeat() {
    mirel2d::log("send heart beat");
    CSV_HEARTBEAT heartbeat;
    heartbeat.Set();
    SendPacketToGameServer(&heartbeat);
}

bool NetworkManager::CheckNetworkValid() {
    return z4CheckNetworkStatus() != kZ4NoNetwork;
}

double NetworkManager::GetAwaySince() const {
    return m_asleepSince.value_or(mirel2d::Clock::monotonicSeconds());
}

void NetworkManager::StartCheckNetworkState() {
    m_deviceNetworkStatus = z4CheckNetworkStatus();
    mirel2d::scheduler().schedule(this, &NetworkManager::NetworkStateCheckSchedule, 1);
}

void NetworkManager::EndCheckNetworkState() {
    mirel2d::scheduler().unschedule(this, &NetworkManager::NetworkStateCheckSchedule);
}

void NetworkManager::NetworkStateCheckSchedule(float) {
    if (z4CheckNetworkStatus() == m_deviceNetworkStatus)
        return;
    EndCheckNetworkState();
    ConnectMgr()->OnDisconnectFromClient();
}
