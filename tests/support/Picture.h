#pragma once

#include "mirel2d/base/Color.h"
#include "mirel2d/base/Geometry.h"
#include "mirel2d/base/WorldFit.h"
#include "mirel2d/render/Image.h"

#include <iosfwd>
#include <string>

/// What the screen showed, asked about in world units (y upwards), so that a test reads the same at any frame size.
class Picture {
public:
    /// How far a colour component may be off and still count as the same.
    static constexpr int kTolerance = 3;

    Picture(mirel2d::Image image, const mirel2d::WorldFit& fit);

    /// The colour at a point of the world; transparent outside the picture.
    mirel2d::Color4B at(mirel2d::Vec2 point) const;
    /// The part that shows a rectangle of the world. It is still asked in world units.
    Picture region(const mirel2d::Rect& rect) const;

    /// The share of the pixels, 0 to 1, that have this colour.
    double shareOf(mirel2d::Color4B color, int tolerance = kTolerance) const;
    /// The rectangle of the world around all pixels of this colour, or of any other; empty when there are none.
    mirel2d::Rect boundsOf(mirel2d::Color4B color, int tolerance = kTolerance) const;
    mirel2d::Rect boundsOfAllBut(mirel2d::Color4B background, int tolerance = kTolerance) const;
    /// The share of the pixels, 0 to 1, that differ; 1 for a picture of another size.
    double differenceFrom(const Picture& other, int tolerance = kTolerance) const;

    /// The pixels themselves, from the top left corner.
    const mirel2d::Image& image() const { return m_image; }
    /// Writes shots/NAME.png in the build folder, for people to look at.
    const Picture& save(const std::string& name) const;

private:
    mirel2d::Rect bounds(mirel2d::Color4B color, int tolerance, bool alike) const;

    mirel2d::Image m_image;
    mirel2d::WorldFit m_fit;
    mirel2d::Vec2 m_corner; ///< where the image's first pixel is on the screen
};

/// Whether no component differs by more than the tolerance.
bool isNear(mirel2d::Color4B a, mirel2d::Color4B b, int tolerance = Picture::kTolerance);

namespace mirel2d {
// How failed expectations show these.
void PrintTo(const Color4B& color, std::ostream* out);
void PrintTo(const Rect& rect, std::ostream* out);
} // namespace mirel2d
