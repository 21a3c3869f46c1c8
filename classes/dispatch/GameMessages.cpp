// What the players of an online game tell each other.

#include "dispatch/PacketProcessManager.h"

void PacketProcessManager::AddGameHandlers() {}
