#pragma once

#include "mirel2d/render/Image.h"

/// A stone on its piece of the board. Empty without its art.
mirel2d::Image paintAppIcon();
