#pragma once

#include "mirel2d/render/CustomCommand.h"
#include "mirel2d/scene/Node.h"
#include "z4/math/Z4ColorB.h"
#include "z4render/node/CCZ4RotateNode.h"

#include <cstdint>

/// Makes any node of the framework and runs its `init`: autoreleased, or null when that fails.
template <class T>
T* ccz4CreateNode() {
    return mirel2d::makeInitialized<T>([](T& node) { return node.init(); });
}

/// The base of the framework's nodes: it draws through a command of its own, and can be turned in three dimensions.
class CCZ4Node : public mirel2d::Node, public CCZ4RotateNode {
public:
    static CCZ4Node* node();
    CCZ4Node();

    /// The node's own colour and opacity, with which a subclass draws.
    Z4ColorB getZ4Color() const { return Z4ColorB::from(getColor(), getOpacity()); }
    virtual void setIsOpacityModifyRGB(bool /*modify*/) {}
    virtual bool getIsOpacityModifyRGB() const { return false; }

    /// Queues the command that calls onDraw.
    void draw(mirel2d::Renderer* renderer, const mirel2d::Mat4& transform, std::uint32_t flags) override;
    /// Draws, when the renderer plays its queue. The base leaves the GL program alone, because using it would cut
    /// the quad batch in two: a subclass that draws with plain GL uses getGLProgram() itself.
    virtual void onDraw(const mirel2d::Mat4& /*transform*/, std::uint32_t /*flags*/) {}

protected:
    mirel2d::CustomCommand m_customCommand;
};
