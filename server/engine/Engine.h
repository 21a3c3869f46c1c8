#pragma once

#include "server/engine/Position.h"
#include "server/engine/Score.h"

#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace server {

enum class Strength { Easy, Fair, Strong, Master };

/// Who waits for the answer. However many questions of one kind there are, those of the others are answered.
enum class Urgency {
    Game,     ///< Two opponents, or whoever bets on them.
    Player,   ///< Somebody alone who cannot go on without it: it is the AI's move, or a hint.
    Estimate, ///< Whoever would like to know.
};

/// What an engine would do for the side to move. A stone is always legal.
struct Choice {
    enum class Kind { Stone, Pass, Resign }; ///< Numbered as on the wire.

    Kind kind = Kind::Pass;
    tagPOINTTTYPE point = kNoBoardPoint;

    bool operator==(const Choice&) const = default;
};

/// The server's knowledge of Go. Asking never waits: each answer comes once, from a later `poll`, and is empty when
/// the engine failed.
///
///     m_thinking = engine.move(Position::of(board), Strength::Fair, [this](std::optional<Choice> choice) { ... });
class Engine {
public:
    template <class T>
    using Reply = std::function<void(std::optional<T>)>;

    /// Keeps a question open. Once its last copy is dropped or replaced, the reply is never called, so a reply may
    /// safely refer to whoever holds the only copy.
    using Question = std::shared_ptr<void>;

    virtual ~Engine() = default;

    [[nodiscard]] virtual Question move(Position position, Strength strength, Reply<Choice> reply,
                                        Urgency urgency = Urgency::Game) = 0;
    /// A quick judgement of a game in progress; owners come in all strengths. Once both have passed it is the
    /// count.
    [[nodiscard]] virtual Question estimate(Position position, Reply<Score> reply,
                                            Urgency urgency = Urgency::Estimate) = 0;
    /// The final count for two players who see nothing left to play, with dead stones decided; every owner is
    /// certain.
    [[nodiscard]] virtual Question count(Position position, Reply<Score> reply,
                                         Urgency urgency = Urgency::Game) = 0;

    /// Calls the replies that are ready. The server's loop calls it on every turn.
    virtual void poll() = 0;
    /// What the loop may sleep on: `poll` has work when one of these is readable.
    virtual std::vector<int> descriptors() const { return {}; }
};

} // namespace server
