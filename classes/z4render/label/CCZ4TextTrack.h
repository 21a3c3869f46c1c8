#pragma once

// From the look that a text track describes to that of a label.

#include "z4render/label/CCZ4Font.h"

#include <cstdint>

struct XTRACK_TEXT;

mirel2d::CCZ4Font::TextAlignment ccz4TextTrackAlignment(std::uint8_t horizontal);
mirel2d::CCZ4Font::VertAlignment ccz4TextTrackVertAlignment(std::uint8_t vertical);
/// Sets colour, outline, shadow and underline, and lays the label out in the box.
void ccz4ApplyTextTrack(mirel2d::CCZ4Font& label, const XTRACK_TEXT& track, const mirel2d::Size& box);
