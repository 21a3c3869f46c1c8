#pragma once

#include "tests/support/WireGamer.h"

/// Brings a player over the wire to life: agrees to everything, proposes these terms in a room of the own, answers
/// each stone with another, and comes back after a lost connection.
class WillingOpponent {
public:
    WillingOpponent(TestServer& server, WireGamer& player, const BDPLAY& terms)
        : m_server(server), m_player(player), m_name(player.account().nickname), m_terms(terms) {}

    static constexpr double kForEver = 1e9;
    /// Loses the connection.
    void goAwayFor(double seconds);
    /// At most one step; to be called in every frame.
    void live();

private:
    void comeBack();
    void answerRequests();
    void play();

    TestServer& m_server;
    WireGamer& m_player;
    std::string m_name;
    BDPLAY m_terms;
    double m_returnTime = 0;
    bool m_isAway = false;
    double m_idleSince = 0;
};

/// A point that either side may play, on any board.
tagPOINTTTYPE freePoint(const server::Game& game);
