#pragma once

#include "mirel2d/scene/TransitionFade.h"

/// A fade through a colour that lets go of the old scene's timers, actions and spare textures at its midpoint.
class CCZ4TransitionFadeEx : public mirel2d::TransitionFade {
public:
    static CCZ4TransitionFadeEx* transitionWithDuration(float seconds, mirel2d::Scene* incoming,
                                                        const mirel2d::Color3B& color);
    void hideOutShowIn() override;
};
