#pragma once

#include "lobby/ResultPopupInfo.h"
#include "tests/support/Journey.h"
#include "tests/support/WireGamer.h"

/// A running online game on the practice server: the player on the stage has been invited and challenged by
/// "Dolsori", who plays over the wire. What is waited for in vain throws.
class OnlineTable {
public:
    /// A friendly game in which the player on the stage has that colour.
    OnlineTable(int colour, int lines, TestServerOptions server = {});
    explicit OnlineTable(const BDPLAY& terms, TestServerOptions server = {});
    /// Both are in the lobby still.
    explicit OnlineTable(const JourneyOptions& options);

    static ByteGrid stonesOf(const server::Game& game);
    /// What the screen of the player with that colour says otherwise than the server: stones, turn or clocks. Empty
    /// when they agree, give or take so many seconds.
    static std::string difference(const server::Game& judge, int colour, double seconds = 1);

    /// From the lobby into another game with Dolsori, who must be in no room either.
    void meet(const BDPLAY& terms);
    /// The first part of that way: Dolsori's invitation is accepted, and nothing agreed yet.
    void enterRoom();
    /// Until the start popup of the next game has gone.
    void awaitStart();
    void awaitOffer(const char* button);
    void tapWhenOffered(const char* button);
    /// Taps a button and answers the question that it opens.
    void confirm(const char* button, const char* answer = "<btn>yes");

    /// A stone, or without a point a pass, by whoever is to move; then `expectInStep`.
    void move(tagPOINTTTYPE point);
    /// Four stones that fit every board.
    void open();
    /// The server's engine chooses the moves of both sides, until both have passed or that many are played.
    void playByEngine(int mostMoves);
    /// The test fails unless stones, turn and clocks on the screen are the server's.
    void expectInStep() const;
    /// The same for the result popup, once it is there.
    RESULT_POPUP_INFO awaitResult(double seconds = 10);

    void cutAndReturn();
    /// The way back into the game must take less than its ten seconds.
    void awaitReturn();

    Journey game;
    WireGamer other;
    server::Game* judge = nullptr;
    int colour = STONE_EMPTY; ///< of the player on the stage
};
