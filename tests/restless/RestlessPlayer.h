#pragma once

#include "tests/restless/Curiosity.h"
#include "tests/support/Journey.h"

#include <cstdint>
#include <iosfwd>
#include <map>
#include <random>
#include <set>
#include <string>

/// Taps, drags, types and waits without a plan, and starts the game again when it has quit. The same seed plays the
/// same actions, however busy the machine is.
class RestlessPlayer {
public:
    /// With `trace` it prints each action before it does it, and saves a picture of each flaw.
    RestlessPlayer(Journey& game, std::uint32_t seed, bool trace);

    void act();
    /// Spends half of the time on getting into games and out of them, and waits for no answer.
    bool wantsToPlay = false;
    /// By the back key and the visible buttons; false when they do not lead to a lobby that nothing covers.
    [[nodiscard]] bool findLobby();
    /// Once all is quiet: what the client says of the player's room otherwise than the server; empty when they
    /// agree.
    [[nodiscard]] std::string differenceToServer();

    /// The scenes, popups and flaws that it has met, a line for each.
    void report(std::ostream& out) const;
    size_t popupsReached() const { return m_popups.size(); }

private:
    void pressFreshControl();
    void pressAnyControl();
    void pressTwoInHaste();
    void hurryToPlay();
    void pressTwoAtOnce();
    void playOnBoard();
    void tapAnywhere();
    void drag();
    void type();
    void pressBack();
    void resize();
    void leaveForAWhile();
    void loseConnection();
    void wait();

    void tryWayOut();
    void press(const Control& control);
    void tap(mirel2d::Vec2 point);
    /// Lets the screen answer, and notes what it shows.
    void watch(double seconds);
    void lookForFlaws();
    void launchAgain();
    void awaitThreadsInEachFrame();
    void note(const std::string& action);

    /// Not a standard distribution: those differ from one library to the next.
    size_t below(size_t limit) { return m_chance() % limit; }
    auto oneOf(const auto& choices) { return choices[below(std::size(choices))]; }
    mirel2d::Vec2 pointIn(const mirel2d::Rect& area);

    Journey& m_game;
    std::uint32_t m_seed;
    bool m_trace;
    std::mt19937 m_chance;
    Curiosity m_curiosity;

    int m_actions = 0;
    size_t m_digest = 0; ///< of all actions and their screens, to tell whether two runs were the same
    std::set<std::string> m_scenes;
    std::set<std::string> m_popups;
    std::map<std::string, std::string> m_flaws; ///< the first of each kind
};
