/*
 * Clips a subtree by queuing a scissor change before and after its commands, each also executed at
 * once so that nested nodes see the current state during the visit.
 */
#include "mirel2d/scene/ClippingRectangleNode.h"

#include "mirel2d/render/Renderer.h"
#include "mirel2d/render/Scissor.h"

namespace mirel2d {

ClippingRectangleNode* ClippingRectangleNode::create(const Rect& region) {
    auto* node = makeAutoreleased<ClippingRectangleNode>();
    node->setClippingRegion(region);
    return node;
}

void ClippingRectangleNode::visit(Renderer* renderer, const Mat4& parentTransform, uint32_t flags) {
    if (!isVisible())
        return;
    // The scissor is also set during the visit, which is how a clipping descendant learns of this one.
    const auto switchTo = [&](const scissor::State& state, CustomCommand& command) {
        command.init(getGlobalZOrder());
        // Captured by value, since the renderer may play the command after the visit has returned.
        command.func = [state] { scissor::setState(state); };
        renderer->addCommand(&command);
        command.execute();
    };
    // Read before narrowing: the end command must restore this state, an outer clipping node's
    // rectangle included.
    const scissor::State outside = scissor::state();
    switchTo(scissor::narrowedTo((parentTransform * getNodeToParentTransform()).transform(m_region)),
             m_beginCommand);
    Node::visit(renderer, parentTransform, flags);
    switchTo(outside, m_endCommand);
}

} // namespace mirel2d
