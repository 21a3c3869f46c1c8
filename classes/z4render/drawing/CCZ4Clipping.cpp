/*
 * Builds the command pair that narrows the scissor and later restores it, and tests touches
 * against the nearest enclosing clipping layer.
 */
#include "z4render/drawing/CCZ4Clipping.h"

#include "mirel2d/render/CustomCommand.h"
#include "mirel2d/render/Scissor.h"
#include "z4render/drawing/CCZ4ClippingLayer.h"

using namespace mirel2d;

bool ccz4MakeScissorRenderCommand(CustomCommand& begin, CustomCommand& end,
                                  const std::function<Rect()>& worldRect) {
    // Both captures are evaluated here, not when the commands run. Were `begin` run before `end`
    // is made, `end` would restore the narrowed scissor.
    begin.func = [inside = scissor::narrowedTo(worldRect())] { scissor::setState(inside); };
    end.func = [outside = scissor::state()] { scissor::setState(outside); };
    return true;
}

bool ccz4TouchOfClippingArea(const Node* node, const Touch* touch) {
    if (!node || !touch)
        return false;
    for (Node* ancestor = node->getParent(); ancestor; ancestor = ancestor->getParent()) {
        if (auto* clipping = dynamic_cast<CCZ4ClippingLayer*>(ancestor))
            return clipping->getWorldClippingRect().contains(touch->getLocation());
    }
    return true;
}
