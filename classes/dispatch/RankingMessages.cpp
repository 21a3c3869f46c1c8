// The monthly rankings and their rewards.

#include "dispatch/PacketProcessManager.h"

void PacketProcessManager::AddRankingHandlers() {}
