/*
 * Sets the scale and position of a board within a window; a default ViewPart means the whole
 * board, fitted to the shorter side.
 */
#include "records/study/CornerView.h"

#include "room/board/BoardLayerBase.h"

void showViewPart(BoardLayerBase& board, ViewPart part, mirel2d::Size window, float cornerScale) {
    const float scale =
        part == ViewPart{} ? std::min(window.width, window.height) / BoardGeometry::kSide : cornerScale;
    const float side = BoardGeometry::kSide * scale;
    board.setScale(scale);
    // With a window of 100 and a scale that makes the side 170, a high x moves the board to -70,
    // so its far edge meets the window's.
    board.setPosition(part.x == VIEW_HIGH ? window.width - side : 0, part.y == VIEW_LOW ? window.height - side : 0);
}
