#pragma once

// Reading and touching the board view that is on the stage.

#include "mirel2d/base/Geometry.h"
#include "rules/Stone.h"

class BoardLayerBase;

/// The one that is drawn last. Throws when there is none.
BoardLayerBase& shownBoard();
/// Where a point of that board lies in the world, to tap or to look at.
mirel2d::Vec2 crossing(tagPOINTTTYPE point);
/// The colours that it shows, laid out as a rule board's.
ByteGrid shownStones();
