/*
 * Converts the elapsed seconds of a timed action into the progress that its update shows.
 */
#include "mirel2d/actions/Action.h"

namespace mirel2d {

void FiniteTimeAction::startWithTarget(Node* target) {
    Action::startWithTarget(target);
    m_elapsed = 0;
}

void FiniteTimeAction::step(float dt) {
    m_elapsed += dt;
    // Testing isDone first makes an overshooting last step give exactly 1 and avoids dividing by a
    // duration of 0.
    update(isDone() ? 1.0f : m_elapsed / m_duration);
}

void FiniteTimeAction::advanceTo(float progress) {
    m_elapsed = progress * m_duration;
    update(progress);
}

bool ActionInterval::initWithDuration(float duration) {
    m_duration = duration > 0 ? duration : 0;
    return true;
}

} // namespace mirel2d
