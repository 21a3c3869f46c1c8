/*
 * Builds a board view for the rule board given.
 */
#include "room/board/BoardLayerThumbnail.h"

BoardLayerThumbnail* BoardLayerThumbnail::create(int ruleBoardId) {
    auto* board = mirel2d::makeAutoreleased<BoardLayerThumbnail>(ruleBoardId);
    return board->init() ? board : nullptr;
}

bool BoardLayerThumbnail::init() {
    const bool ready = BoardLayerBase::init();
    // Comes after the base set-up, so this setting is the last word.
    setTouchEnabled(false);
    return ready;
}
