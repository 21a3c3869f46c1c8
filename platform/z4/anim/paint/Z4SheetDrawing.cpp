/*
 * Turns the pieces of a sheet into textured quads for the engine's batch. For each piece,
 * SheetDrawer fetches the picture from the atlas, moves its edges onto whole pixels where it is
 * shown unscaled, and cuts it into slices so that corners keep their size. The slices go through
 * addQuad, which settles the blending and trims them to the clips in s_clips. That stack is shared
 * by all sheets, so a clip holds for whatever is drawn between its push and its pop.
 */
#include "z4/anim/paint/Z4SheetDrawing.h"

#include "mirel2d/render/QuadBatch.h"
#include "mirel2d/render/Renderer.h"
#include "mirel2d/render/Texture.h"
#include "z4/anim/XDrawState.h"
#include "z4/anim/Z4Sheet.h"
#include "z4/anim/paint/Z4Picture.h"
#include "z4/gl/Z4DrawCounters.h"

#include <algorithm>
#include <cmath>
#include <vector>

using mirel2d::QuadBatch;
using mirel2d::Rect;
using mirel2d::Texture;
using mirel2d::Vec2;
using mirel2d::Vertex;

namespace {

using Axis = Z4PictureLayout::Axis;
using Quad = std::array<Vertex, 4>;

constexpr float kTiny = 1e-3f;

// All of these apply at once. Each goes round counterclockwise, so that its inside lies left of
// its edges, as cutAlong expects.
std::vector<std::array<Vec2, 4>> s_clips;

// Above 0 when `b` points to the left of `a`, and 0 when they are parallel.
float cross(Vec2 a, Vec2 b) {
    return a.x * b.y - a.y * b.x;
}

/// The part of a convex polygon that lies left of the line from `a` to `b`.
std::vector<Vertex> cutAlong(const std::vector<Vertex>& polygon, Vec2 a, Vec2 b) {
    // Walks round the edges, keeps the corners on the inner side or on the line, and adds a point
    // where an edge crosses it. The result is convex again, and empty when nothing is left.
    std::vector<Vertex> kept;
    for (size_t i = 0; i < polygon.size(); ++i) {
        const Vertex& from = polygon[i];
        const Vertex& to = polygon[(i + 1) % polygon.size()];
        const float fromSide = cross(b - a, from.position - a);
        const float toSide = cross(b - a, to.position - a);
        if (fromSide >= 0)
            kept.push_back(from);
        if ((fromSide >= 0) != (toSide >= 0)) {
            // The sides have different signs here, so the divisor is not 0. With 3 and -1 the
            // crossing lies 3/4 of the way along. The colour needs no mixing, since all corners of
            // a quad share one.
            const float share = fromSide / (fromSide - toSide);
            kept.push_back({from.position + (to.position - from.position) * share,
                            from.texCoord + (to.texCoord - from.texCoord) * share, from.color});
        }
    }
    return kept;
}

void addQuad(const Texture* texture, const XDrawState& state, const Quad& quad) {
    const mirel2d::Mat4& transform = state.transform;
    const mirel2d::BlendFunc asked{static_cast<GLenum>(state.effect.blendSource),
                                   static_cast<GLenum>(state.effect.blendDestination)};
    // Painted pixels are premultiplied, so a state that holds just the default blend gets the one
    // that suits them.
    const mirel2d::BlendFunc blend = asked == mirel2d::BlendFunc{} ? mirel2d::kBlendPremultiplied : asked;
    z4CountDrawn(0, quad.size());
    if (s_clips.empty())
        return QuadBatch::instance().addQuad(texture, transform, quad, blend);
    std::vector<Vertex> polygon(quad.begin(), quad.end());
    // Clips are in the space after the sheet's matrix and before the state's transform, which is
    // where the corners are at this point.
    for (const auto& clip : s_clips) {
        for (size_t i = 0; i < clip.size(); ++i)
            polygon = cutAlong(polygon, clip[i], clip[(i + 1) % clip.size()]);
    }
    // A convex polygon splits into a fan around its first corner: five corners give three
    // triangles, and fewer than three give none.
    for (size_t i = 2; i < polygon.size(); ++i)
        QuadBatch::instance().addTriangles(texture, transform, std::array{polygon[0], polygon[i - 1], polygon[i]},
                                           blend);
}

/// A piece's extent along one axis of its sheet.
struct Span {
    float from;
    float to;
    float stretch; ///< What the matrix does to lengths along it.

