#pragma once

// What a player reads off the game scene, and does on it.

#include "room/online/GameScene.h"
#include "tests/support/BoardOnStage.h"
#include "tests/support/Stage.h"
#include "ui/layer/CCZ4UILayerEx.h"
#include "ui/widgets/cImgNumber.h"
#include "z4render/label/CCZ4Font.h"
#include "z4render/menu/CCZ4MenuItemSprite.h"

#include <algorithm>
#include <string>

/// Whether a visible label holds these words.
inline bool screenSays(const std::string& words) {
    return std::ranges::any_of(Stage::findAll<mirel2d::CCZ4Font>(), [&](const auto* label) {
        return label->getText().find(words) != std::string::npos;
    });
}

/// Whether the button is shown and can be pressed.
inline bool isOffered(const char* button) {
    const auto* item = dynamic_cast<mirel2d::CCZ4MenuItemSprite*>(Stage::find(button));
    return item && item->isEnabled();
}

/// The clock on a card, as "12:08".
inline std::string clockOf(int colour) {
    std::string text;
    for (const char* format : {"<imgNum>min_%d_1", "<imgNum>min_%d_2", "<imgNum>sec_%d_1", "<imgNum>sec_%d_2"}) {
        const char digit =
            GameScene::current()->getBG()->getControlAsImgNumber(formatText(format, colour))->getText().at(0);
        text += digit >= 'a' ? static_cast<char>(digit - 'a' + '0') : digit;
    }
    return text.insert(2, ":");
}

inline int secondsOnClock(int colour) {
    const std::string clock = clockOf(colour);
    return std::stoi(clock) * 60 + std::stoi(clock.substr(3));
}

inline void placeStone(Stage& stage, tagPOINTTTYPE point) {
    stage.tap(crossing(point));
    stage.tap("<btn>chacksu");
}
