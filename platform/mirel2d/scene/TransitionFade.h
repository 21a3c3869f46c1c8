#pragma once

#include "mirel2d/scene/TransitionScene.h"

namespace mirel2d {

/// Fades the old scene into a colour, and the colour into the new scene.
class TransitionFade : public TransitionScene {
public:
    /// Tag of the colour layer, a child at z-order 2.
    static constexpr int kVeilTag = static_cast<int>(0xFADEFADE);

    bool initWithDuration(float seconds, Scene* incoming, const Color3B& color);

    /// Calls the virtual hideOutShowIn() at the midpoint.
    void onEnter() override;

private:
    Color4B m_fadeColor;
};

} // namespace mirel2d
