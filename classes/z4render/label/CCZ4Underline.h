#pragma once

#include "z4render/node/CCZ4Node.h"

#include <utility>
#include <vector>

/// The bars under a label's text. It is a child of the label and fades with it.
class CCZ4Underline : public CCZ4Node {
public:
    struct Bar {
        mirel2d::Rect rect;
        mirel2d::Color4B color;
    };

    explicit CCZ4Underline(std::vector<Bar> bars) : m_bars(std::move(bars)) {}

    const std::vector<Bar>& getBars() const { return m_bars; }
    void onDraw(const mirel2d::Mat4& transform, std::uint32_t flags) override;

private:
    std::vector<Bar> m_bars;
};
