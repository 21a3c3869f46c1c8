#pragma once

struct Z4Shape;

/// How a shape lies in the pixels painted for it. A box is painted with its middle squeezed, since drawing
/// stretches the middle anyway: a card as large as the screen costs little more than its four corners.
struct Z4PictureLayout {
    /// No picture has a longer side; a shape that would is painted more coarsely.
    static constexpr int kLongestSide = 2000;

    struct Axis {
        float scale = 1; ///< Pixels for one unit.
        int full = 0;    ///< The shape's length in pixels.
        int painted = 0; ///< That length with the middle squeezed.
        int corner = 0;  ///< Pixels at each end that never stretch.
        int margin = 0;  ///< Pixels beyond each end, for shadows and soft edges.

        int total() const { return painted + 2 * margin; }
    };

    /// For a screen of `scale` pixels a unit. A PNG has its own pixels, times `pngScale`.
    static Z4PictureLayout of(const Z4Shape& shape, float scale, float pngScale);

    Axis x;
    Axis y;
};
