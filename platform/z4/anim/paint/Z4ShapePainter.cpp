/*
 * Paints a shape into a canvas as large as its layout's totals and returns the pixels. Fill, shine
 * and stroke are each drawn as coverage into a mask of that size, which colorIn then lays on the
 * picture in a plain colour or a gradient. The shadow comes last, because it is made from what has
 * been painted so far and slid underneath. Outlines are traced in the squeezed box, while
 * gradients go through bandsOf, so that their colours fit once the middle is stretched again.
 */
#include "z4/anim/paint/Z4ShapePainter.h"

#include "mirel2d/render/Image.h"
#include "z4/anim/paint/Z4Canvas.h"
#include "z4/anim/paint/Z4PictureLayout.h"
#include "z4/anim/paint/Z4Shape.h"
#include "z4/font/Z4FontFace.h"
#include "z4/text/Z4StringConvert.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

using mirel2d::Rect;

namespace {

using Axis = Z4PictureLayout::Axis;
using Pattern = std::unique_ptr<cairo_pattern_t, decltype(&cairo_pattern_destroy)>;

constexpr double kQuarterTurn = std::numbers::pi / 2;

/// A run of painted pixels, and how they map to fractions of the whole shape: `shift` + `slope` x pixel.
struct Band {
    // The run includes `from` and stops before `to`; the two are equal when it is empty.
    int from;
    int to;
    double slope;
    double shift;
};

/// Corner, squeezed middle, corner.
std::array<Band, 3> bandsOf(const Axis& axis) {
    // With full 200, margin 2, corner 21 and painted 44, the middle is pixels 23 to 25. A corner
    // pixel covers 0.005 of the shape and a middle pixel 0.395. Neighbouring bands agree where
    // they meet: both give 0.105 at pixel 23 and 0.895 at pixel 25.
    const double pixel = 1.0 / axis.full;
    const int first = axis.margin + axis.corner;
    const int last = axis.margin + axis.painted - axis.corner;
    // Corners that meet leave no middle, and the 1 avoids a division by zero.
    const double squeezed = (axis.full - 2 * axis.corner) * pixel / std::max(last - first, 1);
    return {{{0, first, pixel, -axis.margin * pixel},
             {first, last, squeezed, axis.corner * pixel - first * squeezed},
             {last, axis.total(), pixel, 1 - (axis.margin + axis.painted) * pixel}}};
}

Pattern patternOf(const Z4Fill& fill) {
    const auto [x, y] = fill.from;
    // The points stay fractions of the shape here; colorIn sets the matrix that leads from pixels
    // to them.
    Pattern pattern(fill.radius > 0 ? cairo_pattern_create_radial(x, y, 0, x, y, fill.radius)
                                    : cairo_pattern_create_linear(x, y, fill.to.x, fill.to.y),
                    cairo_pattern_destroy);
    for (const Z4Fill::Stop& stop : fill.stops) {
        const auto [red, green, blue, alpha] = mirel2d::Color4F::from(stop.color);
        cairo_pattern_add_color_stop_rgba(pattern.get(), stop.at, red, green, blue, alpha);
    }
    return pattern;
}

/// Paints in pixels, y downwards: each part of the shape is first drawn as a mask, then coloured.
class ShapePainter {
public:
    // The box has the painted size, not the full one. Either axis could give the scale, since a
    // layout uses the same for both.
    ShapePainter(const Z4Shape& shape, const Z4PictureLayout& layout)
        : m_shape(shape), m_layout(layout), m_scale(layout.x.scale),
          m_box(layout.x.margin, layout.y.margin, layout.x.painted, layout.y.painted),
          m_picture(Z4Canvas::kColor, layout.x.total(), layout.y.total()) {}

    // The order matters: the stroke covers the shine, which covers the body, and the shadow needs
    // all of them.
    std::vector<std::uint8_t> paint() {
        if (m_shape.png)
            paintPng();
        if (!m_shape.fill.stops.empty())
            paintBody();
        if (m_shape.shine)
            paintShine();
        if (!m_shape.stroke.stops.empty())
            paintStroke();
        if (m_shape.shadow)
            paintShadow();
        return m_picture.pixels();
    }

private:
    Z4Canvas newMask() const { return {Z4Canvas::kAlpha, m_layout.x.total(), m_layout.y.total()}; }

    void paintPng() {
        const mirel2d::Image& png = *m_shape.png;
        const Z4Canvas source(Z4Canvas::kColor, png.width(), png.height(), png.bytes().data());
        cairo_scale(m_picture, m_box.size.width / png.width(), m_box.size.height / png.height());
        cairo_set_source_surface(m_picture, source.surface(), 0, 0);
        // Repeats the edge pixels outwards, so that scaling does not blend the border with clear
        // surroundings.
        cairo_pattern_set_extend(cairo_get_source(m_picture), CAIRO_EXTEND_PAD);
        cairo_paint(m_picture);
    }

