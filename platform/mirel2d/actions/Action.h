#pragma once

#include "mirel2d/base/Ref.h"

namespace mirel2d {

class Node;

/// Something that happens to a node over time; started with Node::runAction. An action does not keep
/// its target alive, and may be run again once it has finished or was stopped.
class Action : public Ref {
public:
    static constexpr int INVALID_TAG = -1;

    /// Called inside runAction, or when the action's turn comes in a sequence. Overrides call the base.
    virtual void startWithTarget(Node* target) { m_target = target; }
    /// Called when the action has finished or is removed. Overrides call the base.
    virtual void stop() { m_target = nullptr; }
    /// Advances by one frame of `dt` seconds.
    virtual void step(float dt) = 0;
    virtual bool isDone() const = 0;

    /// Null while the action is not running.
    Node* getTarget() const { return m_target; }
    int getTag() const { return m_tag; }
    void setTag(int tag) { m_tag = tag; }

protected:
    Node* m_target = nullptr;

private:
    int m_tag = INVALID_TAG;
};

/// An action of known length, which can therefore be part of a sequence.
class FiniteTimeAction : public Action {
public:
    void startWithTarget(Node* target) override;
    void step(float dt) final;
    /// Already true during the last update.
    bool isDone() const final { return m_elapsed >= m_duration; }

    /// Shows the state at `progress`: 0 is the start, and the last call gives exactly 1. An elastic
    /// easing overshoots that range on the way.
    void update(float progress) override = 0;
    /// Sets the elapsed time and updates: how an action drives the actions inside it.
    void advanceTo(float progress);

    float getDuration() const { return m_duration; }
    float getElapsed() const { return m_elapsed; }

protected:
    float m_duration = 0;
    float m_elapsed = 0;
};

/// Base of the actions that take time. With a duration of 0 the end state is reached in one step.
class ActionInterval : public FiniteTimeAction {
public:
    explicit ActionInterval(float duration = 0) { initWithDuration(duration); }

    /// A negative duration counts as 0. Always true.
    bool initWithDuration(float duration);
};

/// Base of the actions that take no time. A subclass works in startWithTarget (at once) or in update
/// (with the next step).
class ActionInstant : public FiniteTimeAction {
public:
    void update(float /*progress*/) override {}
};

} // namespace mirel2d
