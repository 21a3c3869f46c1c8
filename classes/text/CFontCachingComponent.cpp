/*
 * Hands the owning label to the manager on entering and takes the same pointer back on leaving.
 */
#include "text/CFontCachingComponent.h"

#include "text/CCZ4FontEx.h"
#include "text/CFontCachingManager.h"

#include <utility>

CFontCachingComponent* CFontCachingComponent::Create() {
    return mirel2d::makeInitialized<CFontCachingComponent>(&CFontCachingComponent::init);
}

void CFontCachingComponent::onEnter() {
    m_registered = dynamic_cast<CCZ4FontEx*>(getOwner());
    CFontCachingManager::sharedClass()->AddFontCachingComponent(m_registered);
}

void CFontCachingComponent::onExit() {
    // Leaves null behind, so the destructor's repeated call finds no label to erase.
    if (CFontCachingManager* manager = CFontCachingManager::existing())
        manager->RemoveFontCachingComponent(std::exchange(m_registered, nullptr));
}
