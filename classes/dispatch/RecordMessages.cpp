// Game records, problems and study courses.

#include "dispatch/PacketProcessManager.h"

void PacketProcessManager::AddRecordHandlers() {}
