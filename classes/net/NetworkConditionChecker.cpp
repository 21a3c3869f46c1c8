/*
 * Runs a once-a-second state machine that judges the connection by numbered probes. Every change
 * passes through SetCondition, which restarts the counters and then sends a probe or shows or
 * closes popups. OnSecond moves on by time, and RecvResponse by an answer.
 */
#include "net/NetworkConditionChecker.h"

#include "SingletonPack.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Scheduler.h"
#include "net/NetworkManager.h"
#include "ranking/BadNetworkPopups.h"

namespace {

constexpr int kGoodSeconds = 10;
constexpr int kBadSeconds = 5;
constexpr int kAnswerSeconds = 2;
constexpr int kProbesPerCheck = 3;

} // namespace

void NetworkConditionChecker::SetEnable(bool enabled) {
    m_enabled = enabled;
    if (enabled)
        StartCheck();
    else
        StopCheck();
}

void NetworkConditionChecker::StartCheck() {
    if (!m_enabled || !m_network.CheckGameServerSocket())
        return;
    SetCondition(NetworkCondition::Checking);
    mirel2d::scheduler().schedule(this, &NetworkConditionChecker::OnSecond, 1);
}

void NetworkConditionChecker::StopCheck() {
    SetCondition(NetworkCondition::Stopped);
    mirel2d::scheduler().unschedule(this, &NetworkConditionChecker::OnSecond);
}

void NetworkConditionChecker::SetCondition(NetworkCondition condition) {
    m_condition = condition;
    // Cleared before SendCheckPacket, which counts its own probe; the other order would lose that
    // count.
    m_seconds = m_probesSent = 0;
    // Checking leaves a popup from Bad open until an answer brings Good. Outside the lobby, Bad
    // shows nothing.
    if (condition == NetworkCondition::Checking)
        SendCheckPacket();
    else if (condition != NetworkCondition::Bad)
        CloseAllBadNetworkPopup();
    else if (GetSceneMgr()->getCurSceneEnum() == SCENE_LOBBY)
        MsgInterfaceMgr()->ShowBadNetworkNotifyPopup();
}

void NetworkConditionChecker::OnSecond(float) {
    ++m_seconds;
    switch (m_condition) {
    case NetworkCondition::Good:
        if (m_seconds >= kGoodSeconds)
            SetCondition(NetworkCondition::Checking);
        break;
    case NetworkCondition::Bad:
        if (m_seconds >= kBadSeconds)
            SetCondition(NetworkCondition::Checking);
        break;
    case NetworkCondition::Checking:
        if (m_seconds < kAnswerSeconds)
            break;
        // Each probe sets m_seconds back to 0, so probes go out at 0, 2 and 4 seconds and Bad
        // follows at 6.
        if (m_probesSent < kProbesPerCheck)
            SendCheckPacket();
        else
            SetCondition(NetworkCondition::Bad);
        break;
    case NetworkCondition::Stopped:
        break;
    }
}

void NetworkConditionChecker::RecvResponse(int64_t sequence) {
    // An answer in Bad or to an older probe is ignored: after probe 8 is sent, one for 7 changes
    // nothing.
    if (m_condition == NetworkCondition::Checking && sequence == m_awaitedSequence)
        SetCondition(NetworkCondition::Good);
}

void NetworkConditionChecker::SendCheckPacket() {
    // Numbers run on across checks, so a late answer from an earlier check cannot match.
    m_awaitedSequence = m_nextSequence++;
    m_seconds = 0;
    ++m_probesSent;
    GetPacketProcessMan()->SP_SV_NETWORK_CONDITION(m_awaitedSequence);
}

void NetworkConditionChecker::CloseAllBadNetworkPopup() {
    if (BadNetworkNotifyPopup::s_instance)
        BadNetworkNotifyPopup::s_instance->closePopup();
    if (BadNetworkReconnectPopup::s_instance)
        BadNetworkReconnectPopup::s_instance->closePopup();
}
