#pragma once

#include "mirel2d/base/Geometry.h"

/// The measures that screens are laid out by. Not built yet: it only keeps the design size.
class cLayout {
public:
    static void setDesignSize(float width, float height) { s_designSize = {width, height}; }
    static void updateSizeValues() {}

    static inline mirel2d::Size s_designSize;
};
