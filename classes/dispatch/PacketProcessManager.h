#pragma once

#include "cSingleton.h"
#include "mirel2d/base/Ref.h"

/// Hands each received message to its handlers, and sends the requests.
/// Not built yet: it is only released at shutdown.
class PacketProcessManager : public mirel2d::Ref, public cRefSingleton<PacketProcessManager> {};

inline PacketProcessManager* GetPacketProcessMan() {
    return PacketProcessManager::sharedClass();
}
