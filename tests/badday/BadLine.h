#pragma once

#include "tests/badday/PatientPlayer.h"
#include "tests/badday/WillingOpponent.h"
#include "tests/support/OnlineTable.h"
#include "tests/support/Relay.h"

#include <limits>

/// Two people and their game for gold: Mirae, who is on the stage and whose line can be made a bad one, and Dolsori
/// over the wire. A test brings them to a moment, has something happen to them, and sees what becomes of it.
class BadLine {
public:
    BadLine();
    ~BadLine();

    // Ways to a moment. Meanwhile nobody does anything unasked.

    /// The question whether to invite Dolsori is open.
    void findDolsori();
    /// The form for the terms is open, in Mirae's own room.
    void inviteDolsori();
    /// Dolsori's terms are on the screen, in the other's room.
    void hearTerms(int lines = 9);
    /// Four or five stones.
    void playUntil(bool isOwnTurn, int lines = 9);
    void askPlayerToCount();
    /// Dolsori has resigned, and the result is on the screen.
    void win();

    // What happens

    Relay relay;
    OnlineTable table;
    WillingOpponent dolsori;
    /// The device has no network, and knows it.
    void loseNetworkFor(double seconds);
    /// Until then no connection can be had.
    void restartServerAfter(double seconds);
    void restartClient();
    void stayInBackground(double seconds);

    // What becomes of it

    /// Both go on as people do: Mirae plays two more stones and resigns, and leaves any other room after a while.
    void liveFor(double seconds);
    /// The same until Mirae is at rest in the lobby. The test fails if that never happens, if the screen and the
    /// server disagree for longer than the line explains, if a game ends without a word, or if gold is lost.
    void liveOn();
    /// What was on the screen, for a failure.
    const std::string& diary() const { return m_diary; }

private:
    static constexpr double kNever = std::numeric_limits<double>::infinity();

    JourneyOptions throughRelay();
    void settleDown();
    void passInEveryFrame();
    void passMoment();
    void takeStep();
    void placeStoneOrResign();

    /// Of Mirae's running game; null when there is none.
    const server::Game* judge();
    void compareScreen();
    void noteWhatIsTold();
    void checkAccount();

    PatientPlayer m_player;
    int64_t m_lastOldGame;
    int m_stonesToPlace = 2;
    double m_idleSince = kNever;    ///< In a room without a running game.
    double m_differsSince = kNever; ///< The screen from the server.
    bool m_hasDiffered = false;
    bool m_isOwedResult = false;
    bool m_hasReadResult = false;
    std::string m_diary;
    std::string m_lastWords;
};
