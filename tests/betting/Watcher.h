#pragma once

#include "platform_common/MatchKind.h"
#include "rules/Stone.h"
#include "tests/support/Journey.h"

namespace server {
class Game;
}

/// A member who goes to the live match and bets on it, by taps.
///
///     Watcher game;
///     game.watchLiveMatch();
///     game.bet(STONE_WHITE, 200'000);
///     game.endMatch(STONE_WHITE);
class Watcher : public Journey {
public:
    explicit Watcher(JourneyOptions options = {});

    /// Until the server has answered, and popups have opened or closed.
    void rest();
    /// A tap and a rest.
    void choose(Spot spot);

    /// From the lobby.
    void watchLiveMatch(int matchKind = kNormalMatch);
    /// `match` is from now on the one that is live at present. Whoever enters it finds the limits of that kind.
    void followLiveMatch(int matchKind = kNormalMatch);
    void leaveRoom();
    /// Opens the bet popup, picks the side unless it is fixed, and stacks chips up to a multiple of 100,000.
    void stake(eStone side, int64_t amount);
    void confirmBet();
    void bet(eStone side, int64_t amount);

    /// The server's side of the match that was live at the start, or when it was last entered.
    server::Game& match();
    /// The replay hurries there.
    void playToMove(int move);
    /// By resignation; STONE_EMPTY makes it void.
    void endMatch(eStone winner);

    /// As the client knows it.
    static int64_t gold();

private:
    int m_roomNum = 0;
};
