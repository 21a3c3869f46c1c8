/*
 * Instant actions switch the visibility of the node, and interval actions lead its position,
 * scale, rotation, opacity or colour from a start value to an end value. startWithTarget must run
 * before update, because it records the start value that update mixes from. MoveTo and RotateTo
 * only work out an offset or a turn at the start and leave the updates to MoveBy and RotateBy.
 * Progress may lie outside 0 to 1 under an elastic easing; the geometric actions follow it, the
 * byte values are clamped.
 */
#include "mirel2d/actions/NodeActions.h"

#include "mirel2d/scene/Node.h"

#include <algorithm>
#include <cmath>

namespace mirel2d {
namespace {

constexpr float kFullTurn = 360.0f;

/// Limited to a byte's range, which an overshooting easing would leave.
std::uint8_t mixByte(std::uint8_t from, std::uint8_t to, float progress) {
    // Clamping has to come before the cast, as converting a float that does not fit a byte is
    // undefined. From 0 to 255, progress 1.2 gives 306 and is held at 255, while 0.5 gives 127.5
    // and becomes 127.
    return static_cast<std::uint8_t>(std::clamp(std::lerp(float(from), float(to), progress), 0.0f, 255.0f));
}

} // namespace

Show* Show::create() {
    return makeAutoreleased<Show>();
}

void Show::update(float) {
    m_target->setVisible(true);
}

Hide* Hide::create() {
    return makeAutoreleased<Hide>();
}

void Hide::update(float) {
    m_target->setVisible(false);
}

MoveBy* MoveBy::create(float duration, const Vec2& offset) {
    return makeAutoreleased<MoveBy>(duration, offset);
}

void MoveBy::startWithTarget(Node* target) {
    ActionInterval::startWithTarget(target);
    m_from = m_lastSet = target->getPosition();
}

void MoveBy::update(float progress) {
    // Whatever moved the node since the last update shifts the start. With an offset of 100 from
    // 0, progress 0.5 sets 50; if something then pushes the node to 60, the start becomes 10, and
    // progress 0.6 sets 70.
    m_from = m_from + (m_target->getPosition() - m_lastSet);
    m_lastSet = m_from + m_offset * progress;
    m_target->setPosition(m_lastSet);
}

MoveTo* MoveTo::create(float duration, const Vec2& position) {
    return makeAutoreleased<MoveTo>(duration, position);
}

void MoveTo::startWithTarget(Node* target) {
    MoveBy::startWithTarget(target);
    // Worked out anew at each start, so a repeated action leads to the same place from wherever
    // the node is. Movement from elsewhere during the run still adds up, and the node then ends
    // that far from m_to.
    m_offset = m_to - target->getPosition();
}

ScaleTo* ScaleTo::create(float duration, float scale) {
    return create(duration, scale, scale);
}

ScaleTo* ScaleTo::create(float duration, float scaleX, float scaleY) {
    return makeAutoreleased<ScaleTo>(duration, Vec2{scaleX, scaleY});
}

void ScaleTo::startWithTarget(Node* target) {
    ActionInterval::startWithTarget(target);
    m_from = {target->getScaleX(), target->getScaleY()};
}

void ScaleTo::update(float progress) {
    // std::lerp does not clamp, so an overshoot carries over: from 1 to 2, progress 1.35 gives
    // 2.35.
    m_target->setScaleX(std::lerp(m_from.x, m_to.x, progress));
    m_target->setScaleY(std::lerp(m_from.y, m_to.y, progress));
}

RotateBy* RotateBy::create(float duration, float degrees) {
    return makeAutoreleased<RotateBy>(duration, degrees);
}

void RotateBy::startWithTarget(Node* target) {
    ActionInterval::startWithTarget(target);
    m_from = target->getRotation();
}

void RotateBy::update(float progress) {
    // Counted from the start value each time, so unlike in MoveBy, a rotation set by others
    // meanwhile is overwritten.
    m_target->setRotation(m_from + m_turn * progress);
}

RotateTo* RotateTo::create(float duration, float degrees) {
    return makeAutoreleased<RotateTo>(duration, degrees);
}

void RotateTo::startWithTarget(Node* target) {
    RotateBy::startWithTarget(target);
    // The remainder lies between -180 and 180. From 350 to 10 the difference is -340, which
    // becomes a turn of 20.
    m_turn = std::remainder(m_to - m_from, kFullTurn);
    // Shifts the start by whole turns, so that the action ends on m_to itself: here it runs from
    // -10 to 10, not from 350 to 370.
    m_from = m_to - m_turn;
}

FadeTo* FadeTo::create(float duration, std::uint8_t opacity) {
    return makeAutoreleased<FadeTo>(duration, opacity);
}

void FadeTo::startWithTarget(Node* target) {
    ActionInterval::startWithTarget(target);
    m_fromOpacity = target->getOpacity();
}

void FadeTo::update(float progress) {
    m_target->setOpacity(opacityAt(progress));
}

std::uint8_t FadeTo::opacityAt(float progress) const {
    return mixByte(m_fromOpacity, m_toOpacity, progress);
}

void TintTo::startWithTarget(Node* target) {
    ActionInterval::startWithTarget(target);
    m_fromColor = target->getColor();
}

void TintTo::update(float progress) {
    m_target->setColor(colorAt(progress));
}

Color3B TintTo::colorAt(float progress) const {
    // Each component is mixed and clamped on its own.
    return {mixByte(m_fromColor.r, m_toColor.r, progress), mixByte(m_fromColor.g, m_toColor.g, progress),
            mixByte(m_fromColor.b, m_toColor.b, progress)};
}

} // namespace mirel2d
