#pragma once

#include "mirel2d/base/Geometry.h"

#include <cstdint>

namespace mirel2d {
struct Mat4;
class Texture;
} // namespace mirel2d

/// How the coordinates that a glyph is drawn in lie on the screen: pixel = origin + scale x point.
struct Z4PixelGrid {
    mirel2d::Vec2 scale{1, 1};
    mirel2d::Vec2 origin;
    bool upright = true; ///< False when turned or mirrored: `origin` means nothing then.
};

/// Takes the quads of rendered glyphs.
class Z4GlyphRenderer {
public:
    virtual ~Z4GlyphRenderer() = default;

    /// Asked before each glyph, which is then rasterised for exactly these pixels.
    virtual Z4PixelGrid FTGlyphRender_PixelGrid() const = 0;
    virtual void FTGlyphRender_BindTexture(const mirel2d::Texture* texture) = 0;
    /// Every four vertices between begin and end are a quad; what is left over is dropped.
    virtual void FTGlyphRender_Begin() = 0;
    virtual void FTGlyphRender_Vertex3fTexCoord2f(float x, float y, float z, float s, float t) = 0;
    virtual void FTGlyphRender_End() = 0;
};

/// Records a text: glyphs, and the colour and transform that hold for those that follow.
class Z4FontRenderI : public Z4GlyphRenderer {
public:
    virtual void Z4FontRender_Push() = 0;
    virtual void Z4FontRender_Pop() = 0;
    /// Components from 0 to 1, straight alpha.
    virtual void Z4FontRender_TextColor(float r, float g, float b, float a) = 0;
    virtual void Z4FontRender_MultMatrix(const mirel2d::Mat4* matrix) = 0;
    virtual void Z4FontRender_Scale(float x, float y, float z) = 0;
    virtual void Z4FontRender_Translate(float x, float y, float z) = 0;
    /// What follows lies above what came before.
    virtual void Z4FontRender_addZorder() = 0;
};

/// A label that keeps colour and transform itself while a font renders its text.
class Z4FontRenderInterface {
public:
    virtual ~Z4FontRenderInterface() = default;

    virtual void Z4FontUniformTextColor(float r, float g, float b, float a) = 0;
    virtual void Z4FontMultMatrix(const mirel2d::Mat4* matrix) = 0;
    virtual void Z4FontScale(float x, float y, float z) = 0;
    virtual void Z4FontTranslate(float x, float y, float z) = 0;
    virtual void Z4FontPushTransform() = 0;
    virtual void Z4FontPopTransform() = 0;
    /// Where the glyphs go.
    virtual Z4GlyphRenderer& Z4FontGlyphRenderer() = 0;
};
