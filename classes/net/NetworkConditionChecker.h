#pragma once

#include "mirel2d/base/Ref.h"

#include <cstdint>

class NetworkManager;

/// When the server asks for it, sends numbered probes and tells the player when they go unanswered.
///
///     Checking --answer--> Good --10 s--> Checking --three probes, 2 s each--> Bad --5 s--> Checking
class NetworkConditionChecker : public mirel2d::Ref {
public:
    enum class NetworkCondition { Stopped, Checking, Good, Bad };

    explicit NetworkConditionChecker(const NetworkManager& network) : m_network(network) {}
    ~NetworkConditionChecker() override { StopCheck(); }

    /// The server's switch. It outlasts the connection.
    void SetEnable(bool enabled);
    bool IsEnabled() const { return m_enabled; }

    /// Begins anew with a probe, if enabled and connected to a game server.
    void StartCheck();
    void StopCheck();

    void OnSecond(float);
    /// Only the answer to the newest probe counts.
    void RecvResponse(int64_t sequence);

    void SetCondition(NetworkCondition condition);

    static void CloseAllBadNetworkPopup();

private:
    void SendCheckPacket();

    const NetworkManager& m_network;
    bool m_enabled = false;
    NetworkCondition m_condition = NetworkCondition::Stopped;
    int m_seconds = 0; ///< in this condition; while checking, since the newest probe
    int m_probesSent = 0;
    int64_t m_nextSequence = 1;
    int64_t m_awaitedSequence = 0;
};
