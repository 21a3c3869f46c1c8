#pragma once

#include "mirel2d/base/Color.h"
#include "mirel2d/base/Geometry.h"
#include "mirel2d/base/Mat4.h"

/// Outlines, drawn through the quad batch. Call them from a draw command.
namespace mirel2d::primitives {

/// The outline lies inside the rectangle, so that one around the whole screen can be seen.
void drawRectOutline(const Mat4& transform, const Rect& rect, const Color4F& color, float width = 1);

} // namespace mirel2d::primitives