    /// Moves the ends onto whole pixels, a point lying at `shift` + `slope` x its coordinate.
    void snap(float slope, float shift, int pixels) {
        // With slope 2 and shift 0.3, an end at 5 lies at 10.3 and moves to 10, which is 4.85 in
        // the sheet. A given `pixels` fixes the length; otherwise the far end is rounded by
        // itself, so that pieces sharing an edge still meet. The length stays at least one pixel.
        const float first = std::round(shift + slope * from);
        const float last = pixels > 0 ? first + static_cast<float>(pixels) : std::round(shift + slope * to);
        from = (first - shift) / slope;
        to = (std::max(last, first + 1) - shift) / slope;
    }

    /// By how much the corners must shrink to fit.
    float cornerFit(const Axis& axis) const {
        // A length of 10 at stretch 1 and scale 2 has 20 pixels for two corners of 21, which gives
        // 20 / 42, about 0.48. A result above 1 means there is room to spare.
        return axis.corner == 0 ? 1 : (to - from) * stretch * axis.scale / static_cast<float>(2 * axis.corner);
    }
};

/// Where a picture is cut along one axis: in the sheet, and in its own pixels.
struct Cuts {
    // One or three; `at` and `pixel` use one entry more than that.
    int slices;
    std::array<float, 4> at;
    std::array<float, 4> pixel;
};

Cuts cutsOf(const Span& span, const Axis& axis, float fit) {
    const auto margin = static_cast<float>(axis.margin);
    const auto corner = static_cast<float>(axis.corner);
    const auto total = static_cast<float>(axis.total());
    if (axis.corner == 0) {
        // Without corners the picture stretches as a whole, and its margin along with it.
        const float beyond = margin * (span.to - span.from) / static_cast<float>(axis.painted);
        // A hard edge must not blend with the clear pixels around the picture.
        const float inset = axis.margin == 0 ? 0.5f : 0;
        return {1, {span.from - beyond, span.to + beyond}, {inset, total - inset}};
    }
    // The sheet length of one corner pixel. Dividing by the stretch cancels what the matrix will
    // do: at scale 2 and stretch 4 a corner of 21 pixels takes 2.625 units, which the matrix
    // brings to 10.5, its painted size.
    const float unit = fit / (axis.scale * span.stretch);
    return {
        3,
        {span.from - margin * unit, span.from + corner * unit, span.to - corner * unit, span.to + margin * unit},
        {0, margin + corner, total - margin - corner, total}};
}

/// Draws the pieces of one sheet.
class SheetDrawer {
public:
    SheetDrawer(const Mat3& matrix, Z4ColorB color, const XDrawState& state)
        : m_matrix(matrix), m_color(z4Modulate(color, state.effect.color)), m_state(state),
          m_stretch(stretchOf(matrix)) {
        const auto& m = state.transform.m;
        // The flat part of the 4 x 4 transform. Products apply from left to right, so m_toPixels
        // goes from the sheet through the matrix and the node to the world, and from there to the
        // viewport's pixels.
        const Mat3 node{{m[0], m[1], 0, m[4], m[5], 0, m[12], m[13], 1}};
        const mirel2d::RenderTarget& target = mirel2d::Renderer::instance().getTarget();
        const Vec2 pixelScale{target.viewport.size.width / target.world.size.width,
                              target.viewport.size.height / target.world.size.height};
        m_zoom = stretchOf(node);
        m_toPixels = matrix * node * Mat3::MakeTranslate(-target.world.origin) * Mat3::MakeScale(pixelScale);
    }

    void draw(const Z4Sheet::Piece& piece) const {
        // Later steps divide by the stretch. Written this way round, the test also turns away "not
        // a number".
        if (!(m_stretch.x > kTiny && m_stretch.y > kTiny))
            return;
        const Z4Shape& shape = piece.picture->shape();
        const bool stretches = shape.kind == Z4Shape::Kind::Box || shape.png;
        // Slices deal with the matrix's stretch for boxes and PNGs, so the node's zoom alone
        // decides their detail. Other shapes are enlarged by both.
        const Vec2 zoom = stretches ? m_zoom : Vec2{m_zoom.x * m_stretch.x, m_zoom.y * m_stretch.y};
        const Z4ArtAtlas::Entry& entry = piece.picture->inAtlas(shape.png ? 1 : detailFor(zoom));

        Span across{piece.rect.minX(), piece.rect.maxX(), m_stretch.x};
        Span up{piece.rect.minY(), piece.rect.maxY(), m_stretch.y};
        if (showsAsPainted(zoom)) {
            // When a painted pixel matches a screen pixel, the length is held at the painted one,
            // so that rounding cannot stretch the picture by a pixel.
            const bool exact = !stretches && std::abs(m_toPixels.m[0] - entry.layout.x.scale) < kTiny &&
                               std::abs(m_toPixels.m[4] - entry.layout.y.scale) < kTiny;
            across.snap(m_toPixels.m[0], m_toPixels.m[6], exact ? entry.layout.x.full : 0);
            up.snap(m_toPixels.m[4], m_toPixels.m[7], exact ? entry.layout.y.full : 0);
        }
        // Both axes take the smaller fit, so that round corners stay round when there is room
        // along one axis alone.
        const float fit = std::min({1.f, across.cornerFit(entry.layout.x), up.cornerFit(entry.layout.y)});
        announce(*entry.texture);
        addSlices(entry, cutsOf(across, entry.layout.x, fit), cutsOf(up, entry.layout.y, fit));
    }

private:
    // The lengths of the matrix's two axes, which turning it does not change.
    static Vec2 stretchOf(const Mat3& matrix) {
        return {std::hypot(matrix.m[0], matrix.m[1]), std::hypot(matrix.m[3], matrix.m[4])};
    }