    void paintBody() {
        const Z4Canvas mask = newMask();
        if (m_shape.kind == Z4Shape::Kind::Text) {
            writeText(mask);
        } else {
            trace(mask, 0);
            cairo_fill(mask);
        }
        colorIn(mask, m_shape.fill);
    }

    /// What stays of the shape when a copy one unit lower is taken away.
    void paintShine() {
        const Z4Canvas mask = newMask();
        trace(mask, 0);
        cairo_fill(mask);
        // The canvas counts y downwards, so this moves the second copy down by one unit, for
        // example 2 pixels at scale 2. DEST_OUT then erases what that copy covers and leaves a
        // thin strip along the upper edges. axisOf adds the same unit to the corners, which keeps
        // the strip out of the part that stretches.
        cairo_translate(mask, 0, m_scale);
        cairo_set_operator(mask, CAIRO_OPERATOR_DEST_OUT);
        trace(mask, 0);
        cairo_fill(mask);
        colorIn(mask, {{{0, *m_shape.shine}}});
    }

    void paintStroke() {
        const Z4Canvas mask = newMask();
        const bool isPath = m_shape.kind == Z4Shape::Kind::Path;
        // A path's stroke is measured in its view: a width of 2 in a view 24 wide, painted 96
        // pixels wide, gives 8 pixels.
        const double width = m_shape.strokeWidth * (isPath ? m_box.size.width / m_shape.view.width : m_scale);
        // Cairo centres a line on its outline. The inset of half the width therefore keeps the
        // stroke of a box or an ellipse inside its edge. A path ignores the inset, and marginOf
        // makes room for the half outside.
        trace(mask, width / 2);
        cairo_set_line_width(mask, width);
        cairo_set_line_cap(mask, CAIRO_LINE_CAP_ROUND);
        cairo_set_line_join(mask, isPath ? CAIRO_LINE_JOIN_ROUND : CAIRO_LINE_JOIN_MITER);
        cairo_stroke(mask);
        colorIn(mask, m_shape.stroke);
    }

    void paintShadow() {
        const Z4Shadow& shadow = *m_shape.shadow;
        Z4Canvas mask = newMask();
        // The mask holds alpha alone, so the picture leaves just its silhouette. The offset's y
        // points upwards, hence the minus.
        cairo_set_source_surface(mask, m_picture.surface(), shadow.offset.x * m_scale, -shadow.offset.y * m_scale);
        cairo_paint(mask);
        mask.blur(shadow.blur / 2 * m_scale);
        // Puts the shadow beneath what is already there. The operator stays set, so anything
        // painted after this would land underneath as well.
        cairo_set_operator(m_picture, CAIRO_OPERATOR_DEST_OVER);
        colorIn(mask, {{{0, shadow.color}}});
    }

    // A plain colour looks the same however it is stretched and needs one pass. A gradient is laid
    // on in up to nine tiles, one for each crossing of a row band and a column band, as each has
    // its own mapping.
    void colorIn(const Z4Canvas& mask, const Z4Fill& fill) {
        if (fill.stops.size() == 1) {
            m_picture.setColor(fill.stops.front().color);
            cairo_mask_surface(m_picture, mask.surface(), 0, 0);
            return;
        }
        const Pattern pattern = patternOf(fill);
        for (const Band& row : bandsOf(m_layout.y)) {
            for (const Band& column : bandsOf(m_layout.x)) {
                if (row.from == row.to || column.from == column.to)
                    continue;
                // Cairo's pattern matrix leads from pixels to pattern points. The y terms are
                // turned round because fractions count upwards and rows downwards.
                const cairo_matrix_t toFractions{column.slope, 0, 0, -row.slope, column.shift, 1 - row.shift};
                cairo_pattern_set_matrix(pattern.get(), &toFractions);
                cairo_set_source(m_picture, pattern.get());
                cairo_rectangle(m_picture, column.from, row.from, column.to - column.from, row.to - row.from);
                cairo_clip(m_picture);
                cairo_mask_surface(m_picture, mask.surface(), 0, 0);
                // Clips add up in Cairo, so without this reset the next tile would meet the old
                // clip and come out empty.
                cairo_reset_clip(m_picture);
            }
        }
    }

