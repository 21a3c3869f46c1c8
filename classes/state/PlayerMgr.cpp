#include "state/PlayerMgr.h"

#include "state/ClientChannelMgr.h"
#include "state/ClientPaidServiceLogic.h"
#include "state/ZurivPremiumClient.h"

LastPlaySettings* PlayerMgr::GetPlaySetLastData() {
    return GetClientChannelMgr()->IsSpeedServer() ? &m_lastSpeedPlay : &m_lastPlay;
}

// PENDING(state): the bodies that call the facade and the dispatcher follow with their headers.
ZurivPremiumClient::~ZurivPremiumClient() = default;
void ZurivPremiumClient::StartTimer() {}
void ClientPaidServiceLogic::CallBack_LackMoney(eNewSubscriptType) {}
