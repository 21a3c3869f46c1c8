/*
 * Combines actions into one: in a row, side by side, or over and over. Sequence and Spawn turn
 * their own progress back into seconds and advance each child to its share of them, while
 * RepeatForever passes on the time steps themselves. A child that has a target counts as running,
 * and one without as not started or already stopped. A child may call back into code that stops
 * the whole, so the loops check for that after running one.
 */
#include "mirel2d/actions/Sequence.h"

#include <algorithm>
#include <cmath>

namespace mirel2d {

DelayTime* DelayTime::create(float duration) {
    return makeAutoreleased<DelayTime>(duration);
}

Sequence* Sequence::create(const std::vector<FiniteTimeAction*>& actions) {
    return makeAutoreleased<Sequence>(actions);
}

Sequence::Sequence(const std::vector<FiniteTimeAction*>& actions) {
    for (FiniteTimeAction* action : actions) {
        if (!action)
            continue;
        m_actions.emplace_back(action);
        m_duration += action->getDuration();
    }
}

void Sequence::startWithTarget(Node* target) {
    ActionInterval::startWithTarget(target);
    m_current = 0;
    m_currentStart = 0;
}

void Sequence::update(float progress) {
    const unsigned stops = m_stops;
    const float time = progress * m_duration;
    while (m_current < m_actions.size()) {
        FiniteTimeAction& action = *m_actions[m_current];
        // An action starts only when its turn comes, so it reads the values that the ones before
        // it have left on the node.
        if (!action.getTarget())
            action.startWithTarget(m_target);
        if (stops != m_stops)
            return;

        const float duration = action.getDuration();
        // At full progress everything finishes, even if rounding leaves the time just short of the
        // sum. With durations 1 and 2, progress 0.5 is 1.5 seconds: the first finishes, and the
        // second is advanced to 0.5 / 2 = 0.25.
        const bool finishes = progress >= 1 || duration <= 0 || time >= m_currentStart + duration;
        action.advanceTo(finishes ? 1 : (time - m_currentStart) / duration);
        // After a stop or restart from within the action, m_current and m_currentStart no longer
        // belong to this update and must be left alone.
        if (!finishes || stops != m_stops)
            return;

        action.stop();
        m_currentStart += duration;
        ++m_current;
    }
}

void Sequence::stop() {
    // A count still differs when the sequence was stopped and started again within one callback,
    // where a look at the target would show nothing.
    ++m_stops;
    if (m_current < m_actions.size() && m_actions[m_current]->getTarget())
        m_actions[m_current]->stop();
    ActionInterval::stop();
}

Spawn* Spawn::create(const std::vector<FiniteTimeAction*>& actions) {
    return makeAutoreleased<Spawn>(actions);
}

Spawn::Spawn(const std::vector<FiniteTimeAction*>& actions) {
    for (FiniteTimeAction* action : actions) {
        if (!action)
            continue;
        m_actions.emplace_back(action);
        // The running maximum gives the length of the whole; with no actions it stays as it was.
        m_duration = std::max(m_duration, action->getDuration());
    }
}

void Spawn::startWithTarget(Node* target) {
    ActionInterval::startWithTarget(target);
    for (const auto& action : m_actions)
        action->startWithTarget(target);
}

void Spawn::update(float progress) {
    const float time = progress * m_duration;
    for (const auto& action : m_actions) {
        // Finished earlier, or stopped by a callback during this very loop.
        if (!action->getTarget())
            continue;
        const float duration = action->getDuration();
        if (duration >= m_duration) {
            // The longest follow the progress as it is, so that an easing's overshoot reaches them.
            action->advanceTo(progress);
        } else if (duration > 0 && time < duration) {
            // With durations 1 and 4, progress 0.125 is 0.5 seconds, so the shorter action is
            // advanced to 0.5.
            action->advanceTo(time / duration);
        } else {
            // A shorter action gets its final value once and is then stopped, so later updates
            // pass it by.
            action->advanceTo(1);
            action->stop();
        }
    }
}

void Spawn::stop() {
    for (const auto& action : m_actions) {
        if (action->getTarget())
            action->stop();
    }
    ActionInterval::stop();
}

RepeatForever* RepeatForever::create(FiniteTimeAction* action) {
    return action ? makeAutoreleased<RepeatForever>(action) : nullptr;
}

void RepeatForever::startWithTarget(Node* target) {
    Action::startWithTarget(target);
    m_action->startWithTarget(target);
}

void RepeatForever::step(float dt) {
    m_action->step(dt);
    // Without a target, the action has stopped this one during the step, and a new round must not
    // begin.
    if (!m_target || !m_action->isDone())
        return;

    // What is left of the frame goes to the next round; whole rounds within one frame are dropped.
    const float duration = m_action->getDuration();
    // With a duration of 1 and 2.3 seconds elapsed, 0.3 goes to the new round. A duration of 0 is
    // kept away from fmod, which would give NaN; such an action runs one round per step.
    const float rest = duration > 0 ? std::fmod(m_action->getElapsed(), duration) : 0;
    m_action->stop();
    m_action->startWithTarget(m_target);
    if (rest > 0)
        m_action->step(rest);
}

void RepeatForever::stop() {
    m_action->stop();
    Action::stop();
}

} // namespace mirel2d
