#pragma once

#include <cstdint>
#include <vector>

struct Z4PictureLayout;
struct Z4Shape;

/// The pixels of a shape, as many as the layout's totals: premultiplied R, G, B, A, top row first.
std::vector<std::uint8_t> z4PaintShape(const Z4Shape& shape, const Z4PictureLayout& layout);
