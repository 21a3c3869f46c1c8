// Challenges, invitations, automatic matching and position estimates.

#include "dispatch/PacketProcessManager.h"

void PacketProcessManager::AddMatchingHandlers() {}
