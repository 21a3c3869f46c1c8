/*
 * Records the quads that a text source renders and replays them into the quad batch. update
 * chooses the raster scale and records when the text, that scale or the atlas generation has
 * changed; draw records again only if the atlas was emptied in between. While recording, the
 * source drives the sink methods, which keep a matrix stack, a colour and a texture and complete a
 * quad at every fourth corner.
 */
#include "z4/font/Z4TextMesh.h"

#include "mirel2d/base/Director.h"
#include "mirel2d/render/Renderer.h"
#include "z4/font/Z4GlyphAtlas.h"
#include "z4/gl/Z4DrawCounters.h"

#include <cmath>
#include <cstdint>
#include <utility>

using mirel2d::Mat4;
using mirel2d::Vec2;

namespace {

/// A text that grows is stretched up to this factor.
constexpr float kMostStretched = 2;
constexpr int kMostRecordingTries = 6;

/// What a matrix does to the plane that texts lie in.
struct Placement {
    Vec2 scale;
    Vec2 origin;
    bool upright;
};

// The scale is the length of each transformed axis, so a quarter turn keeps its scale but is not
// upright. Mirrored, tilted and perspective matrices are not upright either.
Placement placementOf(const Mat4& matrix) {
    const auto& m = matrix.m;
    const float w = std::abs(m[15]);
    const Vec2 scale{std::hypot(m[0], m[1]) / w, std::hypot(m[4], m[5]) / w};
    constexpr float kTiny = 1e-4f;
    const bool flat = m[3] == 0 && m[7] == 0 && m[15] == 1;
    return {scale,
            {m[12], m[13]},
            flat && m[0] > 0 && m[5] > 0 && std::abs(m[1]) < kTiny * m[0] && std::abs(m[4]) < kTiny * m[5]};
}

Vec2 times(Vec2 a, Vec2 b) {
    return {a.x * b.x, a.y * b.y};
}

Vec2 pixelsPerWorldUnit() {
    return mirel2d::Renderer::instance().getTarget().pixelsPerUnit();
}

bool isLarger(Vec2 a, Vec2 b, float factor) {
    return a.x > b.x * factor || a.y > b.y * factor;
}

// Tested both ways to allow for rounding: 1000 and 1000.1 are the same, 1000 and 1000.3 are not.
bool isSame(Vec2 a, Vec2 b) {
    return !isLarger(a, b, 1.0002f) && !isLarger(b, a, 1.0002f);
}

/// Moves the origin to the nearest corner of a pixel.
Mat4 snapped(Mat4 transform) {
    const Vec2 origin = mirel2d::Renderer::instance().getTarget().snapped(transform.transform(Vec2()));
    transform.m[12] = origin.x;
    transform.m[13] = origin.y;
    return transform;
}

} // namespace

Z4TextMesh::Z4TextMesh(Source source) : m_source(std::move(source)) {}

void Z4TextMesh::clear() {
    m_quads.clear();
    m_valid = false;
    m_matrix = Mat4();
    m_savedMatrices.clear();
    m_color = {0, 0, 0, 255};
    m_texture = nullptr;
    m_cornerCount = 0;
}

bool Z4TextMesh::isCurrent() const {
    return m_valid && m_atlasGeneration == Z4GlyphAtlas::instance().generation();
}

bool Z4TextMesh::followScale(const Mat4& transform) {
    const Vec2 own = pixelsPerWorldUnit();
    const Vec2 scale = times(placementOf(transform).scale, own);
    // Zero, infinite and NaN scales stop here, before they can spoil the remembered state.
    if (!std::isnormal(scale.x) || !std::isnormal(scale.y))
        return false;
    // Between frames and not drawings: a window draws a changed frame twice.
    const std::uint64_t frame = mirel2d::Director::getInstance()->getTotalFrames();
    // A zero m_lastScale means never followed, so the first drawing counts as being at rest.
    if (m_lastScale != Vec2() && m_lastScale != scale)
        m_resizedInFrame = frame;
    m_lastScale = scale;

    const bool rests = m_resizedInFrame != frame;
    // Growing from 1 to 1.5 only stretches the recording; the next frame at 1.5 finds the text at
    // rest and renders it at 1.5. Shrinking keeps the finer glyphs until then.
    if (rests ? isSame(scale, m_pixelsPerUnit) : !isLarger(scale, m_pixelsPerUnit, kMostStretched))
        return true;
    // What grows mostly ends up at the target's own scale.
    m_pixelsPerUnit = rests || isLarger(scale, own, kMostStretched) ? scale : own;
    m_valid = false;
    return true;
}

