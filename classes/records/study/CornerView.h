#pragma once

#include "mirel2d/base/Geometry.h"
#include "rules/Navigation.h"

class BoardLayerBase;

/// Scales and moves a board so that a window at its parent's origin shows the corner that a problem keeps to, at
/// that scale; or else the whole board, as large as fits.
void showViewPart(BoardLayerBase& board, ViewPart part, mirel2d::Size window, float cornerScale);
