// Bets, the lotto and win rates.

#include "dispatch/PacketProcessManager.h"

void PacketProcessManager::AddBettingHandlers() {}
