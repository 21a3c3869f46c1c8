#pragma once

#include "mirel2d/render/CustomCommand.h"
#include "mirel2d/scene/Node.h"

namespace mirel2d {

/// Shows only that part of its children which lies in a rectangle of its own space. Such nodes nest. The rectangle
/// stays upright on the screen, and a descendant with another global z-order is not clipped.
class ClippingRectangleNode : public Node {
public:
    static ClippingRectangleNode* create(const Rect& region);

    void setClippingRegion(const Rect& region) { m_region = region; }
    const Rect& getClippingRegion() const { return m_region; }

    void visit(Renderer* renderer, const Mat4& parentTransform, uint32_t flags) override;

private:
    Rect m_region;
    CustomCommand m_beginCommand;
    CustomCommand m_endCommand;
};

} // namespace mirel2d
