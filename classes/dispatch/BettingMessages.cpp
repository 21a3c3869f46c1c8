// Bets, the lotto and win rates.

#include "dispatch/PacketProcessManager.h"

#include "dispatch/Messages.h"
#include "dispatch/OwnRequest.h"

void PacketProcessManager::AddBettingHandlers() {}

void PacketProcessManager::REQ_SV_FINALBATTLEBET_INFO(int lines) {
    auto request = ownRequest<ProtoMSG::REQ_SV_FINALBATTLEBET_INFO>();
    request.set_line_num(lines);
    sendToGameServer(MsgId::REQ_SV_FINALBATTLEBET_INFO, request);
}
