// Friends, one-to-one chat and notes.

#include "dispatch/PacketProcessManager.h"

void PacketProcessManager::AddCommunityHandlers() {}
