/*
 * Hands each registration to the packet dispatcher under the owner's pointer, and that pointer is
 * later the key for taking them all back.
 */
#include "dispatch/Registrations.h"

#include "dispatch/PacketProcessManager.h"

void Registrations::add(int id, FrameHandler handler) {
    GetPacketProcessMan()->AddPPFunc(id, m_owner, std::move(handler));
}

void Registrations::clearMessages() {
    // existing() may give null; then there is nothing to remove.
    if (PacketProcessManager* dispatcher = PacketProcessManager::existing())
        dispatcher->RemovePPFunc(m_owner);
}

void Registrations::clear() {
    clearMessages();
    mirel2d::NotificationCenter::getInstance()->removeAllObservers(m_owner);
}
