#pragma once

#include "mirel2d/base/Color.h"
#include "mirel2d/base/Geometry.h"
#include "mirel2d/base/Mat4.h"

/// Lines and outlines, drawn through the quad batch. Call them from a draw command.
namespace mirel2d::primitives {

void drawLine(const Mat4& transform, Vec2 from, Vec2 to, float width, const Color4F& color);
/// The outline lies inside the rectangle, so that one around the whole screen can be seen.
void drawRectOutline(const Mat4& transform, const Rect& rect, const Color4F& color, float width = 1);

} // namespace mirel2d::primitives
