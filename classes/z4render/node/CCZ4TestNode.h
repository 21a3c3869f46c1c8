#pragma once

#include "z4render/node/CCZ4Node.h"

#include <cstdint>

/// A development aid: draws a white square from (200, 200) to (400, 400) of its own space.
class CCZ4TestNode : public CCZ4Node {
public:
    void onDraw(const mirel2d::Mat4& transform, std::uint32_t flags) override;
};
