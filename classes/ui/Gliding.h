#pragma once

// How popups and banners come into view: quickly at first, and settling softly.

#include "mirel2d/actions/Ease.h"
#include "mirel2d/actions/NodeActions.h"
#include "mirel2d/scene/Node.h"

/// Upwards by that height, or downwards by a negative one.
inline mirel2d::FiniteTimeAction* glideBy(float height, float seconds) {
    return mirel2d::Ease::create(mirel2d::Curve::ExponentialOut, mirel2d::MoveBy::create(seconds, {0, height}));
}

inline void glideIntoPlace(mirel2d::Node& node, float startHeight, float seconds) {
    node.setPositionY(node.getPositionY() + startHeight);
    node.runAction(glideBy(-startHeight, seconds));
}

/// A window falls from above the screen to where it stands now.
inline void dropIntoPlace(mirel2d::Node& window) {
    glideIntoPlace(window, 800, 1);
}

/// A sheet at the foot of the screen comes up from under its edge.
inline void riseIntoPlace(mirel2d::Node& sheet) {
    glideIntoPlace(sheet, -250, 0.5f);
}
