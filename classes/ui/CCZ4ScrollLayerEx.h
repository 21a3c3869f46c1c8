#pragma once

#include "z4render/CCZ4ScrollLayer.h"

/// The list of the game's screens. Not built yet: it has only what the layouts call.
class CCZ4ScrollLayerEx : public CCZ4ScrollLayer {
public:
    /// Moves the window up by the rectangle's y and gives it the rectangle's size.
    void resizeScroll(const Rect& rect) {
        updateClippingRect({getClippingRect().origin + Vec2{0, rect.origin.y}, rect.size});
    }
    void updateItemPosition() { updateItem(); }
};
