#pragma once

#include "Z4String.h"

#include <string>

/// What the result popup shows.
struct RESULT_POPUP_INFO {
    // The four lines of `newStyle`.
    Z4String scoreText;   ///< the player's wins and losses
    Z4String powerText;   ///< the nine-line rating
    Z4String bettingText; ///< the money won or lost
    Z4String prizeText;

    std::u16string nickName; ///< the winner's, with its site prefix; shown without `newStyle`
    int roomNum = 0;         ///< the room to ask for a rematch
    int winnerColour = 0;
    int resultKind = 0; ///< a ResultReason
    float score = 0;    ///< the margin of a counted game, in points
    bool canRematch = false;
    bool newStyle = false; ///< for the players of an online game
    bool rated = false;    ///< the game moved the rating
};
