#pragma once

#include "server/engine/Engine.h"

#include <cstdint>
#include <functional>
#include <map>
#include <random>
#include <string>

namespace server {

class GtpProcess;

/// GNU Go in a few child processes, started when they are first needed. Each urgency has a child of its own, which
/// answers more urgent questions while it has none; those of one urgency are answered in the order they came. Each
/// carries its whole position, so any child can take it. A child that dies or falls silent is replaced, and its
/// question is asked once more before the answer is empty. A silence can also mean that the machine is slow: a move
/// is then asked for at the lowest level, and a game that was being played out for its count is estimated instead.
class GnuGo : public Engine {
public:
    /// The system's own, wherever it is. Not every user's search path has the folder of games.
    static std::string installedProgram();
    /// A child that says nothing for longer is taken to hang. The strongest level needs a few seconds for a move.
    static constexpr double kLongestSilenceSeconds = 30;

    /// The seed decides between moves of like value.
    explicit GnuGo(uint32_t seed, std::string program = installedProgram());
    ~GnuGo() override;

    Question move(Position position, Strength strength, Reply<Choice> reply,
                  Urgency urgency = Urgency::Game) override;
    Question estimate(Position position, Reply<Score> reply, Urgency urgency = Urgency::Estimate) override;
    Question count(Position position, Reply<Score> reply, Urgency urgency = Urgency::Game) override;
    void poll() override;
    std::vector<int> descriptors() const override;

private:
    using Texts = std::vector<std::string>;
    struct Job;
    struct Worker;

    /// Queues commands about a position. The first sets the level, which GNU Go's influence takes over only with
    /// the next board. `then` gets the answers to the others, or none when the child failed. After a silence they
    /// are asked again at `secondLevel`, if there is one.
    void ask(const std::shared_ptr<Job>& job, const Position& position, const Texts& commands,
             std::optional<int> secondLevel, std::function<void(const Texts&)> then);
    void startWaitingJobs();
    void collect(Worker& worker);
    std::optional<Choice> choose(const Position& position, Strength strength, const Texts& answers);

    std::string m_program;
    std::mt19937 m_random;
    std::vector<Worker> m_workers;
    std::multimap<Urgency, std::weak_ptr<Job>, std::greater<>> m_waiting;
};

} // namespace server
