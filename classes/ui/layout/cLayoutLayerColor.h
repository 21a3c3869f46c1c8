#pragma once

#include "mirel2d/scene/LayerColor.h"

/// A clear overlay for checking layouts on a device: it draws the design guide over its scene.
class cLayoutLayerColor : public mirel2d::LayerColor {
public:
    static cLayoutLayerColor* create();

protected:
    void onDraw(const mirel2d::Mat4& transform, std::uint32_t flags) override;
};

/// Outlines the screen in red, the device's safe area in green, the design in blue, and in yellow, just inside it,
/// the safe area that layouts go by. Call it from a draw command.
void drawSimplaGameDesignGuide();
