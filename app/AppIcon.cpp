/*
 * Draws the first argument's sprite sheet centred on an offscreen canvas of 128 by 128 pixels and
 * reads the result back as an image.
 */
#include "AppIcon.h"

#include "mirel2d/render/Renderer.h"
#include "mirel2d/scene/RenderTexture.h"
#include "z4render/sprite/CCZ4Sprite.h"

using namespace mirel2d;

Image paintAppIcon() {
    constexpr int kSide = 128;
    CCZ4Sprite* art = CCZ4Sprite::spriteSheetWithFile("spr/app_icon.z4spr", 1);
    const auto canvas = makeRef<RenderTexture>();
    if (!art || !canvas->initWithPixels({kSide, kSide}, kSide, kSide))
        return {};
    art->setPosition(kSide / 2.f, kSide / 2.f);
    // Cleared to zero alpha, so whatever the art leaves uncovered stays transparent.
    canvas->beginWithClear(0, 0, 0, 0);
    art->visit(&Renderer::instance(), Mat4(), 0);
    canvas->end();
    return canvas->newImage();
}
