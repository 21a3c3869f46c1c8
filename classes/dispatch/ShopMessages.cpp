// Money, items, purchases and premium service.

#include "dispatch/PacketProcessManager.h"

void PacketProcessManager::AddShopHandlers() {}