void Z4TextMesh::update(const Mat4& transform) {
    if (followScale(transform) && !isCurrent())
        record();
}

void Z4TextMesh::record() {
    const Z4GlyphAtlas& atlas = Z4GlyphAtlas::instance();
    m_rasterScale = m_pixelsPerUnit;
    // An atlas that fills up halfway takes the first glyphs with it. When that happens twice, the text alone is too
    // much for it and has to be coarser.
    for (int tries = 1; tries <= kMostRecordingTries; ++tries) {
        clear();
        m_atlasGeneration = atlas.generation();
        const bool complete = m_source(*this);
        // An unchanged generation proves that all the quads point into the same filling of the
        // atlas.
        if (complete && m_atlasGeneration == atlas.generation())
            break;
        // These quads may hold texture coordinates of glyphs that are gone.
        m_quads.clear();
        if (!complete)
            break;
        if (tries > 1)
            m_rasterScale = m_rasterScale * 0.5f;
    }
    m_atlasGeneration = atlas.generation();
    // Set even when nothing could be recorded, so that a failing source or an oversized text is
    // not tried again every frame.
    m_valid = true;
}

void Z4TextMesh::draw(const Mat4& transform) {
    // Another text may have filled the atlas since the update.
    if (!m_quads.empty() && m_atlasGeneration != Z4GlyphAtlas::instance().generation())
        record();

    const Placement placement = placementOf(transform);
    // Snapping suits only text whose texels match pixels; stretched, turned or coarsened text
    // keeps its exact place.
    const bool pixelTrue = placement.upright && isSame(times(placement.scale, pixelsPerWorldUnit()), m_rasterScale);
    const Mat4 placed = pixelTrue ? snapped(transform) : transform;
    mirel2d::QuadBatch& batch = mirel2d::QuadBatch::instance();
    for (const Quad& quad : m_quads)
        batch.addQuad(quad.texture, placed, quad.corners);
    ftglCountDrawn(0, static_cast<int>(m_quads.size() * 4));
}

// A font scaled by 0.5 at a raster scale of 3 is told 1.5 pixels per unit.
Z4PixelGrid Z4TextMesh::FTGlyphRender_PixelGrid() const {
    const Placement placement = placementOf(m_matrix);
    return {times(placement.scale, m_rasterScale), times(placement.origin, m_rasterScale), placement.upright};
}

void Z4TextMesh::FTGlyphRender_Vertex3fTexCoord2f(float x, float y, float /*z*/, float s, float t) {
    // The matrix is applied now, so later changes to it leave recorded corners alone.
    m_corners[m_cornerCount++] = {m_matrix.transform(Vec2{x, y}), {s, t}, m_color};
    if (m_cornerCount < m_corners.size())
        return;
    m_cornerCount = 0;
    // Fully transparent quads are dropped, going by the colour at the last corner.
    if (m_color.a != 0)
        m_quads.push_back({m_texture, m_corners});
}

void Z4TextMesh::Z4FontRender_Push() {
    m_savedMatrices.push_back(m_matrix);
}

void Z4TextMesh::Z4FontRender_Pop() {
    if (m_savedMatrices.empty())
        return;
    m_matrix = m_savedMatrices.back();
    m_savedMatrices.pop_back();
}

void Z4TextMesh::Z4FontRender_TextColor(float r, float g, float b, float a) {
    m_color = mirel2d::Color4F{r, g, b, a}.toBytes();
}

// Multiplied on the right, so the newest transform acts on the points first, as in OpenGL.
void Z4TextMesh::Z4FontRender_MultMatrix(const Mat4* matrix) {
    if (matrix)
        m_matrix = m_matrix * *matrix;
}

void Z4TextMesh::Z4FontRender_Scale(float x, float y, float z) {
    m_matrix = m_matrix * Mat4::scaling(x, y, z);
}

void Z4TextMesh::Z4FontRender_Translate(float x, float y, float z) {
    m_matrix = m_matrix * Mat4::translation(x, y, z);
}
