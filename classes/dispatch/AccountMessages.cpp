// The first set-up, the nickname and the deletion of the account.

#include "dispatch/PacketProcessManager.h"

void PacketProcessManager::AddAccountHandlers() {}
