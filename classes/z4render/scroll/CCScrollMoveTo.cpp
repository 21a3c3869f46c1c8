/*
 * Moves a scroll layer's container in a straight line to a fixed position and lets the layer
 * choose its visible items anew at each step.
 */
#include "z4render/scroll/CCScrollMoveTo.h"

#include "z4render/scroll/CCZ4ScrollLayer.h"

using namespace mirel2d;

CCScrollMoveTo* CCScrollMoveTo::create(float duration, const Vec2& end) {
    return makeInitialized<CCScrollMoveTo>(&CCScrollMoveTo::initWithDuration, duration, end);
}

bool CCScrollMoveTo::initWithDuration(float duration, const Vec2& end) {
    m_end = end;
    return ActionInterval::initWithDuration(duration);
}

void CCScrollMoveTo::startWithTarget(Node* target) {
    ActionInterval::startWithTarget(target);
    m_layer = dynamic_cast<CCZ4ScrollLayer*>(target);
    // Read at the start and not in create(), since the container may move in between.
    if (m_layer && m_layer->getContainer())
        m_start = m_layer->getContainer()->getPosition();
}

void CCScrollMoveTo::update(float progress) {
    if (!m_layer)
        return;
    if (Node* container = m_layer->getContainer())
        container->setPosition(m_start + (m_end - m_start) * progress);
    m_layer->updateItemVisible();
}
