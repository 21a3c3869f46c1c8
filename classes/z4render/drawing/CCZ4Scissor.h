#pragma once

#include "mirel2d/base/Geometry.h"
#include "mirel2d/render/CustomCommand.h"

namespace mirel2d {
class Renderer;
}

/// The two commands with which a node clips what it visits between `begin` and `end`.
///
/// Each is run at once as well as queued, which is how a clipping descendant learns of this rectangle.
class CCZ4Scissor {
public:
    void begin(mirel2d::Renderer* renderer, float globalZOrder, const mirel2d::Rect& worldRect);
    void end(mirel2d::Renderer* renderer);

private:
    mirel2d::CustomCommand m_begin;
    mirel2d::CustomCommand m_end;
};
