#pragma once

#include "mirel2d/base/Geometry.h"

namespace mirel2d {

/// The scissor test. Its rectangles are in pixels of the current target (the screen, or the render texture being
/// painted), from the bottom left corner. Every change flushes the quad batch.
namespace scissor {

struct State {
    bool enabled = false;
    Rect rect;
};

/// The pixels in which the world is shown.
Rect screenRect();
/// The whole pixels that a rectangle of the world covers.
Rect fromDesignRect(const Rect& worldRect);

State state();
void setState(const State& state);
/// The state that lets through only what the current one does and what lies in `worldRect`.
State narrowedTo(const Rect& worldRect);

} // namespace scissor
} // namespace mirel2d
