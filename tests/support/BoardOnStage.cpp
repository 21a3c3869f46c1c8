/*
 * Finds the board layer on the stage anew at each call and reads crossings and stones through it.
 */
#include "tests/support/BoardOnStage.h"

#include "room/board/BoardLayerBase.h"
#include "room/board/StoneObject.h"
#include "tests/support/Stage.h"

#include <stdexcept>

BoardLayerBase& shownBoard() {
    const auto boards = Stage::findAll<BoardLayerBase>();
    if (boards.empty())
        throw std::runtime_error("no board is shown");
    return *boards.back();
}

mirel2d::Vec2 crossing(tagPOINTTTYPE point) {
    return shownBoard().GetStoneObject(point.x, point.y)->convertToWorldSpace({0, 0});
}

ByteGrid shownStones() {
    const BoardLayerBase& board = shownBoard();
    // Starts zeroed, so points beyond the board's lines stay 0: with 9 lines, x and y from 0 to 8
    // are filled.
    ByteGrid stones{};
    for (int x = 0; x < board.GetBoardLine(); ++x)
        for (int y = 0; y < board.GetBoardLine(); ++y)
            stones[x][y] = static_cast<std::int8_t>(board.GetStoneObject(x, y)->GetColour());
    return stones;
}
