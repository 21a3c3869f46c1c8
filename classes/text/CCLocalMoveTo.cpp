/*
 * Slides a scrolling box's text in a straight line from where it is when the action starts to a
 * fixed end point.
 */
#include "text/CCLocalMoveTo.h"

#include "text/CCScrollText.h"

using namespace mirel2d;

CCLocalMoveTo* CCLocalMoveTo::create(float duration, const Vec2& end) {
    return makeInitialized<CCLocalMoveTo>(&CCLocalMoveTo::initWithDuration, duration, end);
}

bool CCLocalMoveTo::initWithDuration(float duration, const Vec2& end) {
    m_end = end;
    return ActionInterval::initWithDuration(duration);
}

void CCLocalMoveTo::startWithTarget(Node* target) {
    ActionInterval::startWithTarget(target);
    // Null for any other node, which leaves update nothing to do. The start is read here, not at
    // creation.
    m_box = dynamic_cast<CCScrollText*>(target);
    if (m_box)
        m_start = m_box->getLocalPosition();
}

void CCLocalMoveTo::update(float progress) {
    if (m_box)
        m_box->setLocalPosition({std::lerp(m_start.x, m_end.x, progress), std::lerp(m_start.y, m_end.y, progress)});
}
