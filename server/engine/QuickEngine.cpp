/*
 * Answers questions with jobs that run at a later `poll`, not when they are asked, so the public
 * fields count as they stand then. The engine holds its jobs weakly: a caller who drops the
 * question calls it off. Each job carries its own copy of the position.
 */
#include "server/engine/QuickEngine.h"

#include "rules/CBdRule.h"

#include <algorithm>
#include <utility>

namespace server {
namespace {

// Neighbours off the board count as the player's own, so a point at the edge needs fewer stones.
bool isOwnEye(const Board& board, int x, int y, int colour) {
    return std::ranges::all_of(neighboursOf(x, y), [&](tagPOINTTTYPE next) {
        return !board.Contains(next.x, next.y) || board.GetStone(next.x, next.y) == colour;
    });
}

} // namespace

Engine::Question QuickEngine::move(Position position, Strength, Reply<Choice> reply, Urgency) {
    return later([=, this] { reply(failing ? std::nullopt : std::optional(choose(position))); });
}

Engine::Question QuickEngine::estimate(Position position, Reply<Score> reply, Urgency urgency) {
    return count(std::move(position), std::move(reply), urgency);
}

Engine::Question QuickEngine::count(Position position, Reply<Score> reply, Urgency) {
    return later([=, this] {
        if (failing)
            return reply(std::nullopt);
        Score score = Score::withDead(position, dead);
        score.openPoints = openPoints;
        reply(std::move(score));
    });
}

void QuickEngine::poll() {
    if (holding)
        return;
    // The list is emptied first, since a reply may ask anew. That question then waits for the next
    // `poll` instead of growing the list in mid-loop.
    for (const auto& waiting : std::exchange(m_jobs, {}))
        if (const auto job = waiting.lock())
            (*job)();
}

Engine::Question QuickEngine::later(Job job) {
    auto question = std::make_shared<Job>(std::move(job));
    m_jobs.push_back(question);
    return question;
}

Choice QuickEngine::choose(const Position& position) {
    if (!script.empty()) {
        const Choice next = script.front();
        script.pop_front();
        return next;
    }
    if (!position.moves.empty() && position.moves.back().isPass())
        return {};

    // A prime beyond every line count, so that the steps reach each point once.
    constexpr int kStride = 83;
    CBdRule game;
    position.replay(game);
    const int lines = game.GetBoardSize();
    for (int step = 1; step <= lines * lines; ++step) {
        // On 9 lines the steps go to 2, 4, 6 and so on, and step 81 comes to 0, the last point
        // left.
        const int index = step * kStride % (lines * lines);
        const int x = index % lines, y = index / lines;
        // The eye is tested first, because `put` already plays the stone.
        if (!isOwnEye(game.GetBoard(), x, y, game.GetGameTurn()) && game.put(x, y))
            return {Choice::Kind::Stone, {x, y}};
    }
    return {};
}

} // namespace server
