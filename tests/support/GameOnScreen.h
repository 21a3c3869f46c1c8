/*
 * Reads the clocks from the number images of the current game scene and places stones by tapping,
 * first the crossing and then a button.
 */
#pragma once

// What a player reads off the game scene, and does on it.

#include "room/online/GameScene.h"
#include "tests/support/BoardOnStage.h"
#include "tests/support/OnScreen.h"
#include "tests/support/Stage.h"
#include "ui/layer/CCZ4UILayerEx.h"
#include "ui/widgets/cImgNumber.h"
#include "z4render/label/CCZ4Font.h"
#include "z4render/menu/CCZ4MenuItemSprite.h"

#include <string>

/// The clock on a card, as "12:08".
inline std::string clockOf(int colour) {
    std::string text;
    for (const char* format : {"<imgNum>min_%d_1", "<imgNum>min_%d_2", "<imgNum>sec_%d_1", "<imgNum>sec_%d_2"}) {
        const char digit =
            GameScene::current()->getBG()->getControlAsImgNumber(formatText(format, colour))->getText().at(0);
        // An image's text may give a digit as a letter counted from 'a': 'c' becomes '2'.
        text += digit >= 'a' ? static_cast<char>(digit - 'a' + '0') : digit;
    }
    return text.insert(2, ":");
}

inline int secondsOnClock(int colour) {
    // stoi stops at the colon, so "12:08" gives 12 * 60 + 8 = 728.
    const std::string clock = clockOf(colour);
    return std::stoi(clock) * 60 + std::stoi(clock.substr(3));
}

inline void placeStone(Stage& stage, tagPOINTTTYPE point) {
    stage.tap(crossing(point));
    stage.tap("<btn>chacksu");
}
