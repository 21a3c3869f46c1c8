#pragma once

#include "mirel2d/scene/TransitionScene.h"

namespace mirel2d {

class ActionInterval;

/// Slides the new scene in over the old one, slowing down; from the left unless overridden.
class TransitionSlideIn : public TransitionScene {
public:
    void onEnter() override;
    void onExit() override;

protected:
    /// Puts the incoming scene where its movement starts.
    virtual void placeScenes();
    /// A new action that takes the incoming scene to its place within the duration.
    virtual ActionInterval* createMovement();
};

} // namespace mirel2d