    /// A little enlargement, such as a bounce, is not worth a second painting.
    static int detailFor(Vec2 zoom) {
        constexpr float kTolerated = 1.25f;
        const float most = std::max(zoom.x, zoom.y);
        // A zoom of 1.25 still uses detail 1, 2.5 uses 2, and anything larger uses 4.
        return most <= kTolerated ? 1 : most <= 2 * kTolerated ? 2 : 4;
    }

    /// Upright and unscaled: then it is sharpest on whole pixels.
    bool showsAsPainted(Vec2 zoom) const {
        const float* m = m_toPixels.m;
        return m[1] == 0 && m[3] == 0 && m[0] > 0 && m[4] > 0 && (zoom - Vec2{1, 1}).length() < kTiny;
    }

    /// Asking for a texture's name ends the batch, so the listener hears only of changes.
    void announce(const Texture& texture) const {
        // Shared by all drawers, so a texture that carries over from one sheet to the next is not
        // announced again.
        static const Texture* last = nullptr;
        if (!m_state.textureListener || last == &texture)
            return;
        last = &texture;
        m_state.textureListener->bindTexture(false, texture.name(), 0);
    }

    void addSlices(const Z4ArtAtlas::Entry& entry, const Cuts& across, const Cuts& up) const {
        // Texture rows count downwards and cuts count upwards, so pixels are taken off from the
        // bottom: with the corner at 100 and a total of 48, pixel 0 lies at 148 and pixel 48 at
        // 100.
        const Vec2 bottomLeft = entry.corner + Vec2{0, static_cast<float>(entry.layout.y.total())};
        const Vec2 texel{1.f / entry.texture->width(), 1.f / entry.texture->height()};
        const auto vertex = [&](int column, int row) {
            const Vec2 pixel = bottomLeft + Vec2{across.pixel[column], -up.pixel[row]};
            return Vertex{m_matrix.Transform({across.at[column], up.at[row]}),
                          {pixel.x * texel.x, pixel.y * texel.y},
                          m_color};
        };
        // Neighbouring slices compute their common corners from the same cuts, so no gap opens
        // between them.
        for (int y = 0; y < up.slices; ++y) {
            for (int x = 0; x < across.slices; ++x)
                addQuad(entry.texture, m_state,
                        {vertex(x, y), vertex(x + 1, y), vertex(x + 1, y + 1), vertex(x, y + 1)});
        }
    }

    const Mat3& m_matrix;
    Z4ColorB m_color;
    const XDrawState& m_state;
    Vec2 m_stretch; ///< The matrix's scale, which corners resist.
    Vec2 m_zoom;    ///< The node's scale, which they follow.
    Mat3 m_toPixels;
};

} // namespace

void z4DrawSheet(const Z4Sheet& sheet, const Mat3& matrix, Z4ColorB color, const XDrawState& state) {
    if (color.a == 0)
        return;
    const SheetDrawer drawer(matrix, color, state);
    // Pieces are added in the sheet's order, so later ones lie over earlier ones.
    for (const Z4Sheet::Piece& piece : sheet.pieces)
        drawer.draw(piece);
}

void z4PushSheetClip(const std::array<Vec2, 4>& quad) {
    // The cross product of the diagonals is above 0 for a quad that goes round counterclockwise
    // and 0 for one without area.
    const float turn = cross(quad[2] - quad[0], quad[3] - quad[1]);
    if (turn == 0) {
        // Edges of no length would cut nothing; a square gone round clockwise has no inside.
        s_clips.push_back({{{0, 0}, {0, 1}, {1, 1}, {1, 0}}});
        // Even an empty quad puts an entry on the stack, so that its pop does not remove an outer
        // clip.
        return;
    }
    s_clips.push_back(quad);
    if (turn < 0)
        std::ranges::reverse(s_clips.back());
}

void z4PopSheetClip() {
    if (!s_clips.empty())
        s_clips.pop_back();
}
