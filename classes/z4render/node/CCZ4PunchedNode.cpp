/*
 * Draws one hidden sprite up to four times, each time clipped to a strip beside the hole. The hole
 * is either fixed by setPunchedRect or worked out again at each draw from a followed node. The
 * strips are cut in onDraw, when the queued command runs, from the hole that is stored by then.
 */
#include "z4render/node/CCZ4PunchedNode.h"

#include "z4/anim/Z4Sprite.h"
#include "z4render/sprite/CCZ4Sprite.h"

using namespace mirel2d;

CCZ4PunchedNode* CCZ4PunchedNode::nodeWithFile(const char* path) {
    return makeInitialized<CCZ4PunchedNode>(&CCZ4PunchedNode::initWithFile, path);
}

template <class Select>
CCZ4PunchedNode* CCZ4PunchedNode::showing(const char* path, Select select) {
    CCZ4PunchedNode* node = nodeWithFile(path);
    if (node) {
        select(*node->m_cover);
        node->m_cover->aniMakeContentToCenter();
    }
    return node;
}

CCZ4PunchedNode* CCZ4PunchedNode::nodeWithSheet(const char* path, int sheetNo) {
    return showing(path, [=](CCZ4Sprite& cover) { cover.setSheet(sheetNo); });
}

CCZ4PunchedNode* CCZ4PunchedNode::nodeWithScene(const char* path, int sceneNo) {
    return showing(path, [=](CCZ4Sprite& cover) { cover.setScene(sceneNo, false); });
}

CCZ4PunchedNode* CCZ4PunchedNode::nodeWithSceneName(const char* path, const char* name) {
    return showing(path, [=](CCZ4Sprite& cover) { cover.setSceneWithName(name, false); });
}

bool CCZ4PunchedNode::initWithFile(const char* path) {
    if (!path || m_cover)
        return false;
    m_cover = CCZ4Sprite::spriteWithFile(path);
    if (!m_cover)
        return false;
    // Hidden, so that the scene does not draw it whole, hole included; onDraw calls it directly
    // instead.
    m_cover->setVisible(false);
    addChild(m_cover);
    return true;
}

void CCZ4PunchedNode::setContentSize(const Size& size) {
    CCZ4Node::setContentSize(size);
    if (!m_cover)
        return;
    // Measures the art chosen at this moment, so the sheet or scene must be picked before the size
    // is set. Art of 100 by 50 in a size of 300 by 200 is scaled by 3 and 4; an empty side counts
    // as 1 to avoid dividing by zero.
    const Size art = m_cover->getBoundingRect(m_cover->getDrawingType(), m_cover->getDrawingNo(), 0, false).size;
    m_cover->setNativeScale(
        {size.width / (art.width > 0 ? art.width : 1), size.height / (art.height > 0 ? art.height : 1)});
    m_cover->aniMakeContentToCenter();
    m_cover->setPosition(size.center());
}

void CCZ4PunchedNode::setPunchedRect(const Rect& hole) {
    m_hole = hole;
    // Stops following a node, which would otherwise overwrite this hole at the next draw.
    m_punchedNode.reset();
}

void CCZ4PunchedNode::updatePunchedRect() {
    const Node* parent = m_punchedNode->getParent();
    const Rect box = m_punchedNode->getBoundingBox();
    // The box is in the parent's space, so it goes through world space into this node's. Without a
    // parent it counts as world space already.
    m_hole = getWorldToNodeTransform().transform(parent ? parent->getNodeToWorldTransform().transform(box) : box);
}

void CCZ4PunchedNode::draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) {
    if (!m_cover)
        return;
    if (m_punchedNode) {
        updatePunchedRect();
        m_cover->setOpacity(m_punchedNode->getOpacity());
        m_cover->setColor(m_punchedNode->getColor());
    }
    CCZ4Node::draw(renderer, transform, flags);
}

void CCZ4PunchedNode::onDraw(const Mat4& transform, std::uint32_t flags) {
    const auto drawStrip = [&](float left, float bottom, float right, float top) {
        // A hole that reaches an edge leaves no strip on that side.
        if (left >= right || bottom >= top)
            return;
        Z4Sprite::PushClipper({left, bottom}, {right, bottom}, {left, top}, {right, top});
        m_cover->onDraw(transform, flags);
        Z4Sprite::PopClipper();
    };
    const auto [width, height] = getContentSize();
    const Vec2 low = m_hole.origin;
    const Vec2 high = low + Vec2{m_hole.size.width, m_hole.size.height};
    // The strips below and above take the full width, those at the sides just the hole's height,
    // so none overlap and translucent art is not laid on twice. In an area of 100 by 80, a hole at
    // (20, 10) of 30 by 40 leaves y 0 to 10, y 50 to 80, and between them x 0 to 20 and x 50 to
    // 100.
    drawStrip(0, 0, width, low.y);
    drawStrip(0, high.y, width, height);
    drawStrip(0, low.y, low.x, high.y);
    drawStrip(high.x, low.y, width, high.y);
}
