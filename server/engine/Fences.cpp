#include "server/engine/Fences.h"

#include "rules/CCountHouse.h"

#include <vector>

namespace server {
namespace {

/// An area with fewer points is for an engine to read: it cannot invade there, and there may be a fight to decide.
constexpr int kLeastPoints = 6;
constexpr int kPointsForCaptive = 4;

struct Area {
    int fence = STONE_EMPTY;
    std::vector<tagPOINTTTYPE> points;
    int captives = 0;
    int surrounded = 0; ///< By the captives.

    bool isFenced() const {
        return surrounded == 0 && std::ssize(points) >= kLeastPoints + kPointsForCaptive * captives;
    }
};

/// All that hangs together with a point without crossing a stone of `fence`.
Area areaAt(const Board& board, const ByteGrid& owners, int fence, tagPOINTTTYPE start, ByteGrid& seen) {
    Area area{fence, {start}};
    seen[start.x][start.y] = true;
    for (size_t i = 0; i < area.points.size(); ++i) {
        const auto [x, y] = area.points[i];
        if (owners[x][y] == opponentOf(fence)) {
            if (board.GetStone(x, y) == STONE_EMPTY)
                ++area.surrounded;
            else
                ++area.captives;
        }
        for (const auto next : neighboursOf(x, y))
            if (board.Contains(next.x, next.y) && !seen[next.x][next.y] &&
                board.GetStone(next.x, next.y) != fence) {
                seen[next.x][next.y] = true;
                area.points.push_back(next);
            }
    }
    return area;
}

/// The one with the fewest captives; without any points when no area is fenced in and still to be filled.
Area nextFencedArea(const Board& board, const ByteGrid& filled) {
    CCountHouse count(board);
    count.setSafety(Spoint());
    Area next;
    for (const int fence : {STONE_BLACK, STONE_WHITE}) {
        ByteGrid seen = filled;
        for (int x = 0; x < board.GetBoardSize(); ++x)
            for (int y = 0; y < board.GetBoardSize(); ++y) {
                if (seen[x][y] || board.GetStone(x, y) == fence)
                    continue;
                Area area = areaAt(board, count.GetOwners(), fence, {x, y}, seen);
                if (area.isFenced() && (next.points.empty() || area.captives < next.captives))
                    next = std::move(area);
            }
    }
    return next;
}

bool hasStones(const Board& board, int colour) {
    for (int x = 0; x < board.GetBoardSize(); ++x)
        for (int y = 0; y < board.GetBoardSize(); ++y)
            if (board.GetStone(x, y) == colour)
                return true;
    return false;
}

} // namespace

Board withFencedAreasFilled(const Board& board) {
    Board result = board;
    ByteGrid filled{};
    for (;;) {
        const Area area = nextFencedArea(result, filled);
        if (area.points.empty())
            break;
        for (const auto [x, y] : area.points) {
            // Every other point stays empty, so that nothing can live or die there any more.
            const bool isEye = (x + y) % 2 == 0;
            result.SetStone(x, y, isEye ? STONE_EMPTY : area.fence, isEye ? kNoMoveNumber : kSetupMoveNumber);
            filled[x][y] = true;
        }
    }
    return hasStones(result, STONE_BLACK) && hasStones(result, STONE_WHITE) ? result : board;
}

} // namespace server
