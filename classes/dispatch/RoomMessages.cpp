// The way into a room and out of it, its users and its chat.

#include "dispatch/PacketProcessManager.h"

void PacketProcessManager::AddRoomHandlers() {}