    /// The outline of a path, or that of a box or an ellipse `inset` pixels inside its edge.
    void trace(cairo_t* cairo, double inset) const {
        cairo_save(cairo);
        cairo_translate(cairo, m_box.minX(), m_box.minY());
        if (m_shape.kind == Z4Shape::Kind::Path) {
            tracePath(cairo);
        } else {
            // Cairo refuses a scale of 0 and stays in an error state afterwards, so a stroke wider
            // than the shape still leaves a sliver to trace.
            constexpr double kThinnest = 0.01;
            const double width = std::max(m_box.size.width - 2 * inset, kThinnest);
            const double height = std::max(m_box.size.height - 2 * inset, kThinnest);
            cairo_translate(cairo, inset, inset);
            if (m_shape.kind == Z4Shape::Kind::Ellipse) {
                // A unit box with radius 0.5 is a circle, and the scale draws it out to the
                // ellipse.
                cairo_scale(cairo, width, height);
                traceBox(cairo, 1, 1, 0.5);
            } else {
                // The radius shrinks with the inset, so the traced corner keeps the same centre as
                // the outer one: 20 pixels with an inset of 2 gives 18.
                traceBox(cairo, width, height,
                         std::clamp(m_shape.radius * m_scale - inset, 0.0, std::min(width, height) / 2));
            }
        }
        // The transform is undone but the path remains, so a stroke that follows has its width in
        // pixels even around an ellipse.
        cairo_restore(cairo);
    }

    // Starts at the lower right and goes round clockwise as seen. Cairo joins the end of an arc to
    // the start of the next with a line, which makes the sides.
    static void traceBox(cairo_t* cairo, double width, double height, double radius) {
        cairo_arc(cairo, width - radius, height - radius, radius, 0, kQuarterTurn);
        cairo_arc(cairo, radius, height - radius, radius, kQuarterTurn, 2 * kQuarterTurn);
        cairo_arc(cairo, radius, radius, radius, 2 * kQuarterTurn, 3 * kQuarterTurn);
        cairo_arc(cairo, width - radius, radius, radius, 3 * kQuarterTurn, 4 * kQuarterTurn);
        cairo_close_path(cairo);
    }

    void tracePath(cairo_t* cairo) const {
        cairo_scale(cairo, m_box.size.width / m_shape.view.width, m_box.size.height / m_shape.view.height);
        for (const auto& [kind, to, controls] : m_shape.path.steps) {
            if (kind == Z4Path::Step::kMove)
                cairo_move_to(cairo, to.x, to.y);
            else if (kind == Z4Path::Step::kLine)
                cairo_line_to(cairo, to.x, to.y);
            else if (kind == Z4Path::Step::kCurve)
                cairo_curve_to(cairo, controls[0].x, controls[0].y, controls[1].x, controls[1].y, to.x, to.y);
            else
                cairo_close_path(cairo);
        }
    }

    /// One line whose capitals stand in the middle of the box's height.
    void writeText(cairo_t* mask) const {
        // Without the font the mask stays empty, and so no text appears.
        const auto face = Z4FontFace::load(m_shape.fontFile);
        if (!face)
            return;
        const std::u32string text = Z4StringConvert::Utf8ToUtf32(m_shape.text);
        const float size = m_shape.fontSize * m_scale;
        const auto steps = [](float pixels) { return static_cast<int>(pixels * Z4GlyphRaster::kSteps); };
        float width = 0;
        for (const char32_t character : text)
            width += face->glyph(character).advance * size;

        // The anchor shares out the free width: text 60 wide in a box of 100 starts 20 in at an
        // anchor of 0.5. The baseline lies half a capital's height below the middle and is
        // rounded, so that the letters stand on a whole row.
        float pen = m_box.minX() + (m_box.size.width - width) * m_shape.textAnchor;
        const float baseline = std::round(m_box.center().y + face->capHeight() * size / 2);
        for (const char32_t character : text) {
            const Z4FontFace::Glyph glyph = face->glyph(character);
            // The letter is placed on a whole column, and the rest of the pen's position goes to
            // the rasteriser, so spacing is not rounded to pixels.
            const float column = std::floor(pen);
            const Z4GlyphBitmap ink = face->rasterise(glyph.index, {steps(size), steps(size), steps(pen - column)});
            // A blank has no ink but still moves the pen.
            if (!ink.coverage.empty()) {
                const Z4Canvas letter(Z4Canvas::kAlpha, ink.width, ink.height, ink.coverage.data());
                cairo_mask_surface(mask, letter.surface(), column + ink.left, baseline - ink.top);
            }
            pen += glyph.advance * size;
        }
    }

    const Z4Shape& m_shape;
    const Z4PictureLayout& m_layout;
    float m_scale;
    Rect m_box;
    Z4Canvas m_picture;
};

} // namespace

std::vector<std::uint8_t> z4PaintShape(const Z4Shape& shape, const Z4PictureLayout& layout) {
    return ShapePainter(shape, layout).paint();
}
