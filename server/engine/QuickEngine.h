#pragma once

#include "server/engine/Engine.h"

#include <deque>

namespace server {

/// An engine that answers at the next `poll`, always the same, and knows only the rules: for tests that are not
/// about Go. Left to itself it scatters legal stones, spares its own eyes, and passes when the other side has.
class QuickEngine : public Engine {
public:
    /// The next moves, ahead of its own.
    std::deque<Choice> script;
    /// What a count or an estimate takes for dead.
    std::vector<tagPOINTTTYPE> dead;
    /// What both say of how much is open.
    int openPoints = 0;
    /// While set, answers wait.
    bool holding = false;
    /// While set, answers are empty.
    bool failing = false;

    Question move(Position position, Strength strength, Reply<Choice> reply, Urgency urgency) override;
    Question estimate(Position position, Reply<Score> reply, Urgency urgency) override;
    Question count(Position position, Reply<Score> reply, Urgency urgency) override;
    void poll() override;

private:
    using Job = std::function<void()>;

    Question later(Job job);
    Choice choose(const Position& position);

    std::vector<std::weak_ptr<Job>> m_jobs;
};

} // namespace server
