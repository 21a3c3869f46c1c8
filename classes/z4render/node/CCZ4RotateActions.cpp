/*
 * Turns a node in three dimensions, over time or at once, through the rotation interface that
 * CCZ4Node inherits. The factories store the parameters in the action, and the node is looked up
 * by type whenever the action starts or updates, so a target of another type is simply passed
 * over. The rotation itself lives in the node, which the actions read and write.
 */
#include "z4render/node/CCZ4RotateActions.h"

#include "z4render/node/CCZ4Node.h"

using namespace mirel2d;

namespace {

// The cast goes to CCZ4Node because the rotation class is not itself a Node; the result then
// converts to that base, and null stays null.
CCZ4RotateNode* rotateNodeOf(Node* target) {
    return dynamic_cast<CCZ4Node*>(target);
}

} // namespace

CCZ4ActRotateTo* CCZ4ActRotateTo::actionWithDuration(float duration, const Vec3& radians) {
    return makeInitialized<CCZ4ActRotateTo>(&CCZ4ActRotateTo::initWithDuration, duration, radians);
}

bool CCZ4ActRotateTo::initWithDuration(float duration, const Vec3& radians) {
    m_to = radians;
    return ActionInterval::initWithDuration(duration);
}

void CCZ4ActRotateTo::startWithTarget(Node* target) {
    ActionInterval::startWithTarget(target);
    // The start is read here and not at creation, so the turn begins from whatever rotation the
    // node has by then.
    if (const CCZ4RotateNode* node = rotateNodeOf(target))
        m_from = node->getRadian();
}

void CCZ4ActRotateTo::update(float progress) {
    // Each axis is interpolated by itself, with no search for the shorter way round: from 1 to 3
    // radians, progress 0.25 gives 1.5.
    if (CCZ4RotateNode* node = rotateNodeOf(m_target))
        node->setRadian(m_from + (m_to - m_from) * progress);
}

CCZ4ActRotateBy* CCZ4ActRotateBy::create(float duration, const Vec3& delta) {
    return makeInitialized<CCZ4ActRotateBy>(&CCZ4ActRotateBy::initWithDuration, duration, delta);
}

bool CCZ4ActRotateBy::initWithDuration(float duration, const Vec3& delta) {
    m_delta = delta;
    return ActionInterval::initWithDuration(duration);
}

// Progress is ignored, so the total depends on the number of updates: a delta of 0.1 over 30 of
// them turns by 3 radians.
void CCZ4ActRotateBy::update(float) {
    if (CCZ4RotateNode* node = rotateNodeOf(m_target))
        node->setRadian(node->getRadian() + m_delta);
}

CCZ4InstRotateSetRadian* CCZ4InstRotateSetRadian::create(const Vec3& radians) {
    return makeInitialized<CCZ4InstRotateSetRadian>(&CCZ4InstRotateSetRadian::initWithRadian, radians);
}

bool CCZ4InstRotateSetRadian::initWithRadian(const Vec3& radians) {
    m_radians = radians;
    return true;
}

void CCZ4InstRotateSetRadian::startWithTarget(Node* target) {
    ActionInstant::startWithTarget(target);
    if (CCZ4RotateNode* node = rotateNodeOf(target))
        node->setRadian(m_radians);
}

CCZ4InstRotateSetAxis* CCZ4InstRotateSetAxis::actionWithPosition(const Vec2& pivot, bool moveEye) {
    return makeInitialized<CCZ4InstRotateSetAxis>(&CCZ4InstRotateSetAxis::initWithPosition, pivot, moveEye);
}

bool CCZ4InstRotateSetAxis::initWithPosition(const Vec2& pivot, bool moveEye) {
    m_pivot = pivot;
    m_moveEye = moveEye;
    return true;
}

void CCZ4InstRotateSetAxis::startWithTarget(Node* target) {
    ActionInstant::startWithTarget(target);
    if (CCZ4RotateNode* node = rotateNodeOf(target))
        node->setAXIS(m_pivot.x, m_pivot.y, m_moveEye);
}
