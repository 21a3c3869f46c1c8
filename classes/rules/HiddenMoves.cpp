/*
 * Walks a record's main line and lays it out as a diagram, without taking captured stones off. The
 * first move on a point stays visible with its number, and later moves there go into the table. A
 * nonzero number is what marks a stone as a move, so the grid of numbers steers the walk.
 */
#include "rules/HiddenMoves.h"

#include "rules/CKWBdRule.h"

#include <algorithm>

namespace {

/// Files moves under the points on which a diagram shows an earlier stone. What finds no room is left out.
struct HiddenMoveTable {
    BoardGrid<tagMINSTONE_INFO>& moves;
    BoardGrid<int>& numbers;

    // Columns fill from the left, so the search ends at the point's own column or at the first
    // free one.
    void add(tagMINSTONE_INFO shown, int shownNumber, int colour, int number) {
        const auto& points = moves[0];
        const auto* point = std::ranges::find_if(points, [&](const tagMINSTONE_INFO& listed) {
            return listed.colour == STONE_EMPTY || (listed.x == shown.x && listed.y == shown.y);
        });
        if (point == points.end())
            return;
        const auto column = point - points.begin();
        moves[0][column] = shown;
        numbers[0][column] = shownNumber;

        for (int row = 1; row < kMaxBoardLines; ++row)
            if (moves[row][column].colour == STONE_EMPTY) {
                moves[row][column] = {shown.x, shown.y, static_cast<std::int8_t>(colour)};
                numbers[row][column] = number;
                return;
            }
    }
};

} // namespace

void GetHiddenMove(const CKWBdRule& board, ByteGrid& stones, BoardGrid<int>& numbers,
                   BoardGrid<tagMINSTONE_INFO>& hidden, BoardGrid<int>& hiddenNumbers, int upTo) {
    const CSgf& record = board.GetRecord();
    Board start;
    // Handicap stones that the record sets itself must not be placed here as well.
    start.Init(board.GetBoardSize(), record.PlacesOwnHandicap() ? 0 : board.GetBoard().GetHandy());
    stones = start.GetStones();

    HiddenMoveTable table{hidden, hiddenNumbers};
    int count = 0;
    for (const tagSGF_ELEM* element = record.GetRoot()->activeChild; element; element = element->firstChild) {
        // The count rises before the body runs, so there it is the move's own number, from 1. A
        // move off the grid counts too. With upTo 3 the walk stops at the fourth move.
        if (element->type == SGF_MOVE && count++ == upTo)
            break;
        const auto [x, y] = element->letters.point();
        if (!isInGrid(x, y))
            continue;
        std::int8_t& stone = stones[x][y];
        // A handicap or setup stone has number 0, so a move onto it replaces it instead of going
        // to the table.
        const bool showsMove = stone != STONE_EMPTY && numbers[x][y] != 0;
        if (element->type == SGF_MOVE && showsMove) {
            table.add({static_cast<std::int8_t>(x), static_cast<std::int8_t>(y), stone}, numbers[x][y],
                      element->value, count);
        } else if (element->type == SGF_MOVE) {
            stone = static_cast<std::int8_t>(element->value);
            numbers[x][y] = count;
        } else if (element->type == SGF_SETUP && !showsMove &&
                   (stone == STONE_EMPTY || element->value == STONE_EMPTY)) {
            // Emptying counts too: six and eight handicap stones are recorded with the centre set and taken off
            // again.
            stone = static_cast<std::int8_t>(element->value);
        }
    }
}
