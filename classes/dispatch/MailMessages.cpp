// The mail box, rewards and free refills.

#include "dispatch/PacketProcessManager.h"

void PacketProcessManager::AddMailHandlers() {}
