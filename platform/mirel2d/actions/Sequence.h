#pragma once

#include "mirel2d/actions/Action.h"
#include "mirel2d/base/Ref.h"

#include <cstddef>
#include <vector>

namespace mirel2d {

/// Lets time pass.
class DelayTime : public ActionInterval {
public:
    static DelayTime* create(float duration);

    using ActionInterval::ActionInterval;
    void update(float /*progress*/) override {}
};

/// Runs actions one after the other. However long a frame is, none is skipped; when one of them stops
/// the sequence, the rest do not run.
class Sequence : public ActionInterval {
public:
    /// Null entries are left out.
    static Sequence* create(const std::vector<FiniteTimeAction*>& actions);

    explicit Sequence(const std::vector<FiniteTimeAction*>& actions);
    void startWithTarget(Node* target) override;
    void update(float progress) override;
    void stop() override;

private:
    std::vector<RefPtr<FiniteTimeAction>> m_actions;
    std::size_t m_current = 0;
    float m_currentStart = 0; ///< Seconds into the sequence at which the current action begins.
    unsigned m_stops = 0;     ///< Tells an update that a callback has stopped or restarted the sequence.
};

/// Runs actions side by side, and lasts as long as the longest.
class Spawn : public ActionInterval {
public:
    /// Null entries are left out.
    static Spawn* create(const std::vector<FiniteTimeAction*>& actions);

    explicit Spawn(const std::vector<FiniteTimeAction*>& actions);
    void startWithTarget(Node* target) override;
    void update(float progress) override;
    void stop() override;

private:
    std::vector<RefPtr<FiniteTimeAction>> m_actions;
};

/// Runs an action again and again until it is stopped.
class RepeatForever : public Action {
public:
    /// Null without an action.
    static RepeatForever* create(FiniteTimeAction* action);

    explicit RepeatForever(FiniteTimeAction* action) : m_action(action) {}
    void startWithTarget(Node* target) override;
    void step(float dt) override;
    void stop() override;
    bool isDone() const override { return false; }

private:
    RefPtr<FiniteTimeAction> m_action;
};

} // namespace mirel2d
