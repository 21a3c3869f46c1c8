#pragma once

#include "server/games/Games.h"

namespace server {

/// Who is likely to win a game that takes bets, by the engine's estimate after each move for as long as somebody
/// follows it. The watchers of a live match are sent the win rates, and a line of commentary when the game turns.
class Forecasts {
public:
    explicit Forecasts(Server& server);

    /// A side's chance by the latest estimate; even before the first.
    double winPercent(const Room& room, int colour) const;

private:
    struct Forecast {
        double blackLead = 0;
        std::map<int, double> blackPercents; ///< By move.
        std::vector<LIVEMATCH_GUIDEINFO> commentary;
        int commentedMove = 0;
        int commentedLead = 0;
        Engine::Question question; ///< None while no answer is due.
    };

    void estimate(Room& room);
    void note(Room& room, int move, int blackLeadTenths);
    void comment(Room& room, int move, const std::string& text);
    void catchUp(const Room& room, const Account& watcher);

    Engine& m_engine;
    std::map<const Room*, Forecast> m_forecasts;
};

} // namespace server
