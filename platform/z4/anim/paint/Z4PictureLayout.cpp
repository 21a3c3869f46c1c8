/*
 * Works out how many pixels a shape is painted with along each axis, and how they divide into
 * margins, corners and middle. A PNG is measured from its own pixels, other kinds from their size
 * in units. When the longer side would pass kLongestSide, both axes are measured again at one
 * coarser scale. Boxes alone have their middle squeezed.
 */
#include "z4/anim/paint/Z4PictureLayout.h"

#include "mirel2d/render/Image.h"
#include "z4/anim/paint/Z4Shape.h"

#include <algorithm>
#include <cmath>

namespace {

using Axis = Z4PictureLayout::Axis;

/// How far a blur of 1 can be seen.
constexpr float kBlurReach = 1.5f;
constexpr int kPlainMiddle = 2;
/// A gradient is smooth, so these pixels between two stops stretch to any length.
constexpr int kPixelsPerStop = 24;
/// What rounding up margins and corners can add to a side.
constexpr int kRoundingRoom = 8;

int pixelsFor(float length, float scale) {
    return std::max(static_cast<int>(std::lround(length * scale)), 1);
}

// Rounds up and adds a spare pixel, but leaves 0 at 0, so a plain box with square corners gets no
// margin.
int pixelsAround(float length, float scale) {
    return length > 0 ? static_cast<int>(std::ceil(length * scale)) + 1 : 0;
}

float shadowReach(const Z4Shape& shape) {
    if (!shape.shadow)
        return 0;
    return shape.shadow->blur * kBlurReach +
           std::max(std::abs(shape.shadow->offset.x), std::abs(shape.shadow->offset.y));
}

/// How far ink can lie outside the shape's rectangle.
float marginOf(const Z4Shape& shape) {
    // Small, but above 0, so that pixelsAround leaves room for a smoothed edge.
    constexpr float kSoftEdge = 0.01f;
    constexpr float kLetterOverhang = 0.3f;
    float ink = shape.kind == Z4Shape::Kind::Box && shape.radius == 0 ? 0 : kSoftEdge;
    // Half of a stroke lies outside the outline. Its width is in view units, hence the ratio to
    // the shape's size.
    if (shape.kind == Z4Shape::Kind::Path)
        ink += shape.strokeWidth / 2 *
               std::max(shape.size.width / shape.view.width, shape.size.height / shape.view.height);
    if (shape.kind == Z4Shape::Kind::Text)
        ink += shape.fontSize * kLetterOverhang;
    return ink + shadowReach(shape);
}

int middleFor(const Z4Fill& fill, float mirel2d::Vec2::*along) {
    // A straight gradient that runs across this axis has one colour along it, so it can be
    // squeezed like a plain fill.
    const bool varies = fill.stops.size() > 1 && (fill.radius > 0 || fill.from.*along != fill.to.*along);
    return varies ? kPixelsPerStop * static_cast<int>(fill.stops.size()) : kPlainMiddle;
}

Axis axisOf(const Z4Shape& shape, float length, float mirel2d::Vec2::*along, float scale) {
    Axis axis{scale, pixelsFor(length, scale)};
    axis.painted = axis.full;
    axis.margin = pixelsAround(marginOf(shape), scale);
    if (shape.kind == Z4Shape::Kind::Box) {
        const float edge = std::max(shape.radius, shape.strokeWidth) + (shape.shine ? 1.f : 0.f);
        // At scale 2, a plain box 100 long with radius 10 has full 200, corner 21 and painted 2 x
        // 21 + 2 = 44. Half of `full` is the limit, so that the two corners cannot overlap.
        axis.corner = std::min(pixelsAround(edge + shadowReach(shape), scale), axis.full / 2);
        const int middle = std::max(middleFor(shape.fill, along), middleFor(shape.stroke, along));
        axis.painted = std::min(axis.full, 2 * axis.corner + middle);
    }
    return axis;
}

Z4PictureLayout layoutOfPng(const Z4Shape& shape, float scale) {
    const auto side = static_cast<float>(std::max(shape.png->width(), shape.png->height()));
    scale = std::min(scale, Z4PictureLayout::kLongestSide / side);
    const auto axisFor = [&](int pixels) {
        const int full = pixelsFor(static_cast<float>(pixels), scale);
        return Axis{scale, full, full, static_cast<int>(static_cast<float>(shape.pngCorner) * scale)};
    };
    return {axisFor(shape.png->width()), axisFor(shape.png->height())};
}

} // namespace

Z4PictureLayout Z4PictureLayout::of(const Z4Shape& shape, float scale, float pngScale) {
    if (shape.kind == Z4Shape::Kind::Png)
        return layoutOfPng(shape, pngScale);
    const auto at = [&](float tried) {
        return Z4PictureLayout{axisOf(shape, shape.size.width, &mirel2d::Vec2::x, tried),
                               axisOf(shape, shape.size.height, &mirel2d::Vec2::y, tried)};
    };
    const Z4PictureLayout layout = at(scale);
    if (std::max(layout.x.total(), layout.y.total()) <= kLongestSide)
        return layout;
    // Margins are in units too and shrink with the scale, so one division finds it; kRoundingRoom
    // covers what rounding adds.
    return at((kLongestSide - kRoundingRoom) /
              (std::max(shape.size.width, shape.size.height) + 2 * marginOf(shape)));
}
