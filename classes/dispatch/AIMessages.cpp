// The game against the AI, and hints.

#include "dispatch/PacketProcessManager.h"

void PacketProcessManager::AddAIHandlers() {}
