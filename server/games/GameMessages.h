#pragma once

// A game's state, and what has just happened in it, as the wire tells it.

#include "server/Frame.h"

#include <cstdint>
#include <string_view>

struct RecordResult;

namespace server {

class Accounts;
class Game;
struct Outcome;

Frame startMessage(const Game& game, const Accounts& accounts);
/// The whole game so far, for whoever comes in.
Frame boardMessage(const Game& game, const Accounts& accounts);

/// These two are about the last move.
Frame stoneMessage(const Game& game);
Frame passMessage(const Game& game);
/// On the player's own turn it makes the client take the stone back and try again.
Frame refusedStoneMessage(const Game& game, int colour);
/// The side to move has begun a period.
Frame byoyomiMessage(const Game& game, bool isFirstPeriod);
/// Until the next move no clock runs.
Frame standingClocksMessage(const Game& game);

Frame countRequestMessage(const Game& game);
/// A refusal gives the turn back to the side to move.
Frame countAnswerMessage(const Game& game, int colour, bool agrees);
Frame territoryMessage(const Game& game);

Frame drawOfferMessage(const Game& game, int colour);
Frame drawAnswerMessage(const Game& game, int colour, bool agrees);
Frame refusedUndoMessage(const Game& game, int colour);

Frame absenceMessage(const Game& game, int colour);
Frame returnMessage(const Game& game, int colour);

/// The result is the game's own, unless that could not be kept.
Frame resultMessage(const Game& game, const RecordResult& result, const Outcome& outcome);

/// A line of news, which a client shows on any screen.
Frame newsMessage(std::string_view text);

} // namespace server
