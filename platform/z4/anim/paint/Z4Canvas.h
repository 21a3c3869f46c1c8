#pragma once

#include "z4/math/Z4ColorB.h"

#include <cairo.h>

#include <cstdint>
#include <vector>

/// A Cairo surface with its context, transparent at first.
class Z4Canvas {
public:
    enum Format { kColor = CAIRO_FORMAT_ARGB32, kAlpha = CAIRO_FORMAT_A8 };

    Z4Canvas(Format format, int width, int height);
    /// With these pixels, top row first: premultiplied R, G, B, A, or one byte of alpha.
    Z4Canvas(Format format, int width, int height, const std::uint8_t* pixels);
    ~Z4Canvas();
    Z4Canvas(const Z4Canvas&) = delete;
    Z4Canvas& operator=(const Z4Canvas&) = delete;

    /// Lets a canvas be passed to Cairo's drawing functions.
    operator cairo_t*() const { return m_context; }
    cairo_surface_t* surface() const { return m_surface; }

    void setColor(Z4ColorB color);
    /// Softens an alpha canvas, much as a Gaussian of that deviation in pixels would.
    void blur(float deviation);
    /// Of a colour canvas: premultiplied R, G, B, A, top row first.
    std::vector<std::uint8_t> pixels() const;

private:
    std::uint8_t* row(int y) const;

    int m_width;
    int m_height;
    cairo_surface_t* m_surface;
    cairo_t* m_context;
};
