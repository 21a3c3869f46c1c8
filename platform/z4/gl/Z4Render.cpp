/*
 * Connects the glyph rasteriser with the engine's labels, and undoes this at the end.
 */
#include "z4/gl/Z4Render.h"

#include "z4/anim/paint/Z4ArtAtlas.h"
#include "z4/font/Z4FontFace.h"
#include "z4/font/Z4GlyphAtlas.h"
#include "z4/font/Z4LabelPainter.h"

Z4Render* Z4Render::Singleton() {
    static Z4Render render;
    return &render;
}

bool Z4Render::Initialize() {
    m_initialized = Z4FontFace::startRasteriser();
    if (m_initialized)
        mirel2d::LabelPainter::setFactory(&Z4LabelPainter::create);
    return m_initialized;
}

void Z4Render::Cleanup() {
    // Withdrawn before the caches go, so that no new label painter is made from here on.
    mirel2d::LabelPainter::setFactory({});
    Z4FontFace::dropCache();
    // Also raises the generation, which makes surviving text meshes record again.
    Z4GlyphAtlas::instance().reset();
    Z4ArtAtlas::instance().reset();
    m_initialized = false;
}
