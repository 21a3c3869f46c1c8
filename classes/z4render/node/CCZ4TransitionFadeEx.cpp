/*
 * Extends the midpoint of a fade, where the scenes change places, with the release of what the
 * outgoing scene still holds.
 */
#include "z4render/node/CCZ4TransitionFadeEx.h"

#include "z4/res/Z4ResManager.h"

using namespace mirel2d;

namespace {

/// Of the picture that a sliding transition lays over its scenes.
constexpr int kSlideCoverTag = static_cast<int>(0xFADEFADF);

} // namespace

CCZ4TransitionFadeEx* CCZ4TransitionFadeEx::transitionWithDuration(float seconds, Scene* incoming,
                                                                   const Color3B& color) {
    return makeInitialized<CCZ4TransitionFadeEx>(&TransitionFade::initWithDuration, seconds, incoming, color);
}

void CCZ4TransitionFadeEx::hideOutShowIn() {
    // Runs before the base class swaps the scenes.
    getOutScene()->cleanup();
    TransitionFade::hideOutShowIn();
    // The cover is found by its tag, as this class holds no pointer to it.
    getOutScene()->removeChildByTag(kSlideCoverTag, false);
    Z4ResManager::Singleton()->ReleaseSpriteTextureInImageRetainMode("");
}
