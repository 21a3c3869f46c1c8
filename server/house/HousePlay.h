#pragma once

#include "server/games/Games.h"

namespace server {

/// The house players at the board. They play what the engine says at the strength of their rank, agree to a count
/// once hardly anything is left to play, and decline every draw. Between two of them a game stands still while
/// nobody follows it.
class HousePlay {
public:
    explicit HousePlay(Server& server);

private:
    /// A move or an answer in the making: it is given once the engine has answered and a decent time has passed.
    struct Thought {
        Engine::Question question;
        Timer pause;
    };

    void think(Game& game);
    void act(Game& game, int colour, const std::optional<Choice>& choice);
    void considerCount(Game& game);
    void answerSoon(Game& game, int colour, Timers::Action answer);

    Server& m_server;
    std::map<const Room*, Thought> m_thoughts;
    std::map<const Room*, Thought> m_answers;
};

} // namespace server
