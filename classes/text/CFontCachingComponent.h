#pragma once

#include "mirel2d/scene/Component.h"

class CCZ4FontEx;

/// Keeps its label registered with `CFontCachingManager` while it is in the running scene.
class CFontCachingComponent : public mirel2d::Component {
public:
    static constexpr const char* COMPONENT_NAME = "FontCachingComponent";

    static CFontCachingComponent* Create();
    CFontCachingComponent() { setName(COMPONENT_NAME); }
    ~CFontCachingComponent() override { CFontCachingComponent::onExit(); }

    void onEnter() override;
    void onExit() override;

private:
    CCZ4FontEx* m_registered = nullptr;
};
