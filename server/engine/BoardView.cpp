#include "server/engine/BoardView.h"

#include <utility>

namespace server {

BoardView BoardView::usual(const Board& board, int next) {
    constexpr int kSides = 8;
    BoardView best(board.GetBoardSize(), 0, next == STONE_WHITE);
    for (int side = 1; side < kSides; ++side) {
        const BoardView view(best.m_lines, side, best.m_exchangesColours);
        if (view.of(board).GetStones() < best.of(board).GetStones())
            best = view;
    }
    return best;
}

tagPOINTTTYPE BoardView::placeOf(tagPOINTTTYPE point) const {
    auto [x, y] = point;
    if (m_side & 1)
        x = m_lines - 1 - x;
    if (m_side & 2)
        y = m_lines - 1 - y;
    if (m_side & 4)
        std::swap(x, y);
    return {x, y};
}

Board BoardView::of(const Board& board) const {
    Board seen;
    seen.Init(m_lines, 0);
    for (int x = 0; x < m_lines; ++x)
        for (int y = 0; y < m_lines; ++y)
            if (const int stone = board.GetStone(x, y); stone != STONE_EMPTY) {
                const auto place = placeOf({x, y});
                seen.SetStone(place.x, place.y, m_exchangesColours ? int{opponentOf(stone)} : stone,
                              kSetupMoveNumber);
            }
    return seen;
}

Position BoardView::of(const Position& game) const {
    Board start;
    start.Init(m_lines, game.handicap);
    Position seen = Position::of(of(start));
    for (const auto& [colour, point] : game.moves)
        seen.moves.push_back(
            {m_exchangesColours ? opponentOf(colour) : colour, point == kNoBoardPoint ? point : placeOf(point)});
    return seen;
}

ByteGrid BoardView::ownersBehind(const ByteGrid& seen) const {
    ByteGrid owners{};
    for (int x = 0; x < m_lines; ++x)
        for (int y = 0; y < m_lines; ++y) {
            const auto place = placeOf({x, y});
            const int owner = seen[place.x][place.y];
            owners[x][y] = static_cast<int8_t>(m_exchangesColours ? -owner : owner);
        }
    return owners;
}

} // namespace server
