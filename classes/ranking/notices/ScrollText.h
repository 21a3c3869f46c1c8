#pragma once

#include "z4/text/TextView.h"
#include "z4render/node/CCZ4Layer.h"

#include <array>

namespace mirel2d {
class CCZ4Font;
}

/// A marquee: two copies of one line that run through a layer from right to left.
class ScrollText : public CCZ4Layer {
public:
    /// Takes the labels from their parents and becomes a child of the host, whose size is its window. False when
    /// any of the three is null.
    bool Init(mirel2d::Node* host, mirel2d::CCZ4Font* first, mirel2d::CCZ4Font* second, Utf8View text);

private:
    void Scroll(float seconds);

    std::array<mirel2d::CCZ4Font*, 2> m_labels{};
    float m_startX = 0;
    float m_leftLimit = 0;
    float m_gap = 0;
};
