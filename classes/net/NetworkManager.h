#pragma once

#include "cSingleton.h"
#include "mirel2d/base/Ref.h"
#include "net/ClientSocket.h"
#include "net/NetworkConditionChecker.h"
#include "net/RingBuffer.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

/// The client's two connections: to the master server, which only names a game server, and to that game server.
/// What arrives on either waits in one queue and goes to the dispatcher one frame, or one bundle, per engine frame.
class NetworkManager : public mirel2d::Ref, public ClientSocketEventDelegate, public cRefSingleton<NetworkManager> {
public:
    NetworkManager();
    ~NetworkManager() override;

    /// Runs UpdatePacketProcess in every engine frame.
    void StartPacketProcess();
    void StopPacketProcess();
    /// Polls the sockets and dispatches the oldest frame. Handlers get it unscrambled and inflated. When none
    /// waits, the ConnectManager is told of a connection that is lost.
    void UpdatePacketProcess(float);
    /// The frames taken off the queue so far.
    std::uint64_t GetDispatchedCount() const { return m_dispatchedCount; }

    /// Each replaces its connection. A failure is reported as a lost connection. Without an entry in the zone's
    /// server list there is no master to connect to.
    void ConnectToMasterServer();
    void ConnectToGameServer(const std::string& host, uint16_t port);

    /// Nobody is told.
    void CloseMasterServerSocket();
    void CloseGameServerSocket();
    /// Both, and what has arrived on them and is not dispatched yet.
    void CloseSockets();

    /// Whether the connection stands.
    bool CheckMasterServerSocket() const { return m_masterSocket && m_masterSocket->IsConnected(); }
    bool CheckGameServerSocket() const { return m_gameSocket && m_gameSocket->IsConnected(); }

    /// A frame is lost unless the connection stands.
    void SendPacketToMasterServer(const CCommMsg* message);
    void SendPacketToGameServer(const CCommMsg* message);

    /// The heartbeat breaks a silence of more than 50 s towards the game server, unless the probe is on. Stopping
    /// it also stops the probe.
    void StartHeartBeat();
    void StopHeartBeat();
    /// Also tells the server that a message which it wonders about has arrived.
    void SendHeartBeat();
    NetworkConditionChecker& GetConditionChecker() const { return *m_checker; }

    /// Watches the device's network, and reports its first change as a lost connection.
    void StartCheckNetworkState();
    void EndCheckNetworkState();
    static bool CheckNetworkValid();

    /// Since when the player has been away, if the line is lost now: since before the machine slept, unless the
    /// line has outlived that.
    double GetAwaySince() const;

private:
    void OnConnect(ClientSocket* socket) override;
    void OnDisConnect(ClientSocket* socket) override;
    void OnCompletePacket(ClientSocket* socket, const char* frame, int length) override;
    void OnError(ClientSocket* socket, int code) override;

    void Poll(ClientSocket* socket);
    void ReportLostConnections();
    void DispatchOldestFrame();
    void UpdateHeartBeat(float seconds);
    void NetworkStateCheckSchedule(float);

    std::unique_ptr<ClientSocket> m_masterSocket;
    std::unique_ptr<ClientSocket> m_gameSocket;
    RingBuffer m_frames;
    std::unique_ptr<char[]> m_currentFrame;
    std::uint64_t m_dispatchedCount = 0;
    bool m_stoodStill = false; ///< in the last frame
    std::optional<double> m_asleepSince;
    float m_secondsAwake = 0;
    float m_idleSeconds = 0;
    int m_deviceNetworkStatus = 0;
    mirel2d::RefPtr<NetworkConditionChecker> m_checker;
};

inline NetworkManager* GetNetworkMgr() {
    return NetworkManager::sharedClass();
}
