#pragma once

#include "tests/hostile/Mischief.h"
#include "tests/support/Journey.h"

/// What went over the wire while the real game used every service of the practice server once.
struct Tour {
    /// The other player, and words of theirs; `colourPartner` needs their length.
    static constexpr const char* kPartner = "DolsoriOfTheHill";
    static constexpr const char* kWords = "Gladly, in a minute.";

    /// Takes a journey that has not set out yet, and leaves it in the lobby.
    explicit Tour(Journey& game);

    /// The first message with that id that the client was told, or the last; they throw when there was none.
    const server::Frame& first(int id) const;
    const server::Frame& last(int id) const;

    /// From now on the partner's name and words bring mark-up for this colour along.
    static constexpr mirel2d::Color4B kPartnersColour{9, 8, 7, 255};
    void colourPartner();

    Journey& game;
    Frames told;               ///< all that the client heard
    Frames asked;              ///< all that the server heard of those who were signed in
    std::vector<SCENE> scenes; ///< where the client was once it had heard each of `told`

    // Stretches of `told`. A client that is told one again is where it was then.

    Frames signIn;    ///< in the lobby, with its lists
    Frames invited;   ///< from there: in a room, before the challenge
    Frames playing;   ///< from there: to move, in a game
    Frames counting;  ///< from there: asked to agree to a count
    Frames watching;  ///< from the lobby: at the live match
    Frames againstAI; ///< from the AI's scene: in a game
};

/// Hands a message to the client's handlers at once, in a block of just its size.
void tellClient(const server::Frame& frame);
/// Every id that has a name.
std::vector<int> allMessageIds();
