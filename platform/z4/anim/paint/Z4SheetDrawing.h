#pragma once

#include "z4/math/Mat3.h"
#include "z4/math/Z4ColorB.h"

#include <array>

struct XDrawState;
struct Z4Sheet;

/// Puts a sheet's quads into the engine's batch. Boxes keep their corners however `matrix` stretches them; the
/// state's transform scales everything alike.
void z4DrawSheet(const Z4Sheet& sheet, const Mat3& matrix, Z4ColorB color, const XDrawState& state);

/// Until the matching pop, sheets are cut to a convex quad, given in order around it in the space that `matrix`
/// leads to.
void z4PushSheetClip(const std::array<mirel2d::Vec2, 4>& quad);
void z4PopSheetClip();
