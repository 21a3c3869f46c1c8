/*
 * Wraps the visit of a layer and its children in a scissor whose rectangle is worked out anew at
 * each visit. A change to the rectangle, the layer or its parent therefore shows at the next visit
 * without further calls.
 */
#include "z4render/drawing/CCZ4ClippingLayer.h"

#include "z4render/node/CCZ4Node.h"
#include "z4render/node/CCZ4Rects.h"

using namespace mirel2d;

CCZ4ClippingLayer* CCZ4ClippingLayer::createClippingLayer(const Rect& rect, Node* content) {
    auto* layer = ccz4CreateNode<CCZ4ClippingLayer>();
    if (layer) {
        layer->initClippingRect(rect);
        layer->addChild(content);
    }
    return layer;
}

bool CCZ4ClippingLayer::init() {
    const bool ready = CCZ4Layer::init();
    setIgnoreAnchorPointForPosition(false);
    return ready;
}

void CCZ4ClippingLayer::initClippingRect(const Rect& rect) {
    setClippingRect(rect);
    setContentSize(rect.size);
}

Rect CCZ4ClippingLayer::getWorldClippingRect() const {
    Rect rect = m_clippingRect;
    if (m_adjustPosition)
        rect.origin += getPosition();
    return ccz4UprightWorldRect(getParent(), rect);
}

void CCZ4ClippingLayer::visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t flags) {
    if (!m_clippingEnabled || !isVisible()) {
        CCZ4Layer::visit(renderer, parentTransform, flags);
        return;
    }
    m_scissor.begin(renderer, getGlobalZOrder(), getWorldClippingRect());
    CCZ4Layer::visit(renderer, parentTransform, flags);
    m_scissor.end(renderer);
}
